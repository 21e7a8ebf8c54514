// The popups that end a run of the expert mode: one celebrates a completed challenge, and one waits with the player for
// the next attempt.
#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "events/kinds/expert/ExpertModeDataProvider.h"
#include "events/kinds/expert/ExpertModeEffects.h"
#include "events/kinds/expert/ExpertModeEvent.h"
#include "events/kinds/expert/ExpertModeLevelSource.h"
#include "events/kinds/expert/ExpertModePopupControllers.h"
#include "events/kinds/expert/ExpertModeStartPopup.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/bases/ShopPopupBase.h"
#include "shared/contracts/ICheckout.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/IEventServices.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/ILevelPopups.h"
#include "shared/contracts/IPopupService.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/services/PrePurchaseModels.h"
#include "shared/skins/EventTemplates.h"
#include "shared/sound/sessions/ExpertModeRadioSession.h"
#include "shared/ui/timers/TimerAsync.h"

namespace game::events::expert {
namespace {

using UnbeatenModel = ExpertModeChallengeUnbeatenPopupModel;
using Radio = sound::ExpertModeRadioSession;
using PurchaseResult = ExpertModeRetryPurchaseResult;

// Both popups hide their closing buttons for this long.
constexpr float BUTTON_REVEAL_DELAY = 2;  // In real seconds.

// --- a completed challenge

class ExpertModeChallengeCompletedPopup : public EventPopup {
public:
    void Describe(Fields& f) override {
        EventPopup::Describe(f);
        STORED(m_awesomeButton, m_nextChallengeContainer, m_stayTunedText);
    }

    void Init(const Ref<ui::PopupHost>& host, const Content& content) override {
        m_gameModeWriter->MarkModeInteraction(records::LevelType::ExpertMode);
        EventPopup::Init(host, content);
    }

    // Picks one of two endings. If a next event is known, its container is shown and a countdown
    // runs to its start. Without one, only the stay-tuned text is shown, the id stays empty and no
    // countdown exists, so OpenNext is not reached.
    void Setup(const Ref<Event>& ev, Action<> onCloseCallback) override {
        EventPopup::Setup(ev, std::move(onCloseCallback));
        auto next = m_dataProvider->NextEvent();
        m_nextEventId = next ? next->Id() : "";
        m_nextChallengeContainer->SetActive(static_cast<bool>(next));
        m_stayTunedText->SetActive(!next);
        if (next) {
            // Both times are in milliseconds and the timer takes seconds, so a start 90,000 ms
            // ahead gives 90. If the start has already passed, the difference is negative and is
            // raised to 0 below.
            double timeLeft = static_cast<double>(next->start - m_timeProvider->GetTimeMs()) / 1000;
            m_countdown = m_timerAsync->UpdateTimerSubscription(std::max(0.0, timeLeft), /*showFinished=*/true,
                                                                {this, &ExpertModeChallengeCompletedPopup::OpenNext});
        }
        m_awesomeButton->OnClick().Add(this, &ExpertModeChallengeCompletedPopup::Close);
        RevealButtonAsync().Forget();
        audio::RadioChannel<Radio::OnExpertModeComplete>::Send();
    }

    // The countdown's callback is bound to this popup, so the countdown is stopped before the base
    // cleans up. It is null when no next event was known.
    void OnDestroyed() override {
        if (m_countdown) m_countdown->Dispose();
        EventPopup::OnDestroyed();
    }

private:
    Task<> RevealButtonAsync() {
        m_awesomeButton->Owner()->SetActive(false);
        co_await DelayReal(BUTTON_REVEAL_DELAY, DestroyToken());
        m_awesomeButton->Owner()->SetActive(true);
    }

    // Runs when the countdown to the next event ends. The player may have begun to close the popup
    // by then, and in that case nothing more is queued.
    void OpenNext() {
        if (IsClosed() || IsDissappearing()) return;
        // The close callback is moved out of this popup and into the queued action, so whoever
        // waited for this popup is told when the next one closes. If the manager does not find the
        // event, the callback stays here and the popup simply closes.
        if (m_expertModeEventManager->FindEvent(m_nextEventId))
            OnCloseActions().push_back(OpenAfterwards(m_eventPopupService, Ref<EventManager>(m_eventManager),
                                                      m_nextEventId, std::exchange(m_onCloseCallback, {})));
        Close();
    }

