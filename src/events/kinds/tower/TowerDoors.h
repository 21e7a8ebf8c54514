// The doors of one floor. What a door hides is drawn only when it is tapped.
#pragma once
#include "engine/Forward.h"
#include "events/kinds/tower/TowerPrizePool.h"
#include "foundation/records/RewardDisplay.h"

namespace game {
class LayoutElement;
}  // namespace game

namespace game::events::tower {

class TowerOfFortuneEventPopup;

class DoorOfFortune : public runtime::SceneBehaviour {
public:
    enum class DoorState {
        ClosedDeselected = -1,
        Closed,
        ClosedTargeted,
        ClosedAfterContinue,
        SelectedWaitingConclusion,
        OtherSelectedWaitingConclusion,
        OpenBasic,
        OpenWin,
        OpenLose
    };

    void Describe(Fields& f) override;
    void OnAwake() override;

    void SetState(DoorState state);
    void ShowPig(bool showEffect);
    void ShowReward(const records::RewardForm& cardReward, bool showEffect);
    void AppearForNewStage(bool safeStage, float moveStartDelay, float colorSequenceDelay);
    void AnimateTowardsTarget(const Ref<Entity>& target);
    void AnimateFromOriginalPosition();  // Slides from where it was before its row changed.
    void AnimatePigDoorDisappear(float delayTime);
    void Disappear();
    void Reset();

    void RefreshOriginalPosition();

    void SetListener(Action<> action) { m_buttonAction = std::move(action); }

    void SetButtonInteractable(bool interactable);

    const Ref<ui::RewardObjectFloater>& GetRewardObject() const { return m_rewardObject; }

    bool IsAlreadyOpened() const { return m_currentState >= DoorState::OpenBasic; }

    bool IsClosed() const {
        return m_currentState >= DoorState::Closed && m_currentState <= DoorState::ClosedAfterContinue;
    }

    float AppearDuration() const { return m_appearDuration; }

private:
    void OnClicked();
    void Play(const std::string& animation, bool loop = false);
    std::string Coloured(const std::string& animation) const;
    void StartLights(float delay);
    Routine LightSequence(float colorSequenceDelay);
    Routine LeaveWithPig(float delayTime);
    void GrowContent(const Ref<Entity>& content, Vec2 scale, float duration, const Ref<Entity>& burst,
                     const Ref<Entity>& glow);
    Tween* ScaleDoor(float scale);

    Ref<Button> m_button;
    Ref<Puppet> m_skeletonGraphic, m_pig;
    Ref<ui::RewardObjectFloater> m_rewardObject;
    Ref<Entity> m_animationOffsetTransform;  // Only this moves. The place of the door belongs to its row.
    Ref<LayoutElement> m_layoutElement;
    Ref<Entity> m_rewardAppearParticle, m_rewardIdleParticle, m_pigAppearParticle, m_pigIdleParticle;
    float m_appearDuration = 0.5f, m_scaleUpDuration = 0.5f, m_remainingCardAdjustDuration = 1, m_moveUpDuration = 1;
    float m_scaleUpSize = 1.3f, m_scaleDownSize = 0.8f, m_doorOutcomeAppearDelay = 0.3f;
    float m_rewardScaleUpDuration = 0.3f, m_pigScaleUpTime = 0.1f;

    DoorState m_currentState = DoorState::Closed;
    Action<> m_buttonAction;
    Vec2 m_originalPosition, m_originalRewardObjectScale, m_originalPigObjectScale;
    bool m_isSafeStage = false, m_isAppearing = false;
    RoutineHandle m_lights;
};

class TowerOfFortuneCardSelector : public runtime::SceneBehaviour {
public:
    // Gets the door, whether the pig was behind it, and what was found.
    using CardSelected = Action<int, bool, PrizeItem>;

    void Describe(Fields& f) override;
    void OnStart() override;

    void Setup(const Ref<TowerOfFortuneEventPopup>& hostPopup, const std::string& eventId, CardSelected onCardSelected);
    // Developers may choose what is behind the door.
    void SelectDoorByLocalIndex(int localCardIndex, std::optional<int> forcedItemIndex = {});

    Routine ShowWinSequence(int selectedDoor, std::vector<PrizeItem> cardRewards);
    void ShowPigDoor(int localPigDoorIndex);
    void FlyPigCardAway(float delayTime);
    void HideDoors();
    void SetReadyForNewChoiceAfterPig();
    void RefreshOriginalPositions();

    Ref<DoorOfFortune> DoorAt(int index) const;  // Returns null outside of the row.

private:
    void OnDoorClicked(int cardIndex);
    Task<> SelectCardAsync(int localCardIndex, std::optional<int> forcedItemIndex);
    void AcceptChoices(bool accept);
    void AnimateRemainingOnesToNewPositions(int ignoreIndex);
    records::RewardForm GetRewardForm(const PrizeItem& item);

    std::vector<Ref<DoorOfFortune>> m_doorButtons;
    Ref<Entity> m_selectedDoorTargetPosition;
    float m_waitBeforeRevealingOtherCards = 0.5f;

    Ref<TowerOfFortuneEventPopup> m_hostPopup;
    std::string m_eventId;
    CardSelected m_onCardSelected;
    bool m_waitingForCardChoice = false;
    Inject<TowerOfFortuneEventManager> m_manager;
    Inject<TowerOfFortuneHelper> m_helper;
    Inject<TowerOfFortuneAudioHandler> m_audio;
    Inject<contracts::IShopSpriteMapping> m_shopSpriteMapping;
    Inject<contracts::IRewardManager> m_rewardManager;
};

}  // namespace game::events::tower
