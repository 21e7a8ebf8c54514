#include "events/kinds/expert/ExpertModePopupControllers.h"

#include "events/hub/EventManager.h"
#include "events/kinds/expert/ExpertModeDataProvider.h"
#include "events/kinds/expert/ExpertModeEvent.h"
#include "events/kinds/expert/ExpertModeLevelSource.h"
#include "events/kinds/expert/ExpertModeRunRecorder.h"
#include "events/ui/EventPopup.h"
#include "foundation/records/Players.h"
#include "shared/contracts/IEventServices.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/IPlayerProfile.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/skins/EventTemplates.h"

namespace game::events::expert {

using records::InventoryStrings;
using PurchaseResult = ExpertModeRetryPurchaseResult;

// --- the popup with the path

void ExpertModeEventPopupController::MarkInteraction() {
    m_gameModeWriter->MarkModeInteraction(records::LevelType::ExpertMode);
}

Ref<ExpertModeEvent> ExpertModeEventPopupController::CurrentEvent() {
    return m_expertModeEventManager->FindEvent(m_eventId);
}

Ref<ExpertModeEvent> ExpertModeEventPopupController::Open(View view, const Ref<Event>& ev, CancelToken viewToken) {
    m_view = std::move(view);
    m_viewToken = std::move(viewToken);
    auto challenge = ev.As<ExpertModeEvent>();
    if (!challenge) challenge = m_dataProvider->CurrentEvent();
    m_eventId = challenge ? challenge->Id() : "";
    if (!challenge) return nullptr;

    bool hasEnded = m_eventManager->HasEventEnded(challenge);
    m_showInfogram = !hasEnded && !m_dataProvider->IsInfogramShown();
    // Until the infogram was seen, which follows the intro, the intro plays each time.
    m_playIntro = !hasEnded && (m_showInfogram || !m_dataProvider->IsIntroShown());
    if (!hasEnded) m_dataProvider->SetIntroShown();
    m_skipChestDrop = m_levelSource->ConsumeChestDroppedInIntro() && m_playIntro;
    m_restartPending = !hasEnded && m_expertModeEventManager->IsRetryCooldownOver(*challenge);
    return challenge;
}

void ExpertModeEventPopupController::Start() {
    if (m_eventId.empty()) return;
    Refresh(m_playIntro);
    if (m_restartPending)
        RestartRunAsync(m_eventId).Forget();
    else
        m_levelSource->LoadLevelInfo();
}

void ExpertModeEventPopupController::Refresh(bool playIntro) {
    if (auto ev = CurrentEvent(); ev && m_view) m_view->SetModel(Build(*ev, playIntro));
}

Ref<ExpertModeEventPopupModel> ExpertModeEventPopupController::Build(const ExpertModeEvent& ev, bool playIntro) {
    auto& manager = *m_expertModeEventManager;
    bool hasEnded = manager.StatusMatches(ev.Id(), records::EventStatus::Ended);
    auto model = New<Model>();
    model->LevelsCompleted = manager.GetLevelsCompleted(ev);
    model->TotalLevels = manager.GetTotalLevels(ev);
    model->NextLevel = manager.GetRoundCurrent(ev);
    model->HasFailed = manager.HasFailed(ev);
    model->IsChallengeCompleted = manager.IsChallengeCompleted(ev);
    model->ChestClaimed = manager.IsChestClaimed(ev);
    model->EventEndedMidRun = hasEnded && !model->IsChallengeCompleted && !model->HasFailed;
    model->CanPlay = CanPlay(ev, *model, hasEnded);

    auto state = manager.GetEventState(ev);
    model->LastShownProgress = state->LastScoreShown;
    model->PlayIntro = playIntro;
    model->SkipChestDrop = playIntro && m_skipChestDrop;
    model->PlayProgress = std::max(0, state->LastScoreShown) < model->LevelsCompleted;
    model->PlayFailure = model->HasFailed && !state->FailureShown;
    model->RestartPending = m_restartPending;
    model->ShowInfogram = m_showInfogram;
    model->OpenedInMeta = m_gameModeService->ActiveMode() != records::LevelType::ExpertMode;
    model->Streak = m_playerProfile->GetExpertModeData().currentStreak;
    model->ChestRewards = ev.ChestRewards();
    model->WarningTimeMinutes = ev.WarningTimeMinutes();
    if (model->CanPlay)
        model->TimeUntilWarning =
            InSeconds(ev.end - m_timeProvider->GetTimeMs()) - InSeconds(model->WarningTimeMinutes * MINUTE);
    return model;
}

bool ExpertModeEventPopupController::CanPlay(const ExpertModeEvent& ev, const Model& model, bool hasEnded) {
    if (hasEnded || model.HasFailed || model.IsChallengeCompleted) return false;
    return model.LevelsCompleted > 0 || m_expertModeEventManager->HasAttemptLeftToday(ev);
}

void ExpertModeEventPopupController::MarkProgressShown(const Model& model) {
    m_dataProvider->SetProgressShown(model.LevelsCompleted, model.HasFailed);
}

void ExpertModeEventPopupController::MarkInfogramShown() {
    m_showInfogram = false;
    m_dataProvider->SetInfogramShown();
}

bool ExpertModeEventPopupController::Play() {
    auto ev = CurrentEvent();
    if (!ev) return false;
    m_gameModeWriter->SetRulesOverride(ExpertModeRunRecorder::RulesFor(*ev));
    m_levelSource->LoadCurrentLevel();
    return true;
}

Task<> ExpertModeEventPopupController::RestartRunAsync(std::string eventId) {
    if (auto ev = m_expertModeEventManager->FindEvent(eventId)) {
        // Its failure must not leave the popup without a path and a play button.
        co_await Logged(m_expertModeEventManager->RestartRun(*ev));
    }
    m_restartPending = false;
    // Offline too, the new run has begun on this device.
    if (auto ev = m_expertModeEventManager->FindEvent(eventId); ev && !m_expertModeEventManager->HasFailed(*ev)) {
        m_dataProvider->SetProgressShown(0, /*isFailureShown=*/false);
        m_levelSource->LoadLevelInfo();
    }
    if (!m_viewToken.IsCancelled()) Refresh(/*playIntro=*/true);
}

void ExpertModeEventPopupController::QueueCompletedPopup(const Ref<ExpertModeEvent>& ev) {
    auto content = m_dataProvider->ContentOf(ev);
    if (content && content->EndPopup)
        m_levelSource->QueueCompletedPopup(ev, content->EndPopup);
    else
        LogError("ExpertModeEventPopupController: EndPopup is not assigned.");
}

Task<bool> ExpertModeEventPopupController::ClaimChestAsync(std::string eventId, CancelToken ct) {
    if (auto ev = m_expertModeEventManager->FindEvent(eventId)) {
        QueueCompletedPopup(ev);
        co_await m_expertModeEventManager->MarkChestClaimed(*ev);
    }
    auto claims = m_eventManager->ClaimAndEndEvent(m_eventManager->GetEventById(eventId), {}, /*forceRefresh=*/true,
                                                   /*sendAnalytics=*/true);
    for (auto& claim : claims) {
        auto reveal = claim.WaitForEnvelopeRevealCompletion(ct);
        co_await Settled(reveal);
    }
    co_return !ct.IsCancelled();
}

void ExpertModeEventPopupController::EndExpiredEvent() {
    auto ev = CurrentEvent();
    if (ev && m_eventManager->HasEventEnded(ev) && !m_expertModeEventManager->IsChallengeCompleted(*ev))
        m_eventManager->ClaimAndEndEvent(ev, {}, /*forceRefresh=*/true, /*sendAnalytics=*/true);
}

// --- the popup after a lost run

void ExpertModeChallengeUnbeatenPopupController::Open(View view, const Ref<ExpertModeEvent>& ev) {
    m_view = std::move(view);
    m_eventId = ev ? ev->Id() : "";
    auto next = m_dataProvider->NextEvent();
    m_nextEventId = next ? next->Id() : "";
    m_nextEventStart = next ? next->start : 0;
}

void ExpertModeChallengeUnbeatenPopupController::Refresh() {
    if (auto ev = CurrentEvent(); ev && m_view) m_view->SetModel(Build(*ev));
}

Ref<ExpertModeEvent> ExpertModeChallengeUnbeatenPopupController::CurrentEvent() {
    return m_expertModeEventManager->FindEvent(m_eventId);
}

Ref<ExpertModeEvent> ExpertModeChallengeUnbeatenPopupController::NextEvent() {
    return m_expertModeEventManager->FindEvent(m_nextEventId);
}

bool ExpertModeChallengeUnbeatenPopupController::IsEventOver() {
    return m_expertModeEventManager->StatusMatches(m_eventId, records::EventStatus::Ended);
}

bool ExpertModeChallengeUnbeatenPopupController::IsSingleTryLost() {
    auto ev = CurrentEvent();
    return ev && m_expertModeEventManager->IsSingleTryLost(*ev);
}

Ref<ExpertModeChallengeUnbeatenPopupModel> ExpertModeChallengeUnbeatenPopupController::Build(
    const ExpertModeEvent& ev) {
    auto& manager = *m_expertModeEventManager;
    int64_t now = m_timeProvider->GetTimeMs();
    bool isOver = IsEventOver(), isRetryPending = !isOver && manager.CanRetrySameDay(ev);
    bool hasNext = !isRetryPending && !m_nextEventId.empty();

    auto model = New<Model>();
    model->RetryOpen = !isOver && !m_isPurchasing && manager.IsRetryCooldownOver(ev);
    model->NextEventStarted = hasNext && now >= m_nextEventStart;
    model->AllowsMultipleAttempts = manager.CanRetrySameDay(ev);
    model->CanPurchaseRetry = !isOver && manager.CanPurchaseRetry(ev);
    if (model->CanPurchaseRetry)
        model->RetryPrice = ExpertModeRetryRules::GetRetryPrice(ev, *manager.GetEventState(ev), now);
    model->ShowCountdown = hasNext || isRetryPending;
    model->CountdownEnd = isRetryPending ? std::min(manager.GetRetryAvailableTime(ev), ev.end)
                          : hasNext      ? m_nextEventStart
                                         : now;
    model->TimeLeft = InSeconds(std::max<int64_t>(0, model->CountdownEnd - now));
    return model;
}

bool ExpertModeChallengeUnbeatenPopupController::IsRetryPurchasable() {
    auto ev = CurrentEvent();
    return ev && !m_isPurchasing && !IsEventOver() && m_expertModeEventManager->CanPurchaseRetry(*ev);
}

ExpertModeChallengeUnbeatenPopupController::RetryOffer ExpertModeChallengeUnbeatenPopupController::GetRetryOffer() {
    if (!IsRetryPurchasable()) return {.failure = PurchaseResult::Unavailable};
    auto ev = CurrentEvent();
    RetryOffer offer{.price = ExpertModeRetryRules::GetRetryPrice(*ev, *m_expertModeEventManager->GetEventState(*ev),
                                                                  m_timeProvider->GetTimeMs())};
    if (m_inventory->GetCoins() < offer.price) offer.failure = PurchaseResult::NotEnoughCoins;
    return offer;
}

// The new run begins on this device at once, even offline, and the coins go in the same moment. So neither a lost
// answer nor the end of the game can give one without the other.
Task<PurchaseResult> ExpertModeChallengeUnbeatenPopupController::PurchaseRetryAsync(int price) {
    if (!IsRetryPurchasable()) co_return PurchaseResult::Unavailable;
    if (m_inventory->GetCoins() < price) co_return PurchaseResult::NotEnoughCoins;
    m_isPurchasing = true;
    auto restart = m_expertModeEventManager->RestartRun(*CurrentEvent());
    restart.Forget();
    auto ev = CurrentEvent();
    bool hasRestarted = ev && !m_expertModeEventManager->HasFailed(*ev);
    if (hasRestarted) {
        m_inventory->SendCurrencyUseAnalytics(price, 1, InventoryStrings::CurrencyHardCoin, "purchase_continue",
                                              "daily_challenge_event", "purchase_continue", m_eventId);
        m_inventory->ApplyInventoryOperation(records::ItemType::Currency, -price, InventoryStrings::CurrencyHardCoin,
                                             {});
        m_dataProvider->SetProgressShown(0, /*isFailureShown=*/false);
    }
    co_await Settled(restart);
    m_isPurchasing = false;
    co_return hasRestarted ? PurchaseResult::Restarted : PurchaseResult::Failed;
}

Task<> ExpertModeChallengeUnbeatenPopupController::MarkLostRunDismissedAsync() {
    if (auto ev = CurrentEvent()) co_await m_expertModeEventManager->MarkLostRunDismissed(*ev);
}

static void InstallExpertModePopups(Container& c) {
    c.Transient<ExpertModeEventPopupController>();
    c.Transient<ExpertModeChallengeUnbeatenPopupController>();
}

INSTALLER("App", InstallExpertModePopups, 1042);

}  // namespace game::events::expert
