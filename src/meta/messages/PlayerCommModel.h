// The game's side of the platform's messages: the repository that fetches them, and the model behind their badge.
#pragma once
#include "engine/scene/Component.h"
#include "meta/shell/badges/SingleBadges.h"
#include "platform/playercomm/PlayerCommContracts.h"
#include "shared/Forward.h"

namespace game::playercomm {
class PlayerCommController;
}

namespace game::server {
class ClientOperationManager;
}

namespace game::messages {

class PlayerCommMessageDataRepository : public Object,
                                        public IInitialize,
                                        public playercomm::IPlayerCommMessageRepository {
public:
    using Message = playercomm::Message;

    void Initialize() override;

    std::vector<std::pair<Ref<Message>, std::string>> FeedMessagesNames() override { return m_feedMessagesNames; }

    std::vector<Ref<Message>> DirectMessages() override { return m_directMessages; }

    Ref<osprin::PlayerComm> PlayerComm() override { return m_playerComm; }

    void MarkMessageAsRead(const Ref<Message>& message, Action<> onSuccess, Action<> onFail) override;
    void ReportViewEvent(const Ref<Message>& message, Action<> onSuccess, Action<> onFail) override;

    bool HasOsprinAndConnection();
    void FetchPlayerCommMessages();
    void SyncFeeds();

    // The lowest priority comes first. A feed without one comes last, and one that is no number counts as 0.
    static std::vector<std::string> NamesByPriority(std::vector<osprin::PlayerComm::FeedInfo> feeds);

private:
    void OnLogin();
    void FetchFeedMessages();
    void FetchDirectMessages();

    Ref<osprin::PlayerComm> m_playerComm;
    std::vector<std::pair<Ref<Message>, std::string>> m_feedMessagesNames;
    std::vector<Ref<Message>> m_directMessages;
    Inject<contracts::IOsprinServices> m_osprinServices;
};

// Finds and opens the popups of the content bundle of messages.
class PlayerCommPopups : public Object {
public:
    static constexpr const char* BUNDLE = "playercomm-generic";

    bool HasAssets();

    // Returns null without the bundle. A bundle that lacks the popup is logged with this kind, such as "error".
    template <class T> Ref<Entity> FindTemplate(const std::string& kind) {
        return FindTemplate(kind, [](const Entity& root) { return static_cast<bool>(root.Find<T>()); });
    }

    Ref<playercomm::IPlayerCommErrorPopup> CreateErrorPopup();

private:
    Ref<Entity> FindTemplate(const std::string& kind, bool (*matches)(const Entity&));

    Inject<bundles::AssetBundleManager> m_assetBundleManager;
    Inject<contracts::IPopupService> m_popupService;
};

class PlayerCommModel : public Component,
                        public playercomm::IPlayerCommModel,
                        public shell::IPlayerCommBadgeModel,
                        public contracts::ILandingScreenEventSource {
public:
    void OnStart() override;
    void OnDestroyed() override;

    void ShowMessage() override;

    bool WantsToRun(contracts::LandingScreenEventTypes) override { return true; }

    void StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) override;

    Ref<Component> Behaviour() override { return this; }

    Ref<Entity> SceneObject() override { return Owner(); }

    Ref<osprin::Session> Session() override;
    void UpdatePlayerState(Action<> flushComplete) override;
    void StartSupport() override;
    Ref<playercomm::IPlayerCommPopup> CreateMessagePopup(bool forced) override;
    Ref<playercomm::IPlayerCommErrorPopup> CreateErrorPopup() override;
    void SetBadge(bool visible, bool notificationVisible) override;
    bool HasAssets() override;
    bool HasOsprinAndConnection() override;

    // --- The message popup claims and shows rewards by itself, so this game needs none of these hooks.
    Ref<Sprite> GetRewardIcon(const std::string&) override { return nullptr; }

    void ClaimReward() override {}

    Ref<playercomm::IPlayerCommRewardPopup> CreateRewardPopup() override { return nullptr; }

    void AnimateReward(const playercomm::Rewards&, Action<>) override {}

    Routine AnimateRewardSequence(playercomm::Rewards) override { co_await Frames(); }

    void SetUI(bool) override {}

private:
    void StartLandingSequence(Action<bool> onComplete);

    std::optional<RoutineHandle> m_routine;
    Inject<playercomm::PlayerCommController> m_controller;
    Inject<PlayerCommMessageDataRepository> m_playerCommMessageRepository;
    Inject<PlayerCommPopups> m_popups;
    Inject<server::ClientOperationManager> m_clientOperationsManager;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<bases::UserDataBase> m_userData;
    Inject<bases::HelpshiftManagerBase> m_helpshiftManager;
    Inject<contracts::IPopupService> m_popupService;
};

}  // namespace game::messages
