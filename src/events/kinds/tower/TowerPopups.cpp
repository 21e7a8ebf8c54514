#include "events/kinds/tower/TowerPopups.h"

#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "events/hub/EventManager.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/bases/ShopPopupBase.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/IPopupService.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/ui/popups/ConfirmationPopup.h"
#include "shared/ui/timers/TimerAsync.h"

namespace game::events::tower {

using RunEndType = TowerOfFortuneHelper::RunEndType;

// --- before a run

void TowerOfFortuneIntroPopup::Describe(Fields& f) {
    EventPopup::Describe(f);
    STORED(m_startRunButton, m_startRunButtonText, m_ticketCountText);
}

void TowerOfFortuneIntroPopup::OnStart() {
    EventPopup::OnStart();
    m_startRunButton->OnClick().Add(this, &TowerOfFortuneIntroPopup::StartRunButtonPressed);
}

void TowerOfFortuneIntroPopup::Setup(const Ref<Event>& ev, Action<> onCloseCallback) {
    EventPopup::Setup(ev, std::move(onCloseCallback));
    UpdateTimer(/*animateClock=*/true);
    auto tower = ev.As<TowerOfFortuneEvent>();
    tower->NotifyPopupShown();
    m_startRunButtonText->SetArgument("cost", tower->ticketCost);
    if (m_timerAsync) m_timerAsync->Owner()->SetActive(tower->showTimer);
    m_ticketCountText->SetText(std::to_string(std::max(m_manager->GetTicketCount(), 0)));
}

void TowerOfFortuneIntroPopup::StartRunButtonPressed() {
    if (m_isStarting || !m_eventReference) return;
    if (m_eventManager->HasEventEnded(m_eventReference)) return Close();
    if (!m_manager->HasEnoughTicketsForNewRun(m_eventReference->Id())) return m_helper->ShowNoTicketsPopup();
    if (!m_helper->IsOnline()) {
        m_helper->ShowNoConnectionPopup()->OnCloseActions().push_back({this, &TowerOfFortuneIntroPopup::Close});
        return;
    }
    StartRunAsync().Forget();
}

Task<> TowerOfFortuneIntroPopup::StartRunAsync() {
    m_isStarting = true;
    auto id = m_eventReference->Id();
    bool hasStarted = co_await m_helper->WaitForAnswer(m_manager->StartRunAsync(id, DestroyToken()));
    m_isStarting = false;
    auto evt = m_manager->FindEvent(id);
    if (!evt || (!evt->runActive && m_eventManager->HasEventEnded(evt))) co_return Close();
    if (hasStarted) {
        m_analytics->SendEventActionAnalytics(id, "start_run");
        m_analyticsManager->SendItemUseAnalytics({.ItemType = records::ItemType::EventItem,
                                                  .ItemID = TowerOfFortuneEvent::TICKET,
                                                  .Amount = evt->ticketCost,
                                                  .SourceId = id});
    }
    // Also without an answer, the run may have begun. Then the tickets are spent, and the tower opens.
    if (!evt->runActive || IsClosed()) co_return;
    OnCloseActions().push_back([service = Ref<contracts::IEventPopupService>(m_eventPopupService),
                                manager = Ref<TowerOfFortuneEventManager>(m_manager), id] {
        if (auto running = manager->FindEvent(id)) service->ShowEventPopup(running, {}, {});
    });
    Close();
}

COMPONENT(TowerOfFortuneIntroPopup);

// --- after the pig

void TowerOfFortuneFailPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_continueButton, m_leaveButton, m_bodyText, m_bodyTextKeyWithContinue, m_bodyTextKeyNoContinue);
    STORED(m_continueButtonText, m_prizePool);
}

void TowerOfFortuneFailPopup::OnStart() {
    Popup::OnStart();
    m_continueButton->OnClick().Add(this, &TowerOfFortuneFailPopup::ContinueButtonPressed);
    m_leaveButton->OnClick().Add(this, &TowerOfFortuneFailPopup::LeaveButtonPressed);
}

void TowerOfFortuneFailPopup::Setup(const std::string& eventId, Choices choices) {
    m_eventId = eventId;
    m_choices = std::move(choices);
    m_prizePool->Setup(eventId);
    int cost = m_manager->GetContinueCost(eventId);
    m_continueButton->Owner()->SetActive(cost >= 0);
    m_continueButtonText->SetArgument("cost", cost);
    m_bodyText->SetKey((cost < 0 ? m_bodyTextKeyNoContinue : m_bodyTextKeyWithContinue).Value);
}

bool TowerOfFortuneFailPopup::LeavesWithoutConnection(const std::string& wish) {
    if (m_helper->IsOnline()) return false;
    LogWarning("User tried to " + wish + ", but connection was missing");
    m_choices.onConnectionMissing();
    Close();
    return true;
}

