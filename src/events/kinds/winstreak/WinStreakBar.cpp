/*
 * Fills the win streak's banner: a fill bar, one group of boosters for each step, and a scroll to
 * the current step. A new model makes the bar control rebuild its groups, hand the fill model to
 * the progression bar and then scroll. The groups and the fill read the same animator data, so
 * they agree on the old and the new streak. Groups first show the old streak, and the fill's
 * finished event moves them to the new one, with particles and a bounce for the step just reached.
 */
#include "events/kinds/winstreak/WinStreakBar.h"

#include "engine/text/RichText.h"
#include "events/kinds/winstreak/WinStreakBoosters.h"
#include "events/kinds/winstreak/WinStreakRefreshedEventManager.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "shared/assets/EventExtensions.h"
#include "shared/skins/EventTemplates.h"

namespace game::events::winstreak {

// The bar shows no rewards, so it has no reward factory and never reaches a cap.
WinStreakRefreshedProgressionBarModel::WinStreakRefreshedProgressionBarModel(
    const events::ProgressionBarAnimatorData& data, bool animated, Ref<WinStreakRefreshedEventManager> manager,
    float preAnimationDelaySec)
    : MilestoneProgressionBarModel(data, {}, animated, {}, preAnimationDelaySec), m_manager(std::move(manager)) {}

int WinStreakRefreshedProgressionBarModel::GetInitialTierToShow() { return m_manager->LastShownStreak(); }

// The bar is measured in steps, so its length follows the event's booster lists and not a fixed
// number.
int WinStreakRefreshedProgressionBarModel::GetTierMaxProgress() { return m_manager->TiersCount(); }

// --- One step.

void WinStreakRefreshedBarLevelGroup::Describe(Fields& f) {
    STORED(m_boosterContainer, m_separator, m_boostersCountStateSwitcher, m_boostersEnabledStateSwitcher,
           m_boostersCountText, m_particleStreakUnlocked, m_boosterUnlockedBounceAnimator, m_lastTierUnlockedParticle);
}

// The parts tested for null here may be missing from a template, which then just shows less.
void WinStreakRefreshedBarLevelGroup::OnModelUpdate(const Ref<WinStreakRefreshedBarLevelGroupModel>& model) {
    constexpr int LARGEST_COUNT_STATE = 10;
    // The list is emptied before the tokens are destroyed, so a reused group neither keeps old
    // tokens nor destroys them twice.
    for (auto& token : std::exchange(m_boosterControls, {})) Destroy(token);
    OnModelDisposables.Add(
        model->OnAnimationFinishedObservable->Subscribe({this, &WinStreakRefreshedBarLevelGroup::OnAnimationFinished}));
    if (m_separator) m_separator->SetActive(!model->IsLastGroup);
    if (m_boostersCountText) m_boostersCountText->SetText(model->CounterText);
    // The state's name is built from the total: 3 boosters select "3Streak", and 14 are clamped to
    // "10Streak". The switcher must have a state for each number from 0 to 10.
    if (m_boostersCountStateSwitcher)
        m_boostersCountStateSwitcher->ChangeState(
            std::to_string(std::clamp(TotalAmount(model->BoosterData), 0, LARGEST_COUNT_STATE)) + "Streak");
    else
        CreateTokens();
    // This is still the old streak. The current one waits for OnAnimationFinished, so that a step
    // does not light up before the fill gets there.
    ShowStreak(model->LastShownStreak);
}

void WinStreakRefreshedBarLevelGroup::CreateTokens() {
    auto templates = m_winStreakEventManager->Templates();
    if (!templates) return;
    for (auto& entry : Model()->BoosterData) {
        // The null sprite leaves the choice of icon to the token, which looks it up by booster
        // type. The amount is passed even when it is 1, so the label stays visible.
        BoosterControlModel model{assets::EventFrameworkExtensions::GetBoosterType(entry), std::to_string(entry.amount),
                                  nullptr};
        if (auto token =
                WinStreakBoosterControl::Create(templates->WinStreakBoosterTemplate, m_boosterContainer, model))
            m_boosterControls.push_back(token->Owner());
    }
}

// GroupIndex starts at 0, so a streak of 3 enables the groups 0, 1 and 2.
void WinStreakRefreshedBarLevelGroup::ShowStreak(int streak) {
    if (m_boostersEnabledStateSwitcher)
        m_boostersEnabledStateSwitcher->ChangeState(streak > Model()->GroupIndex ? "Enabled" : "Disabled");
}

// A step to which the streak has fallen is not celebrated.
void WinStreakRefreshedBarLevelGroup::OnAnimationFinished(bool animated) {
    auto& model = *Model();
    // This comes before the early return, because the group must show the current streak even when
    // nothing is animated.
    ShowStreak(model.CurrentStreak);
    // If the streak goes from 1 to 3, groups 1 and 2 both become enabled, but just group 2
    // celebrates. If it falls from 5 to 4, group 3 matches the index, but 4 > 5 is false.
    bool isJustReached = model.GroupIndex == model.CurrentStreak - 1 && model.CurrentStreak > model.LastShownStreak;
    // Without the unlock particle, the last step's particle and the bounce are skipped too.
    if (!isJustReached || !animated || !m_particleStreakUnlocked) return;
    if (model.IsLastGroup && m_lastTierUnlockedParticle) m_lastTierUnlockedParticle->SetActive(true);
    m_particleStreakUnlocked->SetActive(true);
    if (m_boosterUnlockedBounceAnimator) m_boosterUnlockedBounceAnimator->Animate();
}

void BoosterUnlockedBounceAnimation::Describe(Fields& f) {
    STORED(m_boostersEnabledContainers);
    f.Operation("Animate", this, &BoosterUnlockedBounceAnimation::Animate);
}

void BoosterUnlockedBounceAnimation::Animate() {
    for (auto& container : m_boostersEnabledContainers)
        for (auto& child : container->Children()) {
            // Each child has a sequence of its own, so all of them bounce together, for 0.2 + 0.2
            // + 0.5 = 0.9 seconds.
            auto bounce = Sequences.emplace_back(TweenSequence::Make(child));
            // The child is first pulled narrow and tall, then pressed wide and flat, and at last
            // returns to its normal scale.
            bounce->Append(ScaleTo(child, Vec2{0.7f, 1.4f}, 0.2f));
            bounce->Append(ScaleTo(child, Vec2{1.2f, 0.9f}, 0.2f));
            bounce->Append(ScaleTo(child, 1, 0.5f));
        }
}

// --- The bar.

void WinStreakRefreshedBarControl::Describe(Fields& f) {
    ScrollableBarControl::Describe(f);
    STORED(m_levelGroupTemplate, m_levelGroupContainer, m_milestoneProgressionBarControl, m_minTiersToShow);
}

void WinStreakRefreshedBarControl::OnModelUpdate(const Ref<WinStreakRefreshedBarModel>& model) {
    // The groups come before the fill's model, so that they are already subscribed when the fill
    // raises its finished event.
    if (m_levelGroupTemplate && m_levelGroupContainer) CreateGroups(*model);
    auto& fill = model->MilestoneProgressionBarModel;
    m_milestoneProgressionBarControl->SetModel(fill);
    // The scroll is not awaited, since the banner may stay hidden for a long time.
    if (m_scrollRect)
        ScrollLaterAsync(static_cast<int>(fill->ProgressionBarAnimatorData.ProgressTo), OnModelTokenSource.Token())
            .Forget();
}

void WinStreakRefreshedBarControl::CreateGroups(const WinStreakRefreshedBarModel& model) {
    for (auto& group : std::exchange(LevelGroups, {})) {
        group->SetActive(false);  // Otherwise the layout counts it until the end of the frame.
        Destroy(group);
    }
    auto& fill = *model.MilestoneProgressionBarModel;
    auto& steps = model.WinStreakEventRefreshed->BoostersData;
    for (std::size_t i = 0; i < steps.size(); ++i) {
        auto group = Instantiate(m_levelGroupTemplate, m_levelGroupContainer);
        LevelGroups.push_back(group->Owner());
        group->Owner()->SetActive(true);
        // A step with amounts 2 and 1 gets the text "+3". The progress values are cut to whole
        // steps, so 2.9 would count as a streak of 2.
        group->SetModel(New<WinStreakRefreshedBarLevelGroupModel>(WinStreakRefreshedBarLevelGroupModel{
            .BoosterData = steps[i],
            .CounterText = "+" + std::to_string(TotalAmount(steps[i])),
            .IsLastGroup = i + 1 == steps.size(),
            .GroupIndex = static_cast<int>(i),
            .CurrentStreak = static_cast<int>(fill.ProgressionBarAnimatorData.ProgressTo),
            .LastShownStreak = static_cast<int>(fill.ProgressionBarAnimatorData.InitialProgress),
            .OnAnimationFinishedObservable = fill.OnAnimationFinishedEvent.AsObservable()}));
    }
}

// A banner is set up while it is hidden, and a hidden bar has no layout to scroll in.
Task<> WinStreakRefreshedBarControl::ScrollLaterAsync(int streak, CancelToken ct) {
    // The wait also ends when the control is destroyed, because the condition below uses this.
    auto linked = CancelSource::Linked({ct, DestroyToken()});
    co_await WaitUntil([this] { return IsActiveAndEnabled(); }, linked.Token());
    // The delay is a double, so 1500 ms become 1.5 seconds and not 1.
    co_await DelayReal(static_cast<float>(Model()->ScrollingDelayMs / 1000), linked.Token());
    ScrollToLevelGroup(GetScrollPosition(streak));
}

COMPONENT(WinStreakRefreshedBarLevelGroup);
COMPONENT(BoosterUnlockedBounceAnimation);
COMPONENT(WinStreakRefreshedBarControl);

}  // namespace game::events::winstreak
