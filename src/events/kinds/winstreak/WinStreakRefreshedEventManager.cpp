/*
 * Answers questions about the running win streak and passes changes on to
 * m_winStreakManagerRefreshed, which keeps the stored state. Most paths begin with
 * WinStreakEventRefreshed: the skin, templates and tier count follow from that event, and fall
 * back to null or 0 without one. Writes are started with Forget, so callers neither wait for them
 * nor learn how they ended. Level signals, connected in Initialize, maintain the mark that a level
 * is under way. For banners, the last shown streak is compared with the current step to decide
 * what to animate.
 */
#include "events/kinds/winstreak/WinStreakRefreshedEventManager.h"

#include "events/hub/EventConfiguration.h"
#include "events/ui/MilestoneProgressionBar.h"
#include "foundation/records/GameModes.h"
#include "foundation/records/Levels.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/assets/EventExtensions.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/ILandingScreen.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/skins/EventSkin.h"
#include "shared/skins/EventTemplates.h"

namespace game::events::winstreak {

using contracts::WinStreakType;
using records::BoosterType;

// --- The event.

Ref<WinStreakEventRefreshed> WinStreakRefreshedEventManager::WinStreakEventRefreshed() {
    return m_winStreakManagerRefreshed->GetParticipatingEvent();
}

Ref<skins::EventSkin> WinStreakRefreshedEventManager::Skin() {
    auto ev = WinStreakEventRefreshed();
    // Each link of the chain may be missing, and the result is then null, so callers must check
    // it.
    auto configuration = ev ? m_eventConfigurationProvider->Find(*ev) : nullptr;
    return configuration ? configuration->Skin() : nullptr;
}

Ref<skins::WinStreakRefreshedTemplates> WinStreakRefreshedEventManager::Templates() {
    auto skin = Skin();
    return skin ? skin->WinStreakRefreshedTemplates : nullptr;
}

Ref<Entity> WinStreakRefreshedEventManager::GetInfoPopup() {
    auto templates = Templates();
    return templates ? templates->WinStreakInfoPopup : nullptr;
}

int WinStreakRefreshedEventManager::TiersCount() {
    auto ev = WinStreakEventRefreshed();
    return ev ? ev->TiersCount() : 0;
}

WinStreakType WinStreakRefreshedEventManager::GetWinStreakType() {
    auto ev = WinStreakEventRefreshed();
    // The configuration name is tested first, so it wins over IsTovinWinStreak. Without an event
    // the type is WinStreakRefreshed.
    if (ev && ev->configuration == "HatchlingsWinStreak") return WinStreakType::HatchlingWinStreak;
    return ev && ev->IsTovinWinStreak() ? WinStreakType::TovinWinStreak : WinStreakType::WinStreakRefreshed;
}

bool WinStreakRefreshedEventManager::UseTovinWinStreak() { return GetWinStreakType() == WinStreakType::TovinWinStreak; }

bool WinStreakRefreshedEventManager::UseNewWinStreakBanner() {
    return m_gameParametersBase->Data()->useWinStreakCounter;
}

ui::LocalizationKey WinStreakRefreshedEventManager::LossAversionText() {
    auto skin = Skin();
    // Without a skin the key is empty.
    return {skin ? skin->LossAversionArgument() : ""};
}

// --- The streak.

int WinStreakRefreshedEventManager::GetStreak(bool limitToEventBoosterAmount) {
    return m_winStreakManagerRefreshed->GetStreak(WinStreakEventRefreshed(), limitToEventBoosterAmount);
}

void WinStreakRefreshedEventManager::SetStreak(int streak) {
    // Without an event the value is dropped.
    if (auto ev = WinStreakEventRefreshed()) m_winStreakManagerRefreshed->SetWinStreak(ev->Id(), streak).Forget();
}

bool WinStreakRefreshedEventManager::HasLossAversion() {
    auto ev = WinStreakEventRefreshed();
    // True from the last step on: with three entries in Boosters, at step 3 but not at step 2. The
    // signed size keeps the comparison with an int free of conversion.
    return ev && CurrentStep() >= std::ssize(ev->Boosters);
}

void WinStreakRefreshedEventManager::LevelCompleted() {
    if (auto ev = WinStreakEventRefreshed()) m_winStreakManagerRefreshed->LevelCompleted(ev->Id()).Forget();
}

void WinStreakRefreshedEventManager::LevelFailed() {
    if (auto ev = WinStreakEventRefreshed()) m_winStreakManagerRefreshed->LevelFailed(ev->Id()).Forget();
}

void WinStreakRefreshedEventManager::Initialize() {
    // Until these are connected, the start and end of levels do not reach the stored mark.
    Signals::Connect<contracts::BeforeStartLevelEvent>(this, &WinStreakRefreshedEventManager::OnLevelStart);
    Signals::Connect<contracts::LevelFailed>(this, &WinStreakRefreshedEventManager::OnLevelOver);
}

void WinStreakRefreshedEventManager::OnLevelStart(contracts::BeforeStartLevelEvent& e) {
    // For reward levels, and in modes that do not take the streak, this passes false, which also
    // clears a mark left from an earlier level.
    SetLevelStarted(!e.IsRewardLevel && m_gameModeService->Rules().WinStreakLostOnFail);
}

// A level that is left in its first moves costs nothing, so LevelFailed is not called for it.
void WinStreakRefreshedEventManager::OnLevelOver() { SetLevelStarted(false); }

void WinStreakRefreshedEventManager::SetLevelStarted(bool started) {
    auto ev = WinStreakEventRefreshed();
    // Writes only when the value changes, so repeated signals cause no further writes.
    if (ev && m_winStreakManagerRefreshed->GetLevelStarted(ev) != started)
        m_winStreakManagerRefreshed->SetLevelStarted(ev->Id(), started).Forget();
}

// --- Its boosters.

std::vector<records::WinStreakSpawnData> WinStreakRefreshedEventManager::GetBoosterSpawnData() {
    std::vector<records::WinStreakSpawnData> grants;
    // This check comes before the event is used below without a test of its own.
    if (!HasWinStreak()) return grants;
    for (auto& grant : WinStreakEventRefreshed()->GetHighestWinStreakBoosters(CurrentStep()))
        grants.push_back({.BoosterFlagIndex = GetFlagIndex(assets::EventFrameworkExtensions::GetBoosterType(grant)),
                          .BoosterCount = grant.amount});
    return grants;
}

int WinStreakRefreshedEventManager::GetFlagIndex(BoosterType type) {
    using enum records::BlastFlag;
    // Both tests rely on the order of the enumerators in BoosterType. A type added between the two
    // ends of a range would join that group, and one outside both ranges becomes Horizontal.
    bool isQuillo = BoosterType::Quillo <= type && type <= BoosterType::BigQuillo;
    bool isGusk = BoosterType::Gusk <= type && type <= BoosterType::BigGusk;
    return static_cast<int>(isQuillo ? FourWay : isGusk ? Circle : Horizontal);
}

// --- What the player has seen.

int WinStreakRefreshedEventManager::LastShownStreak() {
    return m_winStreakManagerRefreshed->GetLastShownWinStreak(WinStreakEventRefreshed());
}

void WinStreakRefreshedEventManager::SetLastShownStreak(int streak) {
    if (auto ev = WinStreakEventRefreshed())
        m_winStreakManagerRefreshed->SetLastShownWinStreak(ev->Id(), streak).Forget();
}

int WinStreakRefreshedEventManager::LastShownTokensPlayButtonCount() {
    return m_winStreakManagerRefreshed->GetLastShownTokenPlayButton(WinStreakEventRefreshed());
}

void WinStreakRefreshedEventManager::SetLastShownTokensPlayButtonCount(int count) {
    if (auto ev = WinStreakEventRefreshed())
        m_winStreakManagerRefreshed->SetLastShownTokenPlayButton(ev->Id(), count).Forget();
}

bool WinStreakRefreshedEventManager::HasEventInfoBeenShown(const AnyEvent& ev) {
    // This looks at the event that was passed in, which need not be the running one.
    return m_winStreakManagerRefreshed->GetIntroShown(ev.As<WinStreakEventBase>());
}

bool WinStreakRefreshedEventManager::HasEventTutorialBeenShown(const AnyEvent&) {
    // The tutorial has a single flag for all events, so the argument is ignored here and in the
    // setter.
    return m_winStreakManagerRefreshed->GetTutorialShown();
}

void WinStreakRefreshedEventManager::SetEventTutorialShown(const AnyEvent&, bool shown) {
    m_winStreakManagerRefreshed->SetTutorialShown(shown).Forget();
}

// --- What a banner animates.

static bool ShowsLoss(records::EventBannerLocation location) {
    return location == WinStreakRefreshedEventManager::Location::LevelFail ||
           location == WinStreakRefreshedEventManager::Location::LossAversion;
}

bool WinStreakRefreshedEventManager::NeedToShowAnimation(Location bannerLocation, std::optional<int> streak) {
    // A caller may pass the streak it is about to show. Otherwise the current step counts.
    int shown = streak.value_or(CurrentStep());
    // With 2 shown last and five tiers, a streak of 3 animates, 2 does not because nothing
    // changed, and 6 does not because it is past the last tier. Banners about a loss skip this
    // test.
    return ShowsLoss(bannerLocation) || (shown != LastShownStreak() && shown <= TiersCount());
}

ProgressionBarAnimatorData WinStreakRefreshedEventManager::GetMilestoneProgressionData(Location bannerLocation) {
    return ShowsLoss(bannerLocation) ? GetLossAversionProgressionData(bannerLocation)
                                     : GetPreLevelProgressionBarAnimatorData();
}

// After a failure the bar ends on the real streak, because not every failure costs a step.
ProgressionBarAnimatorData WinStreakRefreshedEventManager::GetLossAversionProgressionData(Location bannerLocation) {
    auto ev = WinStreakEventRefreshed();
    bool isWarning = bannerLocation == Location::LossAversion;
    // A full reset ends at 0, otherwise one step is lost: step 3 falls to 2, and step 0 stays at
    // 0.
    int afterLoss = !ev || ev->FullResetOnFail ? 0 : std::max(CurrentStep() - 1, 0);
    // The warning runs from the current step to the one after a loss. After a failure the bar runs
    // from the last shown streak, limited to the tiers of this event, to the current step.
    return {
        .TierPricesToAnimate = {1},
        .InitialProgress = static_cast<float>(isWarning ? CurrentStep() : std::min(LastShownStreak(), TiersCount())),
        .TiersCap = static_cast<float>(TiersCount()),
        .ProgressTo = static_cast<float>(isWarning ? afterLoss : CurrentStep())};
}

// The event that was shown last may have had more steps than this one.
ProgressionBarAnimatorData WinStreakRefreshedEventManager::GetPreLevelProgressionBarAnimatorData() {
    // If 7 was shown last and this event has five tiers, the bar starts at 5.
    int from = std::clamp(LastShownStreak(), 0, TiersCount()), to = CurrentStep();
    // One price of 1 for each step gained: from 2 to 4 gives two entries. A streak that fell from
    // 4 to 1 gives -3, which is raised to 0 first, because the cast would turn it into an enormous
    // length.
    return {.TierPricesToAnimate = std::vector<float>(static_cast<std::size_t>(std::max(to - from, 0)), 1),
            .InitialProgress = static_cast<float>(from),
            .TiersCap = static_cast<float>(TiersCount()),
            .ProgressTo = static_cast<float>(to)};
}

// --- Popups.

void WinStreakRefreshedEventManager::ShowInfoPopup(Action<bool> callback, const Parameters& analytics) {
    // The intro is marked before the popup is requested, so it counts as shown even if no popup
    // opens.
    if (auto ev = WinStreakEventRefreshed())
        m_winStreakManagerRefreshed->SetIntroShown(ev->Id(), /*value=*/true).Forget();
    ShowInfogram(GetInfoPopup(), callback, analytics);
}

void WinStreakRefreshedEventManager::ShowInfogram(const Ref<Entity>& popupTemplate, Action<bool> callback,
                                                  const Parameters& analytics) {
    // No popup is requested without an event.
    auto popup =
        WinStreakEventRefreshed() ? m_popupService->ShowFromBundle<ui::IPopup>(popupTemplate, analytics) : nullptr;
    if (!callback) return;
    // The callback gets false at once if nothing opened, and true only when the popup is closed.
    if (!popup) return callback(false);
    popup->OnCloseActions().push_back([callback] { callback(true); });
}

void WinStreakRefreshedEventManager::JoinEvent(const AnyEvent& ev, int popupLimitCount, Action<bool> callback) {
    // A negative limit means no limit, and the landing screen is then not asked.
    bool isOverLimit = popupLimitCount >= 0 && m_landingScreenManagement->MaxPopupLimitReached(popupLimitCount);
    // An intro already seen or a full popup quota answers false. The callback may be empty, hence
    // the test before the call.
    if (HasEventInfoBeenShown(ev) || isOverLimit) return callback ? callback(false) : void();
    ShowInfoPopup(callback,
                  analytics::AnalyticsUtils::GeneratePopupAnalytics("main_screen", "Event", "",
                                                                    /*autoTriggered=*/true, "start_winstreak"));
}

}  // namespace game::events::winstreak
