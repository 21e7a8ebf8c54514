// The tower beside the doors: the bar of its floors, and the lights of the one where the player stands.
#pragma once
#include "engine/tween/Tween.h"
#include "events/kinds/tower/TowerPrizePool.h"

namespace game {
class Button;
class RichText;
class ScrollView;
}  // namespace game

namespace game::popups {
class RewardPreviewToolTip;
}

namespace game::ui {
class LocalizedRichText;
}

namespace game::events::tower {

using StageType = TowerOfFortuneEvent::StageType;

// One floor in the bar. SetTooltipCreatedCallback must come before the first click, because
// OnClick calls it without a test.
class StageOfFortune : public runtime::SceneBehaviour {
public:
    using ToolTip = Ref<popups::RewardPreviewToolTip>;

    // One look of a floor; SetType turns on the parent of one look and writes the number into its
    // text.
    struct StageElement {
        Ref<Entity> ParentObject;
        Ref<RichText> StageText;

        void Describe(Fields& f);
    };

    void Describe(Fields& f) override;
    void SetType(StageType stageType, int stageNumber, std::vector<PrizeItem> rewards, bool alreadyPassed);

    void SetTooltipCreatedCallback(Action<ToolTip> callback) { m_tooltipCreatedCallback = std::move(callback); }

private:
    void OnClick();
    bool IsFullyOnScreen() const;

    StageElement m_regularStageElement, m_safeStageElement, m_specialStageElement;
    Ref<Entity> m_pastStageDimming, m_toolTipPosition;
    int m_stageNumber = 0;
    // Without the pig. An empty list makes the floor ignore clicks.
    std::vector<PrizeItem> m_stageRewards;
    Action<ToolTip> m_tooltipCreatedCallback;
};

// Two kinds of motion share the bar, the player's and its own, and the two scrolling flags below
// keep them apart. OnFrame returns it to the current floor once the player has let it rest.
class TowerOfFortuneStageProgressView : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnFrame() override;

    void Setup(const std::string& eventId);
    void HideTooltipIfOpen();

private:
    void CreateStageElements(int currentIndex, const TowerOfFortuneEvent& evt);
    void ScrollToCurrentStageAnimated();
    void ScrollBackToCurrentStage();
    std::optional<float> ScrollPositionOf(int stageIndex) const;  // Returns nothing if the bar does not scroll.
    void ScrollTo(float position, float duration, Ease ease, Action<> onComplete = {});
    void OnScrollValueChanged(Vec2 position);
    void OnMilestoneTextTapped();
    Routine ShowNextTreasure();
    void ShowMilestoneTooltipIfApplicable(bool manualTrigger);
    void OnTooltipCreated(StageOfFortune::ToolTip tooltip);
    Vec2 HighlightedSection() const;
    Routine CloseTooltipLater();

    Ref<Entity> m_stageElementTemplate, m_stageContainer, m_highlightElement;
    Ref<ui::LocalizedRichText> m_stageProgressText;
    // May be absent; Setup tests it.
    Ref<RichText> m_milestoneStageText;
    Ref<ScrollView> m_scrollRect;
    Ref<Button> m_milestoneTextButton;
    // The offset is measured in cells, not in units of length.
    float m_scrollAnimationDuration = 0.5f, m_currentStageLeftOffset = 1.5f, m_autoScrollBackDelay = 1;

    std::string m_currentEventId;
    Ref<Entity> m_currentStage;
    // At -1, before the first Setup, ScrollPositionOf gives nothing.
    int m_currentStageIndex = -1;
    // Shared by the floors' tooltips and the milestone's, so opening one closes the other.
    StageOfFortune::ToolTip m_tooltip;
    RoutineHandle m_autoClose;
    float m_timeSinceLastManualScroll = 0, m_lastScrollPosition = 0;
    bool m_isManuallyScrolling = false, m_isScrollingByItself = false;
    // Setup does not reset it, so it holds for the life of the view, across events too.
    bool m_hasShownMilestoneTooltipOnce = false;
    Inject<TowerOfFortuneEventManager> m_manager;
};

// Shows one set of particles at a time, by floor type for idle and win, and one common set for a
// loss.
class TowerOfFortuneStageLightController : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void SetNewStage(StageType type);
    void ShowIdle(StageType type);
    void ShowWin(StageType type);
    void ShowLose();

private:
    void HideAll();

    Ref<Entity> m_regularStageIdleParticles, m_safeStageIdleParticles, m_milestoneStageIdleParticles;
    Ref<Entity> m_regularStageWinParticles, m_safeStageWinParticles, m_milestoneStageWinParticles;
    Ref<Entity> m_stageLoseParticles, m_safeStageOverlayExtra;
};

}  // namespace game::events::tower
