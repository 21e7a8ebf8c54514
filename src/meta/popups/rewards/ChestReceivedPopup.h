// ChestReceivedPopup shows a chest that flies in and opens. Its items rise, and fly to their targets once the player
// claims them. The popup grants nothing: its caller does that in OnRewardsClaim or in a close action.
//   PopupHost::Show<ChestReceivedPopup>()->SetupLevelUp(level, reward);
#pragma once
#include "foundation/records/RewardItem.h"
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"
#include "shared/contracts/signals/FrozenCoinCount.h"

namespace game::popups {

class ChestReceivedPopupContent;

class ChestReceivedPopup : public ui::Popup {
public:
    using ChestType = records::ChestType;
    using Reward = const Ref<records::Reward>&;
    using Event = const Ref<contracts::IEvent>&;
    using Place = const Ref<Entity>&;  // The chest flies in from here. Null means the template's own start.
    ENUM_MEMBER(ChestInteractionType, Enter, Open, Exit)

    static constexpr float FlightTime = 1.4f;  // Seconds from the launch of the fliers until the popup closes.
    static constexpr int MaxFloatersPerItemId = 12;

    void Init(const Ref<ui::PopupHost>& host, const ui::PopupContent& content) override;
    void Close() override;
    void BackButtonPress() override;
    bool ShowPopupPreview(int state) override;

    // A level below 1 leaves out the level-up show.
    void Setup(ChestType chestType, int level, Reward reward, const std::string& source, Place from = nullptr);
    void Setup(ChestType chestType, Reward reward, Event sourceEvent, Place from = nullptr);
    void Setup(ChestType chestType, Reward reward, const std::string& localizedEventName, Place from = nullptr);
    void SetupLevelUp(int level, Reward reward, Place from = nullptr);
    void SetupSaga(Reward reward, Place from = nullptr);
    void SetupWithTemplate(const Ref<Entity>& chestTemplate, Reward reward, Event source, Place from = nullptr);
    void SetupWithTemplate(const Ref<Entity>& chestTemplate, const Ref<Entity>& customParticles, Reward reward,
                           Event source, Place from = nullptr);
    void SetupWithSkeleton(ChestType chestType, Reward reward, const Ref<PuppetData>& skeletonData,
                           const std::string& skeletonSkinName, const Ref<Entity>& customParticles,
                           const Ref<Entity>& customOpenParticles, const std::string& titleLocKey, Event source,
                           Place from = nullptr);
    std::string GetLocalizedEventName(Event event);  // It is empty if the event has no name.
    void SetOverlayColor(Color color);

    const Ref<ChestReceivedPopupContent>& Content() const { return m_content; }

    // The items that have risen from the chest and have not been launched yet.
    const Ref<std::vector<Ref<Entity>>>& InstantiatedTemplates() const { return m_instantiatedTemplates; }

    std::vector<Action<>> OnRewardsClaim;  // These run once, when the items start to fly.
    bool FlyUntargetedRewardsToScreenBottom = false;

protected:
    Routine CoAppear() override;
    void OnDisappeared() override;

private:
    using Flier = Ref<ui::RewardObjectFloaterTargeting>;

    struct Stream {  // Spreads the launches of many fliers over time.
        float step = 0;
        int launched = 0;
    };

    void HandleFloaters();
    void Launch(const Flier& item, Stream& stream);
    Routine Leave();

    Ref<ChestReceivedPopupContent> m_content;
    Ref<std::vector<Ref<Entity>>> m_instantiatedTemplates = New<std::vector<Ref<Entity>>>();
    bool m_claimed = false;
    std::optional<contracts::FrozenCoinCount> m_frozenCoins;
    Inject<contracts::IEventConfigurationProvider> m_eventConfigurationProvider;
};

class RewardChestAudioHandler : public Object {
public:
    void HandleChestAudio(records::ChestType chestType, ChestReceivedPopup::ChestInteractionType interactionType,
                          const Ref<Entity>& sceneObject) const;
};

}  // namespace game::popups