void TowerOfFortuneFailPopup::ContinueButtonPressed() {
    if (m_isWaiting) return;
    if (m_inventory->GetCoins() < m_manager->GetContinueCost(m_eventId)) {
        bases::ShopPopupBase::Open("tower_of_fortune_continue", {});
        return;
    }
    if (!LeavesWithoutConnection("use continue")) ContinueAsync().Forget();
}

Task<> TowerOfFortuneFailPopup::ContinueAsync() {
    m_isWaiting = true;
    int cost = m_manager->GetContinueCost(m_eventId);
    bool isPaid = co_await m_helper->WaitForAnswer(m_manager->ContinueRunAsync(m_eventId, cost, DestroyToken()));
    m_isWaiting = false;
    auto evt = m_manager->FindEvent(m_eventId);
    if (!isPaid && evt && evt->expectingPigResolution) co_return;
    if (isPaid) {
        m_inventory->SendCurrencyUseAnalytics(cost, /*purchasedAmount=*/1, records::InventoryStrings::CurrencyHardCoin,
                                              "tower_continue", "", "", m_eventId);
        m_choices.onContinue(cost);
    } else {
        m_choices.onRefused();
    }
    Close();
}

void TowerOfFortuneFailPopup::LeaveButtonPressed() {
    if (m_isWaiting) return;
    constexpr const char* QUESTION = "EVENTS/TOWER_OF_FORTUNE/QuitConfirmation";
    auto text = [](const char* end) { return std::string(QUESTION) + end; };
    ui::ConfirmationPopup::Show(
        text("Title"), text("Description"),
        [self = Ref(this)] {
            if (self && !self->m_isWaiting && !self->LeavesWithoutConnection("end run")) self->LeaveAsync().Forget();
        },
        {}, text("Quit"), text("Cancel"))
        ->FlipButtonColors();
}

Task<> TowerOfFortuneFailPopup::LeaveAsync() {
    m_isWaiting = true;
    co_await m_helper->EndRunAsync(m_eventId, RunEndType::GiveUp, DestroyToken());
    m_choices.onLeave();
    Close();
}

COMPONENT(TowerOfFortuneFailPopup);

// --- leaving with the prizes

void TowerOfFortuneQuitPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_stayButton, m_leaveButton, m_prizePool);
}

void TowerOfFortuneQuitPopup::OnStart() {
    Popup::OnStart();
    m_stayButton->OnClick().Add(this, &TowerOfFortuneQuitPopup::StayButtonPressed);
    m_leaveButton->OnClick().Add(this, &TowerOfFortuneQuitPopup::LeaveButtonPressed);
}

void TowerOfFortuneQuitPopup::Setup(const std::string& eventId, Action<> onLeave) {
    m_eventId = eventId;
    m_onLeave = std::move(onLeave);
    m_prizePool->Setup(eventId);
}

void TowerOfFortuneQuitPopup::LeaveButtonPressed() {
    if (!std::exchange(m_isLeaving, true)) LeaveAsync().Forget();
}

Task<> TowerOfFortuneQuitPopup::LeaveAsync() {
    auto helper = Ref<TowerOfFortuneHelper>(m_helper);
    auto audio = Ref<TowerOfFortuneAudioHandler>(m_audio);
    bool hasEnded = co_await helper->EndRunAsync(m_eventId, RunEndType::CashOut, DestroyToken());
    auto onLeave = m_onLeave;
    Close();
    auto rewards = hasEnded ? helper->ShowRewardsPopup() : nullptr;
    if (hasEnded) audio->OnStinger();
    // The tower stays open behind them, since the home screen goes on when it closes.
    if (rewards)
        rewards->OnCloseActions().push_back(onLeave);
    else
        onLeave();
}

COMPONENT(TowerOfFortuneQuitPopup);

// --- the top

void TowerOfFortuneCompletedPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_feast);
}

void TowerOfFortuneCompletedPopup::Setup(const std::string& eventId) {
    m_eventId = eventId;
    m_audio->OnStinger();
    Close();
}

void TowerOfFortuneCompletedPopup::Close() {
    if (!std::exchange(m_isClosing, true)) LeaveAsync().Forget();
}

Task<> TowerOfFortuneCompletedPopup::LeaveAsync() {
    constexpr float FEAST_SECONDS = 2;
    auto feast = Delay(FEAST_SECONDS, DestroyToken());
    bool hasEnded = co_await m_helper->EndRunAsync(m_eventId, RunEndType::Complete, DestroyToken());
    co_await feast;
    m_feast->SetActive(false);  // The prizes come in front.
    if (auto rewards = hasEnded ? m_helper->ShowRewardsPopup() : nullptr) co_await rewards->OnClosed();
    Popup::Close();
}

COMPONENT(TowerOfFortuneCompletedPopup);

}  // namespace game::events::tower
