// The pieces of the garden's first screen: its four flowers, and the lotus that opens when all of them are grown.
#pragma once
#include "engine/core/Container.h"
#include "engine/scene/Component.h"
#include "events/kinds/flowercoop/FlowerCoopScreens.h"
#include "shared/Forward.h"

namespace game::events {
class EventManager;
class FlowerCoopEvent;
}  // namespace game::events

namespace game::events::flowercoop {

class FlowerCoopEventManager;
class FlowerCoopMainScreenMilestoneBar;
class FlowerCoopTapAnimatorController;
class IFlowerCoopPopup;

// A flower looks as the player last left it. What the partner has scored since then shows as an icon.
class FlowerCoopEventMainScreenPlant : public Component {
public:
    void Describe(Fields& f) override;

    void Setup(const Ref<IFlowerCoopPopup>& popup, bool showInviteAnimation, bool waitingForServer);
    void RefreshInviteButtonAnimation(bool showInviteAnimation);
    Task<> PlaySeedAnimationAsync(Vec2 target);  // The seed of the grown flower flies to this place of the world.

    int FlowerIndex() const { return m_flowerIndex; }

private:
    void ShowFreeFlower(bool showInviteAnimation, bool waitingForServer);
    void ShowProgress(int slotIndex);
    void OnPlantClicked();
    void OnInviteButtonClicked();

    int m_flowerIndex = 0;
    Ref<Entity> m_invitePopup, m_inviteButton, m_spinner;
    Ref<Entity> m_redNotificationIcon;    // The partner has scored.
    Ref<Entity> m_greenNotificationIcon;  // A milestone was reached.
    Ref<FlowerCoopMainScreenMilestoneBar> m_milestoneBar;
    Ref<Puppet> m_flowerSkeletonGraphic;
    Ref<ui::CompositeStateSwitcher> m_stateSwitcher;
    Ref<FlowerCoopTapAnimatorController> m_flowerTapAnimatorController;
    Ref<ClipPlayer> m_inviteButtonAnimator;
    Ref<ui::FrameBadgeBase> m_playerBadge;
    Ref<RichText> m_playerName;
    std::string m_offlineNotificationKey;
    float m_offlineNotificationCooldown = 3;  // The least time between two of these texts, in seconds.
    Ref<Entity> m_seed;
    float m_seedAnimationDuration = 1.1f;
    float m_seedAnimationEndVibrationAmplitude = 0.2f, m_seedAnimationEndVibrationDuration = 0.5f;

    Ref<IFlowerCoopPopup> m_popup;
    OfflineNotice m_offlineNotice;
    Inject<FlowerCoopEventManager> m_flowerCoopEventManager;
    Inject<assets::BadgeSpriteMapping> m_badgeSpriteMapping;
    Inject<EventManager> m_eventManager;
    Inject<contracts::IPopupService> m_popupService;
};

class FlowerCoopEventMainScreenFinalReward : public Component {
public:
    void Describe(Fields& f) override;

    void Setup(const Ref<FlowerCoopEvent>& ev);
    void SetSeedAsIncomplete(int flowerIndex);  // It stays so until SetSeedAsComplete, while the seed is in flight.
    void SetSeedAsComplete(int flowerIndex);
    Vec2 SeedPosition(int flowerIndex) const;
    void OpenFinalFlower();  // The prize is no longer shown at a tap.

private:
    void ShowSeed(int flowerIndex, bool isComplete);
    void ShowTooltip();

    Ref<Button> m_toolTipButton;
    std::vector<Ref<Image>> m_seeds;  // These two are in the order of the flowers.
    std::vector<Ref<Sprite>> m_seedsCompletedImages;
    Ref<Sprite> m_seedIncompleteImage;
    Color m_incompleteSeedColor{1, 1, 1, 1};
    Ref<Puppet> m_flowerSkeletonGraphic;
    Ref<Entity> m_flowerCompletedParticles;
    Ref<ParticleSystem> m_seedAnimationEndParticle;
    float m_tooltipAutoCloseTime = 2;

    Ref<FlowerCoopEvent> m_event;
    int m_animatingFlower = -1;  // Its seed is in flight.
    Inject<FlowerCoopEventManager> m_flowerCoopEventManager;
};

}  // namespace game::events::flowercoop