    Ref<Button> m_awesomeButton;
    Ref<Entity> m_nextChallengeContainer, m_stayTunedText;
    std::string m_nextEventId;
    Ref<IDisposable> m_countdown;
    Inject<ExpertModeDataProvider> m_dataProvider;
    Inject<ExpertModeEventManager> m_expertModeEventManager;
    Inject<contracts::IEventPopupService> m_eventPopupService;
    Inject<contracts::IGameModeWriter> m_gameModeWriter;
    Inject<contracts::ITrustedTimeProvider> m_timeProvider;
};

// --- a lost run

class ExpertModeChallengeUnbeatenPopup : public EventPopupModelControlBase<UnbeatenModel> {
public:
    void Describe(Fields& f) override;
    void Init(const Ref<ui::PopupHost>& host, const Content& content) override;
    void OnAwake() override;
    void Setup(const Ref<Event>& ev, Action<> onCloseCallback) override;
    void UpdateTimer(bool animateClock) override;
    void Close() override;
    void OnDestroyed() override;

protected:
    void OnModelUpdate(const Ref<UnbeatenModel>& model, const Ref<UnbeatenModel>& previous) override;

private:
    // Covers the time after a paid retry too, when the popup is still on screen but only plays its
    // chest animation. Refreshes, model updates and the enter button ask this first, so that they
    // do not disturb a popup on its way out.
    bool IsLeaving() const { return IsClosed() || IsDissappearing() || m_isEnteringRetry; }

    // Only queues the event's popup; the caller has to see to the closing. It empties the close
    // callback, so a second call would queue another popup with nothing to report to.
    void OpenNext(const Ref<ExpertModeEvent>& ev) {
        OnCloseActions().push_back(OpenAfterwards(m_eventPopupService, Ref<EventManager>(m_eventManager), ev->Id(),
                                                  std::exchange(m_onCloseCallback, {})));
    }

    void OpenStartPopup(const Ref<ExpertModeEvent>& ev);
    void ShowButtons();
    void ShowCountdown(const UnbeatenModel& model);
    Task<> RevealButtonsAsync();
    void EnterNow();
    Task<> PurchaseAsync(int price);
    void OutOfCoins();
    void DropChestAndClose();
    Task<> DismissLostRunAsync();

    Ref<Button> m_okButton, m_enterNowButton, m_notNowButton;
    Ref<Entity> m_retryButtons, m_background, m_countdownObjects, m_stayTunedText;
    Ref<RichText> m_enterNowPriceLabel;
    Ref<ui::LocalizedRichText> m_title;
    float m_retryBackgroundExtraHeight = 160;  // The background's pivot is at its top.
    Ref<ExpertModeChestIntro> m_chestIntro;
    Ref<ExpertModeMoodFx> m_moodFx;

