#include "events/kinds/winstreak/WinStreakRefreshedEventManager.h"

#include "events/hub/EventConfiguration.h"
#include "events/ui/MilestoneProgressionBar.h"
#include "foundation/records/GameModes.h"
#include "foundation/records/Levels.h"
#include "framework/data/AnalyticsUtils.h"
#include "shared/assets/EventExtensions.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/ILandingScreen.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/skins/EventSkin.h"
#include "shared/skins/EventTemplates.h"

namespace game::events {

using Facade = WinStreakRefreshedEventManager;
using contracts::WinStreakType;
using records::BoosterType;

// --- The event.

Ref<WinStreakEventRefreshed> Facade::WinStreakEventRefreshed() {
    return m_winStreakManagerRefreshed->GetParticipatingEvent();
}

Ref<skins::EventSkin> Facade::Skin() {
    auto ev = WinStreakEventRefreshed();
    auto configuration = ev ? m_eventConfigurationProvider->Find(*ev) : nullptr;
    return configuration ? configuration->Skin() : nullptr;
}

Ref<skins::WinStreakRefreshedTemplates> Facade::Templates() {
    auto skin = Skin();
    return skin ? skin->WinStreakRefreshedTemplates : nullptr;
}

Ref<Entity> Facade::GetInfoPopup() {
    auto templates = Templates();
    return templates ? templates->WinStreakInfoPopup : nullptr;
}

int Facade::TiersCount() {
    auto ev = WinStreakEventRefreshed();
    return ev ? ev->TiersCount() : 0;
}

WinStreakType Facade::GetWinStreakType() {
    auto ev = WinStreakEventRefreshed();
    if (ev && ev->configuration == "HatchlingsWinStreak") return WinStreakType::HatchlingWinStreak;
    return ev && ev->IsTovinWinStreak() ? WinStreakType::TovinWinStreak : WinStreakType::WinStreakRefreshed;
}

bool Facade::UseTovinWinStreak() { return GetWinStreakType() == WinStreakType::TovinWinStreak; }

bool Facade::UseNewWinStreakBanner() { return m_gameParametersBase->Data()->useWinStreakCounter; }

records::LocalizationKey Facade::LossAversionText() {
    auto skin = Skin();
    return {skin ? skin->LossAversionArgument() : ""};
}

// --- The streak.

int Facade::GetStreak(bool limitToEventBoosterAmount) {
    return m_winStreakManagerRefreshed->GetStreak(WinStreakEventRefreshed(), limitToEventBoosterAmount);
}

void Facade::SetStreak(int streak) {
    if (auto ev = WinStreakEventRefreshed()) m_winStreakManagerRefreshed->SetWinStreak(ev->Id(), streak).Forget();
}

bool Facade::HasLossAversion() {
    auto ev = WinStreakEventRefreshed();
    return ev && CurrentStep() >= std::ssize(ev->Boosters);
}

void Facade::LevelCompleted() {
    if (auto ev = WinStreakEventRefreshed()) m_winStreakManagerRefreshed->LevelCompleted(ev->Id()).Forget();
}

void Facade::LevelFailed() {
    if (auto ev = WinStreakEventRefreshed()) m_winStreakManagerRefreshed->LevelFailed(ev->Id()).Forget();
}

void Facade::Initialize() {
    Signals::Connect<contracts::BeforeStartLevelEvent>(this, &Facade::OnLevelStart);
    Signals::Connect<contracts::LevelFailed>(this, &Facade::OnLevelOver);
}

void Facade::OnLevelStart(contracts::BeforeStartLevelEvent& e) {
    SetLevelStarted(!e.IsRewardLevel && m_gameModeService->Rules().WinStreakLostOnFail);
}

// A level that is left in its first moves costs nothing, so LevelFailed is not called for it.
void Facade::OnLevelOver() { SetLevelStarted(false); }

void Facade::SetLevelStarted(bool started) {
    auto ev = WinStreakEventRefreshed();
    if (ev && m_winStreakManagerRefreshed->GetLevelStarted(ev) != started)
        m_winStreakManagerRefreshed->SetLevelStarted(ev->Id(), started).Forget();
}

// --- Its boosters.

std::vector<records::WinStreakSpawnData> Facade::GetBoosterSpawnData() {
    std::vector<records::WinStreakSpawnData> grants;
    if (!HasWinStreak()) return grants;
    for (auto& grant : WinStreakEventRefreshed()->GetHighestWinStreakBoosters(CurrentStep()))
        grants.push_back({.BoosterFlagIndex = GetFlagIndex(assets::EventFrameworkExtensions::GetBoosterType(grant)),
                          .BoosterCount = grant.amount});
    return grants;
}

int Facade::GetFlagIndex(BoosterType type) {
    using enum records::BlastFlag;
    bool isQuillo = BoosterType::Quillo <= type && type <= BoosterType::BigQuillo;
    bool isGusk = BoosterType::Gusk <= type && type <= BoosterType::BigGusk;
    return static_cast<int>(isQuillo ? FourWay : isGusk ? Circle : Horizontal);
}

// --- What the player has seen.

int Facade::LastShownStreak() { return m_winStreakManagerRefreshed->GetLastShownWinStreak(WinStreakEventRefreshed()); }

void Facade::SetLastShownStreak(int streak) {
    if (auto ev = WinStreakEventRefreshed())
        m_winStreakManagerRefreshed->SetLastShownWinStreak(ev->Id(), streak).Forget();
}

int Facade::LastShownTokensPlayButtonCount() {
    return m_winStreakManagerRefreshed->GetLastShownTokenPlayButton(WinStreakEventRefreshed());
}

void Facade::SetLastShownTokensPlayButtonCount(int count) {
    if (auto ev = WinStreakEventRefreshed())
        m_winStreakManagerRefreshed->SetLastShownTokenPlayButton(ev->Id(), count).Forget();
}

bool Facade::HasEventInfoBeenShown(const AnyEvent& ev) {
    return m_winStreakManagerRefreshed->GetIntroShown(ev.As<WinStreakEventBase>());
}

bool Facade::HasEventTutorialBeenShown(const AnyEvent&) { return m_winStreakManagerRefreshed->GetTutorialShown(); }

void Facade::SetEventTutorialShown(const AnyEvent&, bool shown) {
    m_winStreakManagerRefreshed->SetTutorialShown(shown).Forget();
}

// --- What a banner animates.

static bool ShowsLoss(records::EventBannerLocation location) {
    return location == Facade::Location::LevelFail || location == Facade::Location::LossAversion;
}

bool Facade::NeedToShowAnimation(Location bannerLocation, std::optional<int> streak) {
    int shown = streak.value_or(CurrentStep());
    return ShowsLoss(bannerLocation) || (shown != LastShownStreak() && shown <= TiersCount());
}

ProgressionBarAnimatorData Facade::GetMilestoneProgressionData(Location bannerLocation) {
    return ShowsLoss(bannerLocation) ? GetLossAversionProgressionData(bannerLocation)
                                     : GetPreLevelProgressionBarAnimatorData();
}

// After a failure the bar ends on the real streak, because not every failure costs a step.
ProgressionBarAnimatorData Facade::GetLossAversionProgressionData(Location bannerLocation) {
    auto ev = WinStreakEventRefreshed();
    bool isWarning = bannerLocation == Location::LossAversion;
    int afterLoss = !ev || ev->FullResetOnFail ? 0 : std::max(CurrentStep() - 1, 0);
    return {
        .TierPricesToAnimate = {1},
        .InitialProgress = static_cast<float>(isWarning ? CurrentStep() : std::min(LastShownStreak(), TiersCount())),
        .TiersCap = static_cast<float>(TiersCount()),
        .ProgressTo = static_cast<float>(isWarning ? afterLoss : CurrentStep())};
}

// The event that was shown last may have had more steps than this one.
ProgressionBarAnimatorData Facade::GetPreLevelProgressionBarAnimatorData() {
    int from = std::clamp(LastShownStreak(), 0, TiersCount()), to = CurrentStep();
    return {.TierPricesToAnimate = std::vector<float>(static_cast<std::size_t>(std::max(to - from, 0)), 1),
            .InitialProgress = static_cast<float>(from),
            .TiersCap = static_cast<float>(TiersCount()),
            .ProgressTo = static_cast<float>(to)};
}

// --- Popups.

void Facade::ShowInfoPopup(Action<bool> callback, const Parameters& analytics) {
    if (auto ev = WinStreakEventRefreshed())
        m_winStreakManagerRefreshed->SetIntroShown(ev->Id(), /*value=*/true).Forget();
    ShowInfogram(GetInfoPopup(), callback, analytics);
}

void Facade::ShowInfogram(const Ref<Entity>& popupTemplate, Action<bool> callback, const Parameters& analytics) {
    auto popup = WinStreakEventRefreshed() ? m_popupService->ShowFromBundle<contracts::IPopup>(popupTemplate, analytics)
                                           : nullptr;
    if (!callback) return;
    if (!popup) return callback(false);
    popup->OnCloseActions().push_back([callback] { callback(true); });
}

void Facade::JoinEvent(const AnyEvent& ev, int popupLimitCount, Action<bool> callback) {
    bool isOverLimit = popupLimitCount >= 0 && m_landingScreenManagement->MaxPopupLimitReached(popupLimitCount);
    if (HasEventInfoBeenShown(ev) || isOverLimit) return callback ? callback(false) : void();
    ShowInfoPopup(callback, data::AnalyticsUtils::GeneratePopupAnalytics("main_screen", "Event", "",
                                                                         /*autoTriggered=*/true, "start_winstreak"));
}

}  // namespace game::events
