/*
 * Builds the home screen's pass banner and keeps it in step with the event in one of two modes,
 * pass or challenge. Setup chooses the mode from the score the player was last shown, draws that
 * look, and leaves the parts common to both to OnEventUpdate. New scores come in through
 * UpdateProgress, which stores them as shown and then runs the bar or shows the rank.
 * m_selectedEvent is the pass or its challenge, and is fetched again by id around taps and popups.
 * Setup has to come first, because the other steps read the ids it stores.
 */
#include "events/kinds/seasonpass/SeasonPassBanner.h"

#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "engine/text/RichText.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/ui/Image.h"
#include "events/framework/LeaderboardEvent.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "events/kinds/seasonpass/SeasonPassDataProvider.h"
#include "events/tokens/DoublerViews.h"
#include "events/ui/MilestoneProgressionBar.h"
#include "events/ui/TierEventServices.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/landing/LandingScreenManager.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/skins/EventSkin.h"
#include "shared/skins/EventTemplates.h"

namespace game::events::seasonpass {

using runtime::Show;

Ref<ISeasonPassBanner> CreateBanner(const Ref<SeasonPassEvent>& ev, const Ref<Entity>& parent) {
    auto services = Scenes::Services();
    auto hub = services->Resolve<EventManager>();
    auto provider = services->Resolve<SeasonPassDataProvider>();
    auto config = hub->GetConfiguration(ev);
    auto skin = config ? config->Skin() : nullptr;
    auto paths = skin ? skin->TemplatePaths : nullptr;
    Ref<Entity> original = config ? config->SeasonPassBanner : nullptr;
    // The locked state wins over the bank, and the configuration's own banner is used only if
    // neither applies. Both branches overwrite it even with null, so a skin that lacks the special
    // template gives no banner instead of the plain one.
    if (provider->IsLockedBannerState())
        original = paths ? paths->SeasonPassBannerLocked : nullptr;
    else if (provider->BankEnabled())
        original = paths ? paths->SeasonPassBannerNew : nullptr;
    auto banner = original ? Instantiate(original, parent)->Find<ISeasonPassBanner>() : nullptr;
    if (!banner) LogError("Season Pass Banner Factory failed to create banner for event " + ev->Id());
    return banner;
}

// --- Life

void SeasonPassBanner::Describe(Fields& f) {
    PassProgressBanner::Describe(f);
    STORED(m_progressContainer, m_completedContainer, m_claimRewardButton, m_progressText, m_tierIndicator);
    STORED(m_progressFill, m_challengeContainer, m_challengeUnlockParticles, m_bankRewardContainer);
    STORED(m_challengeUnlockAnimation, m_progressionBar, m_doublers, m_notificationIcon, m_offlineIcon);
    STORED(m_notificationCounterText, m_doublerInfoPopup);
    f.Operation("OnBadgeClick", this, &SeasonPassBanner::OnBadgeClick);
    f.Operation("OnDoublerClick", this, &SeasonPassBanner::OnDoublerClick);
}

// OnEventUpdate and SetNotificationIcons read whether the claim button is active, so it has to
// start hidden whatever the template holds.
void SeasonPassBanner::OnAwake() {
    Show(m_completedContainer, false);
    Show(m_claimRewardButton, false);
}

void SeasonPassBanner::OnEnabled() {
    // The id is empty until Setup has run, and before that there is no event to draw.
    if (!m_eventId.empty()) OnEventUpdate();
}

Ref<Event> SeasonPassBanner::MainEvent() { return m_eventManager->GetEventById(m_eventId); }

Ref<LeaderboardEvent> SeasonPassBanner::ChallengeEvent() {
    auto pass = MainEvent();
    return pass ? m_eventManager->GetEventById(pass->ChallengeModeId()).As<LeaderboardEvent>() : nullptr;
}

void SeasonPassBanner::Setup(const Ref<SeasonPassEvent>& ev) {
    m_eventId = ev->Id();
    // The pass is selected first because GetLastShownValues below reads the selected event. In a
    // fresh banner the score compared is therefore the pass's and not the challenge's.
    m_selectedEvent = ev;
    auto challenge = ChallengeEvent();
    // The shown score decides, not the real one, so the last stretch of the bar can still be
    // played. With a maximum of 500, a shown score of 480 keeps the pass look even if the player
    // already has 500. The flag is not set back afterwards.
    if (challenge && !challenge->ChallengeLocked() && GetLastShownValues().score >= ev->GetMaxScore())
        m_challengeModeActive = true;
    if (m_challengeModeActive && challenge) m_selectedEvent = challenge;
    m_challengeModeActive ? SetupChallengeMode() : SetupSeasonPass();
    OnEventUpdate();
}

void SeasonPassBanner::Refresh() {
    if (!Owner()->IsActive()) return;
    if (auto ev = MainEvent().As<SeasonPassEvent>()) return Setup(ev);
    // Without the pass there is nothing left to draw, so running animations are stopped before the
    // banner switches itself off.
    StopAllRoutines();
    Owner()->SetActive(false);
}

void SeasonPassBanner::RefreshSelectedEvent() {
    // This can leave m_selectedEvent null when the manager no longer has the event, so callers
    // test it afterwards.
    if (m_selectedEvent) m_selectedEvent = m_eventManager->GetEventById(m_selectedEvent->Id());
}

void SeasonPassBanner::OnEventUpdate() {
    if (!Owner()->IsActive()) return;
    auto pass = MainEvent().As<SeasonPassEvent>();
    // The bar was left full when the button appeared. SetupSeasonPass draws it anew for the tier
    // that is now being filled.
    if (m_claimRewardButton->IsActiveSelf() && pass && pass->NotificationCount() == 0) {  // The gifts were taken.
        ShowClaimButton(false);
        if (!m_challengeModeActive) SetupSeasonPass();
    }
    if (pass) ShowGoldenLook(pass->PassPurchased());
    if (m_challengeModeActive) SetChallengeScore();
    SetNotificationIcons();
    SetAsyncTimer(m_selectedEvent);
    ShowDoublerIfPossible();
    SetupProgressionBar();
}

void SeasonPassBanner::ShowDoublerIfPossible() {
    bool claimButtonActive = m_claimRewardButton->IsActive();
    for (auto& doubler : m_doublers) {
        if (!doubler->Owner()->IsActive()) continue;
        doubler->SetModel(m_selectedEvent);
        doubler->ShowDoublerTimerIfPossible(claimButtonActive, {});
    }
}

void SeasonPassBanner::OnDoublerClick() {
    if (m_doublerInfoPopup) ui::PopupHost::Show(m_doublerInfoPopup->Find<ui::Popup>());
}

void SeasonPassBanner::SetNotificationIcons() {
    auto ev = MainEvent();
    auto kind = ev ? ev->Notification() : NotificationType::None;
    bool isOffline = m_selectedEvent && m_eventManager->IsOffline(m_selectedEvent);
    // The challenge, the offline icon and the claim button each suppress both news icons. Of those
    // two, at most one shows, since the event has a single notification kind.
    bool showsNews = !m_challengeModeActive && !isOffline && !m_claimRewardButton->IsActiveSelf();
    m_offlineIcon->SetActive(isOffline);
    m_notificationIcon->SetActive(showsNews && kind == NotificationType::Exclamation);
    m_notificationCounterText->Owner()->Parent()->SetActive(showsNews && kind == NotificationType::Number);
    if (ev) m_notificationCounterText->SetText(std::to_string(ev->NotificationCount()));
}

// --- The score

EventInMemoryCache::ScoreAndPosition SeasonPassBanner::GetLastShownValues() {
    if (!m_selectedEvent) return {0, 0};
    auto& id = m_selectedEvent->id;
    auto shown = m_eventInMemoryCache->GetLastShownValues(id);
    // A negative score or position means that nothing was stored for this event yet. The real
    // values are then stored as shown, so a first look has no difference to animate.
    if (shown.score >= 0 && shown.position >= 0) return shown;
    m_eventInMemoryCache->SetLastShownValues(id, m_selectedEvent->Score(), m_selectedEvent->Position());
    return {m_selectedEvent->Score(), m_selectedEvent->Position()};
}

void SeasonPassBanner::UpdateProgress(int selectedEventScore, int selectedEventPosition) {
    if (!m_selectedEvent) return;
    // The values are stored before the check for an inactive banner, so a hidden one also
    // remembers them and shows them at its next setup.
    m_eventInMemoryCache->SetLastShownValues(m_selectedEvent->Id(), selectedEventScore, selectedEventPosition);
    if (m_challengeModeActive) return SetChallengeScore();
    if (!Owner()->IsActive()) return;
    // Two fills at once would both write the bar. The new one starts from wherever the stopped one
    // left it.
    m_fill.Stop();
    m_fill = StartRoutine(AnimateProgressBar(GetProgress(selectedEventScore)));
}

std::optional<SeasonPassBanner::Bar> SeasonPassBanner::GetProgress(int lastShownScore) {
    auto progress = TierProgressCalculator::Calculate(MainEvent().As<SeasonPassEvent>(), lastShownScore);
    if (!progress.NextReward) return {};
    // Both numbers are counted from the start of the tier. With a score of 130, 100 of it given to
    // earlier tiers and a next price of 150, the bar reads 30/50 and is filled to 0.6.
    return Bar{lastShownScore - progress.GivenScore, progress.NextReward->price - progress.GivenScore,
               progress.CurrentTier()};
}

void SeasonPassBanner::SetupSeasonPass() {
    m_challengeContainer->SetActive(false);
    Show(m_bankRewardContainer, false);
    Show(m_tierIndicator, true);
    if (m_fill) return;  // The bar is on its way to the same value.
    // With no tier left, the completed look is shown only if there is no challenge. If there is
    // one, the bar stays as it is, because Setup switches over once the challenge is unlocked.
    if (auto bar = GetProgress(GetLastShownValues().score))
        SetProgressBar(bar->Fill(), bar->current, bar->max, bar->tier);
    else if (!ChallengeEvent())
        ShowCompleted();
}

void SeasonPassBanner::ShowCompleted() {
    Show(m_completedContainer, true);
    m_progressFill->SetFillAmount(1);
    m_progressContainer->SetActive(false);
}

void SeasonPassBanner::SetProgressBar(float fill, int current, int max, int tier) {
    m_shownTier = tier;
    m_progressFill->SetFillAmount(fill);
    // The count is clamped for display, so 55 of 50 reads 50/50.
    m_progressText->SetText(std::to_string(std::clamp(current, 0, max)) + "/" + std::to_string(max));
    // Tiers count from zero here, so tier 2 shows as 3. A negative tier leaves the old text.
    if (tier >= 0) m_tierIndicator->SetText(std::to_string(tier + 1));
}

// A bar that has passed a tier fills up, and then calls for the gift.
Routine SeasonPassBanner::AnimateProgressBar(std::optional<Bar> target) {
    float from = m_progressFill->FillAmount();
    // A tier counts as passed if none is left, the tier differs from the drawn one, or the target
    // fill is lower or full. Going from 0.8 in tier 2 to 0.2 in tier 3 therefore runs up to 1, not
    // back down.
    bool passesTier = !target || target->tier != m_shownTier || target->Fill() < from || target->Fill() >= 1;
    if (!passesTier && target->Fill() == from) co_return;
    float to = passesTier ? 1 : target->Fill();
    for (float fill = from; fill < to;) {  // A whole bar takes a second.
        co_await Frames(1);
        fill = std::min(to, fill + Time::Delta());
        // While a tier is being passed, only the fill moves, because the target's numbers already
        // belong to the next tier. Otherwise the count climbs with the bar: on the way to 30/50, a
        // fill of 0.4 reads 20/50.
        if (passesTier)
            m_progressFill->SetFillAmount(fill);
        else
            SetProgressBar(
                fill, std::min(target->current, static_cast<int>(std::lround(fill * static_cast<float>(target->max)))),
                target->max, target->tier);
    }
    // The bar stays full and m_shownTier keeps the old tier until the claim button goes. Returning
    // here also keeps the last line from reading an empty target.
    if (passesTier) {
        if (auto pass = MainEvent()) m_tierIndicator->SetText(std::to_string(pass->GetCurrentTier()));
        co_return ShowClaimButton(true);
    }
    SetProgressBar(to, target->current, target->max, target->tier);
}

void SeasonPassBanner::ShowClaimButton(bool show) {
    m_progressContainer->SetActive(!show && !m_challengeModeActive);
    // The signal is sent only when the button changes from hidden to shown, so this test has to
    // come before SetActive.
    if (show && !m_claimRewardButton->IsActiveSelf()) Signals::Send<landing::LandingScreenManager::SkipAutoPopup>();
    m_claimRewardButton->SetActive(show);
    if (show) Show(m_completedContainer, false);
    // The icons depend on the button's state, so they are set last.
    SetNotificationIcons();
}

// --- The challenge and the bank

void SeasonPassBanner::SetupChallengeMode() {
    m_progressContainer->SetActive(false);
    m_challengeContainer->SetActive(true);
    Show(m_bankRewardContainer, m_dataProvider->BankEnabled());
    Show(m_tierIndicator, false);
    SetChallengeScore();
}

void SeasonPassBanner::SetChallengeScore() {
    auto shown = GetLastShownValues();
    ShowRank(shown.score, shown.position);
}

void SeasonPassBanner::SetupProgressionBar() {
    // Updates can arrive while the bar is moving, and a new model would then replace the one being
    // played.
    if (!m_progressionBar || m_progressionBar->IsAnimating || !m_challengeModeActive || !m_dataProvider->BankEnabled())
        return;
    m_progressionBar->SetModel(m_dataProvider->NeedToShowAnimation() ? m_dataProvider->GetAnimatedProgressModel()
                                                                     : m_dataProvider->GetLastShownProgressModel());
}

// The particles start after 0.15 seconds and the callback runs 0.9 seconds later, 1.05 seconds in
// all. The clip is optional, and the timing is the same without it.
Routine SeasonPassBanner::PlayChallengeUnlockAnimation(Action<> callback) {
    constexpr float SECONDS_TO_BURST = 0.15f, BURST_SECONDS = 0.9f;
    if (m_challengeUnlockAnimation) m_challengeUnlockAnimation->Play();
    co_await Seconds(SECONDS_TO_BURST);
    Show(m_challengeUnlockParticles, true);
    co_await Seconds(BURST_SECONDS);
    callback();
}

// --- The popups

void SeasonPassBanner::ShowEventPopup(Action<bool> callback, Analytics analytics) {
    m_eventPopupService->ShowEventPopup(
        m_selectedEvent,
        [self = Ref(this), callback](bool popupShown) {
            // The banner may be gone or hidden by the time the popup closes. The caller still gets
            // its answer.
            if (self && self->Owner()->IsActive()) {
                self->ShowClaimButton(false);
                self->Refresh();
            }
            callback(popupShown);
        },
        analytics);
}

void SeasonPassBanner::ShowStartEvent(Action<bool> callback, Analytics analytics) {
    if (!m_selectedEvent || ui::PopupHost::AnyPopupVisible()) return callback(false);
    auto onClosed = [self = Ref(this), callback](bool popupShown) {
        // The event may have changed or ended behind the popup. If it is gone, the view count and
        // the redraw are skipped, but the callback still runs.
        if (self) self->RefreshSelectedEvent();
        if (self && self->m_selectedEvent) {
            self->m_eventManager->IncreaseViewCount(self->m_selectedEvent);
            if (self->m_challengeModeActive) self->m_clientOperationManager->Flush();
            self->Refresh();
        }
        callback(popupShown);
    };
    if (!m_challengeModeActive) return m_eventPopupService->ShowEventPopup(m_selectedEvent, onClosed, analytics);
    StartRoutine(PlayChallengeUnlockAnimation([this, onClosed, analytics] {
        // If no join popup opens, onClosed is called here, since otherwise the caller would never
        // hear back.
        if (!m_eventPopupService->ShowJoinPopup(m_selectedEvent, onClosed, analytics)) onClosed(false);
    }));
}

void SeasonPassBanner::OnBadgeClick() {
    Signals::Send<Pressed>();
    RefreshSelectedEvent();
    auto shown = m_selectedEvent;
    auto challenge = shown.As<LeaderboardEvent>();
    // A running challenge that is offline or has no players yet has no ranking to show. The tap
    // then opens the pass instead and flushes the queue, unless a flush is under way. An ended
    // challenge is opened as it is.
    if (challenge && !m_eventManager->HasEventEnded(challenge) &&
        (m_eventManager->IsOffline(challenge) || !challenge->leaderboard || challenge->leaderboard->players.empty())) {
        if (!m_clientOperationManager->IsFlushing()) m_clientOperationManager->Flush();
        shown = MainEvent();
    }
    // With no event to open, Refresh either sets the banner up again or switches it off.
    if (!shown) return Refresh();
    ShowClaimButton(false);
    m_eventPopupService->ShowEventPopup(
        shown,
        [self = Ref(this)](bool) {
            if (self) self->Refresh();
        },
        analytics::AnalyticsUtils::GeneratePopupAnalytics("main_screen", "Event", "m2"));
}

// --- The locked banner

void SeasonPassBannerLocked::Setup(const Ref<SeasonPassEvent>& ev) {
    m_selectedEvent = ev;
    // The flag is stored at once, so the banner counts as new only for its first setup, until
    // ResetData clears the flag.
    bool isNew = !m_dataProvider->Container.BannerLockedIntroduced();
    if (isNew) m_dataProvider->Container.SetBannerLockedIntroduced(true);
    ShowLocked(ev, isNew);
}

COMPONENT(SeasonPassBanner);
COMPONENT(SeasonPassBannerLocked);

}  // namespace game::events::seasonpass