    // The height measured in OnAwake. ShowButtons starts from it each time, so repeated refreshes
    // do not make the panel grow further.
    float m_backgroundHeight = 0;
    Ref<IDisposable> m_countdown;
    // These flags are only ever set, not cleared. The first keeps Close from ending the event
    // twice, the second makes IsLeaving true during the chest animation, and the third lets
    // ShowButtons show anything at all.
    bool m_isEndRequested = false, m_isEnteringRetry = false, m_areButtonsRevealed = false;
    Inject<ExpertModeChallengeUnbeatenPopupController> m_controller;
    Inject<ExpertModeDataProvider> m_dataProvider;
    Inject<ExpertModeLevelSource> m_levelSource;
    Inject<contracts::IEventPopupService> m_eventPopupService;
    Inject<contracts::IGameModeWriter> m_gameModeWriter;
    Inject<contracts::ICheckout> m_checkout;
};

void ExpertModeChallengeUnbeatenPopup::Describe(Fields& f) {
    EventPopup::Describe(f);
    STORED(m_okButton, m_enterNowButton, m_notNowButton, m_retryButtons, m_background, m_countdownObjects);
    STORED(m_stayTunedText, m_enterNowPriceLabel, m_title, m_retryBackgroundExtraHeight, m_chestIntro, m_moodFx);
}

void ExpertModeChallengeUnbeatenPopup::Init(const Ref<ui::PopupHost>& host, const Content& content) {
    m_gameModeWriter->MarkModeInteraction(records::LevelType::ExpertMode);
    EventPopup::Init(host, content);
}

void ExpertModeChallengeUnbeatenPopup::OnAwake() {
    EventPopup::OnAwake();
    for (auto& button : {m_okButton, m_notNowButton})
        button->OnClick().Add(this, &ExpertModeChallengeUnbeatenPopup::Close);
    m_enterNowButton->OnClick().Add(this, &ExpertModeChallengeUnbeatenPopup::EnterNow);
    m_backgroundHeight = m_background->Rect().SizeDelta().y;
}

// The order matters. The old model is cleared first, because OnModelUpdate plays its opening sound
// only when there is no previous model. The controller must know the view and the event before
// UpdateTimer asks it for a refresh.
void ExpertModeChallengeUnbeatenPopup::Setup(const Ref<Event>& ev, Action<> onCloseCallback) {
    EventPopup::Setup(ev, std::move(onCloseCallback));
    ClearModel();
    m_controller->Open(Ref(this), ev.As<ExpertModeEvent>());
    UpdateTimer(/*animateClock=*/true);
    RevealButtonsAsync().Forget();
}

// Computes nothing itself: the controller builds a new model, and the display changes in
// OnModelUpdate.
void ExpertModeChallengeUnbeatenPopup::UpdateTimer(bool /*animateClock*/) {
    if (!IsLeaving()) m_controller->Refresh();
}

// Tries the ways out first: an open retry leads to the start popup, and a started next event leads
// to that event's popup. Only if neither applies are the title, buttons and countdown brought up
// to date. The first model also decides which of the two sounds is played.
void ExpertModeChallengeUnbeatenPopup::OnModelUpdate(const Ref<UnbeatenModel>& model,
                                                     const Ref<UnbeatenModel>& previous) {
    if (IsLeaving()) return;
    // The flag alone is not enough. If the controller no longer finds the event, the code goes on
    // to the next check and finally to the normal display. The same holds for the next event
    // below.
    if (auto current = model->RetryOpen ? m_controller->CurrentEvent() : nullptr) return OpenStartPopup(current);
    if (auto next = model->NextEventStarted ? m_controller->NextEvent() : nullptr) {
        OpenNext(next);
        return Close();
    }
    m_title->SetText(model->AllowsMultipleAttempts ? "EVENTS/EXPERT_MODE/ChallengeUnbeatenRetryTitle"
                                                   : "EVENTS/EXPERT_MODE/ChallengeUnbeatenTitle");
    ShowButtons();
    m_countdownObjects->SetActive(model->ShowCountdown);
    m_stayTunedText->SetActive(!model->ShowCountdown);
    if (!previous && model->CanPurchaseRetry) audio::RadioChannel<Radio::OnExpertModeTryAgain>::Send();
    if (!previous && !model->CanPurchaseRetry) audio::RadioChannel<Radio::OnExpertModeFail>::Send();
    // TimeLeft is left out of the comparison on purpose of the timer's life: it falls from one
    // refresh to the next, and comparing it would replace the running timer every time. A first
    // model has no predecessor and so always counts as different.
    bool isSameCountdown =
        previous && previous->ShowCountdown == model->ShowCountdown && previous->CountdownEnd == model->CountdownEnd;
    if (!isSameCountdown) ShowCountdown(*model);
    // The price falls while the player waits, and a countdown that has run out waits for the server.
    if (model->CanPurchaseRetry || (model->ShowCountdown && model->TimeLeft <= 0))
        RegisterUpdate();
    else
        UnregisterUpdate();
}

void ExpertModeChallengeUnbeatenPopup::OpenStartPopup(const Ref<ExpertModeEvent>& ev) {
    // Checked before anything is closed, so that without a start popup this one stays open and
    // keeps its callback.
    auto content = m_dataProvider->ContentOf(ev);
    if (!content || !content->StartPopup)
        return LogError("ExpertModeChallengeUnbeatenPopup: start popup is not assigned.");
    // The callback is taken out before the popup closes, so that it passes to the start popup and
    // is not used up by this closing.
    auto onClosed = std::exchange(m_onCloseCallback, {});
    CloseImmediate();
    if (auto popup = m_popupService->ShowFromBundle<ExpertModeStartPopup>(content->StartPopup))
        popup->Setup(ev, onClosed);
}

// Called for each displayed model and once more when the delay has passed. The offer chooses
// between the retry buttons and the OK button, and until the delay is over neither is visible.
void ExpertModeChallengeUnbeatenPopup::ShowButtons() {
    bool isOffered = Model->CanPurchaseRetry;
    m_retryButtons->SetActive(isOffered && m_areButtonsRevealed);
    m_okButton->Owner()->SetActive(!isOffered && m_areButtonsRevealed);
    m_enterNowPriceLabel->SetText(std::to_string(Model->RetryPrice));
    auto& panel = m_background->Rect();
    // With the default extra height, a background measured at 600 becomes 760 while a retry is
    // offered and goes back to 600 when the offer ends. The width is kept as it is.
    panel.SetSizeDelta({panel.SizeDelta().x, m_backgroundHeight + (isOffered ? m_retryBackgroundExtraHeight : 0)});
}

Task<> ExpertModeChallengeUnbeatenPopup::RevealButtonsAsync() {
    co_await DelayReal(BUTTON_REVEAL_DELAY, DestroyToken());
    m_areButtonsRevealed = true;
    // If no model has arrived yet, there is no offer to choose the buttons by. The flag is already
    // set, so the next displayed model shows them.
    if (Model) ShowButtons();
}

// The old subscription is disposed first, so that at most one timer runs and an outdated one
// cannot ask for a refresh.
void ExpertModeChallengeUnbeatenPopup::ShowCountdown(const UnbeatenModel& model) {
    if (auto countdown = std::exchange(m_countdown, nullptr)) countdown->Dispose();
    if (!model.ShowCountdown) return;
    auto onExpired = [this] { UpdateTimer(/*animateClock=*/true); };
    // With time left, the end of the timer asks for a new model. At 0 or less the timer gets an
    // empty action, as it has nothing left to wait for; OnModelUpdate registers for updates in
    // that case and the refreshes come from there.
    m_countdown = m_timerAsync->UpdateTimerSubscription(model.TimeLeft, /*showFinished=*/true,
                                                        model.TimeLeft > 0 ? Action<>(onExpired) : Action<>());
}

// --- the retry

void ExpertModeChallengeUnbeatenPopup::EnterNow() {
    if (IsLeaving()) return;
    // The offer is fetched again at the tap, because the price may have fallen since the last
    // model was shown.
    auto offer = m_controller->GetRetryOffer();
    if (offer.failure == PurchaseResult::NotEnoughCoins) return OutOfCoins();
    if (offer.failure) return;
    // The answer may come much later, so the popup is checked again before the purchase. The price
    // is captured with the question: a player who confirmed 90 coins sends 90 to the controller,
    // even if the offer has changed meanwhile.
    auto onAnswer = [self = Ref(this), price = offer.price](bool isConfirmed) {
        if (isConfirmed && self && !self->IsLeaving()) self->PurchaseAsync(price).Forget();
    };
    m_checkout->Confirm(New<services::PrePurchaseExpertModeRetryModel>(onAnswer, std::to_string(offer.price)));
}

Task<> ExpertModeChallengeUnbeatenPopup::PurchaseAsync(int price) {
    auto self = Ref(this);
    auto result = co_await m_controller->PurchaseRetryAsync(price);
    // The popup may have been closed while the purchase was under way. Then nothing is queued and
    // no animation starts.
    if (!self || IsLeaving()) co_return;
    if (result == PurchaseResult::NotEnoughCoins) co_return OutOfCoins();
    // Unavailable and Failed leave the popup open as it was.
    if (result != PurchaseResult::Restarted) co_return;
    // Has to be queued before the animation starts, because the closing at its end is what leads
    // to the event's popup.
    if (auto ev = m_controller->CurrentEvent()) OpenNext(ev);
    DropChestAndClose();
}

// Reached in two ways: from the tap, when the offer already shows too few coins, and after a
// purchase that came back with the same result.
void ExpertModeChallengeUnbeatenPopup::OutOfCoins() {
    m_controller->Refresh();
    auto openShop = [] { bases::ShopPopupBase::Open("expert_mode_retry", {}); };
    if (m_gameParameters->Data()->disableOutOfCoinsPopup) return openShop();
    auto popup = ui::PopupHost::Show<contracts::IOutOfCoinsPopup>();
    popup->Callback1().Add(openShop);
    // Both answers close the question, but only the first also leads to the shop.
    for (auto* answer : {&popup->Callback1(), &popup->Callback2()}) answer->Add([popup] { popup->Close(); });
}

void ExpertModeChallengeUnbeatenPopup::DropChestAndClose() {
    constexpr float HOLD_SECONDS = 1;
    // From here on IsLeaving is true, so a new model can neither redraw nor replace the popup
    // while the chest falls.
    m_isEnteringRetry = true;
    m_enterNowButton->SetInteractable(false);
    // Close does not ask IsLeaving, so this button has to be disabled by hand. Otherwise a tap
    // would cut the animation short.
    m_notNowButton->SetInteractable(false);
    m_moodFx->FadeOut();
    m_chestIntro->Play([this] {
        m_levelSource->MarkChestDroppedInIntro();
        // The pause runs on unscaled time, so a slowed or halted game clock does not stretch it.
        CallAfter(HOLD_SECONDS, {this, &ExpertModeChallengeUnbeatenPopup::Close}, Owner())->SetUnscaled();
    });
}

// --- closing

void ExpertModeChallengeUnbeatenPopup::Close() {
    // Close may be called again while the popup is still leaving. Once the end has been requested,
    // the event is no longer looked up and both branches below are skipped.
    auto ev = m_isEndRequested ? nullptr : m_controller->CurrentEvent();
    // An event that is over is ended at once. If it still runs but its single try is lost, the
    // dismissal has to be recorded first, which takes a wait. In other cases the event goes on and
    // only the popup closes.
    if (ev && m_controller->IsEventOver()) {
        m_isEndRequested = true;
        m_eventManager->ClaimAndEndEvent(ev, {}, /*forceRefresh=*/true, /*sendAnalytics=*/true);
    } else if (ev && m_controller->IsSingleTryLost()) {
        m_isEndRequested = true;
        DismissLostRunAsync().Forget();
    }
    EventPopup::Close();
}

// It goes on after the popup has gone.
Task<> ExpertModeChallengeUnbeatenPopup::DismissLostRunAsync() {
    // Whatever is needed after the wait is copied into locals here, because the popup's members
    // must not be read once it is destroyed.
    auto events = Ref<EventManager>(m_eventManager);
    auto controller = Ref<ExpertModeChallengeUnbeatenPopupController>(m_controller);
    auto id = m_eventReference->Id();
    // The dismissal is finished before the event is ended. Only the id is carried across the wait,
    // and the event is looked up again afterwards.
    co_await controller->MarkLostRunDismissedAsync();
    events->ClaimAndEndEvent(events->GetEventById(id), {}, /*forceRefresh=*/true, /*sendAnalytics=*/true);
}

// The timer may still hold the action from ShowCountdown, which captures a bare pointer to this
// popup, so it is disposed before the base cleans up.
void ExpertModeChallengeUnbeatenPopup::OnDestroyed() {
    if (m_countdown) m_countdown->Dispose();
    EventPopupModelControlBase::OnDestroyed();
}

COMPONENT(ExpertModeChallengeCompletedPopup);
COMPONENT(ExpertModeChallengeUnbeatenPopup);

}  // namespace
}  // namespace game::events::expert
