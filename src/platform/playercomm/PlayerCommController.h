// Keeps the queue of the platform's messages to the player, picks the next one to show and updates their badge.
#pragma once
#include "framework/ui/popups/Popup.h"
#include "platform/playercomm/MessageData.h"

namespace game::playercomm {

class PlayerCommControllerLogic : public Object {
public:
    // The user data holds the id of the survey that the player passed on under this key.
    static constexpr const char* PLAYERCOMM_SEEN_ACTIVE_SURVEY_KEY = "PlayerComm_SeenSurvey";
    static inline bool CheatDoNotClaim = false;  // For developers: the popups neither mark nor claim anything.
    static inline Actions<const Ref<MessageData>&> RaiseTextureReady;

    void Setup(const Ref<IPlayerCommModel>& model, const Ref<IPlayerCommMessageRepository>& repository);

    void InitPlayerComm() { SyncFeeds(); }

    void SyncFeeds();  // Rebuilds the queue from the repository.

    // The callback gets true when the popup has closed, and false at once if nothing can be shown.
    void ShowMessage(bool onlyForced, Action<bool> callback = {});
    Ref<MessageData> GetNextMessageToshow(bool onlyForced) const;
    Routine ProcessMessagesSequence(std::string activeSurveyMessageId, Action<bool> callback);
    static bool MessageIsSeamlessSurvey(const Ref<Message>& message);

    Ref<osprin::PlayerComm> PlayerCommOsprin() const { return m_playerCommMessageRepository->PlayerComm(); }

    const Ref<IPlayerCommMessageRepository>& Repository() const { return m_playerCommMessageRepository; }

    const Ref<IPlayerCommModel>& Model() const { return m_model; }

private:
    void AddMessage(const Ref<Message>& message, const std::string& feed);
    void CheckForAtlas() const;

    Ref<IPlayerCommModel> m_model;
    Ref<IPlayerCommMessageRepository> m_playerCommMessageRepository;
    std::vector<Ref<MessageData>> m_messageData;  // The last one is shown first.
    bool m_syncDone = false;
};

// The entry point for the landing screen. Its logic lasts for the whole run.
class PlayerCommController : public Object {
public:
    void Init(const Ref<IPlayerCommModel>& model, const Ref<IPlayerCommMessageRepository>& repository);
    Routine LandingSequence(std::string activeSurveyMessageId, Action<bool> callback);  // Shows a forced message.
    void ShowMessage();

private:
    Ref<PlayerCommControllerLogic> m_logic;
};

// Says that the rewards of a message could not be claimed, and offers the support desk.
class PlayerCommErrorPopup : public ui::Popup, public IPlayerCommErrorPopup {
public:
    void Describe(Fields& f) override;
    void Setup(Action<> onSupport) override;
    void Close() override;

    bool IsOpen() const override { return m_open; }

private:
    Ref<Button> m_laterBtn, m_supportBtn;
    bool m_open = false;
};

}  // namespace game::playercomm
