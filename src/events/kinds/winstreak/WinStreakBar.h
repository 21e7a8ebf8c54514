// The bar of the win streak's banner: a fill across all steps and, above it, one group of boosters for each step.
#pragma once
#include "events/kinds/winstreak/WinStreakEvents.h"
#include "events/ui/MilestoneProgressionBar.h"
#include "events/ui/ScrollableBarControl.h"
#include "shared/Forward.h"
#include "shared/ui/animators/BaseAnimator.h"

namespace game::events::winstreak {

class WinStreakRefreshedEventManager;

// Describes the fill as one tier that spans all steps, with values read from the manager.
class WinStreakRefreshedProgressionBarModel : public MilestoneProgressionBarModel {
public:
    WinStreakRefreshedProgressionBarModel(const events::ProgressionBarAnimatorData& data, bool animated,
                                          Ref<WinStreakRefreshedEventManager> manager, float preAnimationDelaySec);

    int GetInitialTierToShow() override;

    // Repeats the initial tier, so the model names no change of tier. How far the fill moves is
    // set by InitialProgress and ProgressTo in the animator data.
    int GetFinalTierToShow() override { return GetInitialTierToShow(); }

    int GetTierMaxProgress() override;

    // The numbers are left out here because each group has a counter text of its own.
    std::string GetText(int, int) override { return ""; }

private:
    // It is asked on each call and nothing is cached, so it must be set before the model is used.
    Ref<WinStreakRefreshedEventManager> m_manager;
};

// What the banner passes to the bar. The event supplies the steps, and the fill model supplies the
// old and the new streak, so both must be set.
struct WinStreakRefreshedBarModel {
    Ref<winstreak::WinStreakEventRefreshed> WinStreakEventRefreshed;
    Ref<events::MilestoneProgressionBarModel> MilestoneProgressionBarModel;
    // The wait starts once the bar is active, not when the model is set.
    double ScrollingDelayMs = 0;
    int MinTiersToShow = -1;  // The steps before the current one that stay in view. At -1 the control decides.
};

struct WinStreakRefreshedBarLevelGroupModel {
    BoosterList BoosterData;
    std::string CounterText;
    bool IsLastGroup = false;
    int GroupIndex = 0, CurrentStreak = 0, LastShownStreak = 0;  // The first group stands for a streak of 1.
    // Comes from the fill model and is shared by all groups. Its value tells whether the fill was
    // animated, and without animation no group celebrates.
    Ref<signals::IObservableFromEvent<bool>> OnAnimationFinishedObservable;
};

class WinStreakRefreshedBarLevelGroup : public ui::ModelControlBase<WinStreakRefreshedBarLevelGroupModel> {
public:
    void Describe(Fields& f) override;

protected:
    void OnModelUpdate(const Ref<WinStreakRefreshedBarLevelGroupModel>& model) override;

private:
    void CreateTokens();
    // Switches the group between its enabled and disabled look. It is called with the old streak
    // first and with the current one after the fill.
    void ShowStreak(int streak);
    void OnAnimationFinished(bool animated);

    Ref<Entity> m_boosterContainer, m_separator, m_particleStreakUnlocked, m_lastTierUnlockedParticle;
    Ref<ui::CompositeStateSwitcher> m_boostersCountStateSwitcher;  // If it is set, no tokens are made.
    Ref<ui::CompositeStateSwitcher> m_boostersEnabledStateSwitcher;
    Ref<RichText> m_boostersCountText;
    Ref<ui::BaseAnimator> m_boosterUnlockedBounceAnimator;
    Inject<WinStreakRefreshedEventManager> m_winStreakEventManager;
    // Kept so that the next model can destroy them. It stays empty when the count switcher is
    // used.
    std::vector<Ref<Entity>> m_boosterControls;
};

class WinStreakRefreshedBarControl : public ScrollableBarControlBase<WinStreakRefreshedBarModel> {
public:
    void Describe(Fields& f) override;

    void OnAwake() override { SpringBackAfterDrags(); }

    // Just -1 falls back to the stored value. A 0 in the model is a real choice and keeps no
    // earlier step in view.
    int MinTiersToShow() const { return Model()->MinTiersToShow == -1 ? m_minTiersToShow : Model()->MinTiersToShow; }

    // With a minimum of 2, index 6 scrolls to 4, while index 1 stays at 0 and does not become
    // negative.
    int GetScrollPosition(int index) const { return std::max(index - MinTiersToShow(), 0); }

protected:
    void OnModelUpdate(const Ref<WinStreakRefreshedBarModel>& model) override;

private:
    void CreateGroups(const WinStreakRefreshedBarModel& model);
    Task<> ScrollLaterAsync(int streak, CancelToken ct);

    // Copied once for each step. If it or the container is null, the bar shows the fill alone.
    Ref<WinStreakRefreshedBarLevelGroup> m_levelGroupTemplate;
    Ref<Entity> m_levelGroupContainer;
    Ref<MilestoneProgressionBarControl> m_milestoneProgressionBarControl;
    int m_minTiersToShow = 0;
};

// Squashes and stretches the children of its containers.
class BoosterUnlockedBounceAnimation : public ui::BaseAnimator {
public:
    void Describe(Fields& f) override;
    void Animate() override;

private:
    std::vector<Ref<Entity>> m_boostersEnabledContainers;
};

}  // namespace game::events::winstreak
