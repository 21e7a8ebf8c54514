/*
 * Shows the player when an event's tokens are doubled or multiplied. The token control runs a
 * countdown for the pass doubler and leaves it to a shared handler to remember whether its show
 * and hide animations have played. The banner source picks the first event whose first try still
 * counts double, and the banner then fills itself from that event's configuration. The last
 * component sets a multiplier icon once, when it starts.
 */
#include "events/tokens/DoublerViews.h"

#include "engine/core/Container.h"
#include "engine/scene/Assets.h"
#include "engine/ui/Image.h"
#include "events/framework/SinglePlayerEvent.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRules.h"
#include "events/tokens/PassDoubler.h"
#include "events/ui/ProgressAnimators.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/ui/timers/TimerAsync.h"
#include "shared/ui/tokens/EventTokenIcon.h"

namespace game::events {

COMPONENT(DoublerTokenControl);
COMPONENT(DoubleTokensEventBanner);
COMPONENT(EventMultiplierTrigger);

// --- DoublerTokenControl

void DoublerTokenControl::Describe(Fields& f) {
    STORED(m_doublerTimerAnimation, m_doublerTimerNew, m_doublerTimerBG, m_doublerTimerVipBG);
}

void DoublerTokenControl::OnDestroyed() {
    // Comes before the base class is torn down, because the countdown holds a callback into this
    // object.
    StopCountdown();
    ModelControlBase::OnDestroyed();
}

// Returns whether the timer is on display. Any earlier countdown is stopped first, so the method
// can be called at each refresh without leaving two running. A claim button that is active takes
// precedence over the timer.
bool DoublerTokenControl::ShowDoublerTimerIfPossible(bool claimButtonActive, const Action<>& onAnimatedShow) {
    StopCountdown();
    if (!m_doublerTimerNew) return false;
    if (m_passDoublerService->IsDoublerEnabled() && !claimButtonActive) {
        UpdateAsyncTimer(m_passDoublerService->GetDoublerTimeLeft(), onAnimatedShow);
        auto pass = Model().As<SinglePlayerTierEvent>();
        if (pass && pass->IsSeasonPassEvent() && pass->PassPurchased())
            m_doublerTimerBG->SetSprite(m_doublerTimerVipBG);
        return true;
    }
    // A timer that is not active has nothing to hide. Otherwise the hiding is animated the first
    // time and instant after that, going by the flag in m_doublerTokenHandler.
    if (!m_doublerTimerNew->Owner()->IsActiveSelf()) return false;
    if (!m_doublerTokenHandler->GetTimerWasHidden())
        HideDoubler();
    else if (m_doublerTimerAnimation)
        m_doublerTimerAnimation->HideInstant();
    return false;
}

// Also runs as the callback of the countdown, so a doubler that ends while on display leaves in
// the same way as one found to be over at a refresh.
void DoublerTokenControl::HideDoubler() {
    m_doublerTokenHandler->SetTimerHidden(true);
    if (m_doublerTimerAnimation) m_doublerTimerAnimation->AnimateHide();
}

// Only the first show is animated, and only then is onAnimatedShow called. Later shows are
// instant, and a control without an animation returns before either.
void DoublerTokenControl::UpdateAsyncTimer(double timeLeft, const Action<>& onAnimatedShow) {
    StartCountdownAsync(timeLeft, m_timerCancellation.Token()).Forget();
    if (!m_doublerTimerAnimation) return;
    if (m_doublerTokenHandler->GetTimerWasShown()) return m_doublerTimerAnimation->ShowInstant();
    m_doublerTimerAnimation->AnimateShow();
    m_doublerTokenHandler->SetTimerShown(true);
    if (onAnimatedShow) onAnimatedShow();
}

Task<> DoublerTokenControl::StartCountdownAsync(double timeLeft, CancelToken ct) {
    // StopCountdown can cancel during this frame, and then no subscription is made for a view that
    // has moved on.
    co_await NextFrame(ct);
    m_countdown = m_doublerTimerNew->UpdateTimerSubscription(timeLeft, /*showFinished=*/false,
                                                             {this, &DoublerTokenControl::HideDoubler});
}

// Both steps are needed: the cancellation catches a countdown that still waits for its frame, and
// Dispose ends one that is running. The cancelled source is swapped for a new one, as the next
// countdown needs a token that is not cancelled.
void DoublerTokenControl::StopCountdown() {
    std::exchange(m_timerCancellation, {}).Cancel();
    if (auto countdown = std::exchange(m_countdown, nullptr)) countdown->Dispose();
}

// --- DoubleTokensEventBanner

void DoubleTokensEventBanner::Describe(Fields& f) {
    EventBanner::Describe(f);
    STORED(m_bonusTokenIconParent, m_bonusTokensTitleText, m_bonusTokensDescriptionText);
}

// A first try that a protection has forgiven counts again, and a lost one does not.
bool DoubleTokensEventBanner::CanShow(const Ref<events::Event>& ev, EventManager& eventManager,
                                      Location bannerLocation) {
    // Uses nothing but its arguments, which lets DoubleTokensBannerSource ask before any Setup has
    // run.
    return ev && bannerLocation == Location::PlayPopup &&
           eventManager.HasDoubledOrMultipliedScoreAvailable(ev, /*levelCompleted=*/false,
                                                             /*isMultiTokenLossAversion=*/false);
}

void DoubleTokensEventBanner::Setup(const Ref<events::Event>& ev, Location) {
    auto config = m_eventManager->GetConfiguration(ev);
    // Returns before m_event is set, so a banner without a configuration is not tied to the event.
    if (!config) return LogError("Missing configuration for event " + ev->Id());
    m_event = ev;
    auto tokenName = ui::Localizer::Localize(config->GetEventTokenNameLocalization().Value);
    for (auto& label : {m_bonusTokensTitleText, m_bonusTokensDescriptionText})
        label->SetArgument("tokenName", tokenName);
    // The multiplier is asked for with levelCompleted false, as in CanShow, so that the icon shows
    // what the coming try can earn.
    m_bonusTokenIconParent->Setup({.TokenIcon = config->GetTokenIconSprite(),
                                   .ShowDoublerBackgroundAndUseDoublerStyleBlip = true,
                                   .FirstTryDoubler = true,
                                   .TokenMultiplier = m_eventManager->GetTokenMultiplier(ev, /*levelCompleted=*/false)},
                                  /*duration=*/0, /*amount=*/-1, nullptr, /*hideAmount=*/false);
}

// Offers the first event that passes, in the order in which the event manager lists them, and
// nothing if none does.
class DoubleTokensBannerSource : public EventBannerSource {
public:
    DoubleTokensBannerSource() : EventBannerSource(4) {}

    std::optional<Offer> FindBanner(records::EventBannerLocation location) override {
        auto banner = Assets::Get<Entity>("ui/events/DoubleTokensBanner")->Find<EventBanner>();
        for (auto& ev : m_eventManager->GetAllParticipatingEvents(/*onlyEligible=*/true)) {
            // The event must have a doubler and its rules must show it for first tries; only then
            // is the banner asked whether this location and the player's state allow it.
            bool doublesFirstTries = ev->scoreDoubler && m_eventManager->RulesOf(*ev).ShowsFirstTryDoubler();
            if (doublesFirstTries && banner->CanShow(ev, *m_eventManager, location)) return Offer{ev, banner};
        }
        return {};
    }

private:
    Inject<EventManager> m_eventManager;
};

static void InstallDoubleTokensBanner(Container& c) { c.Single<DoubleTokensBannerSource, EventBannerSource>(); }

INSTALLER("App", InstallDoubleTokensBanner);

// --- EventMultiplierTrigger

void EventMultiplierTrigger::Describe(Fields& f) { STORED(m_multiplierIcon); }

void EventMultiplierTrigger::OnStart() {
    auto tiers = m_eventManager->GetActiveEvent(records::EventType::Special).As<SinglePlayerTierEvent>();
    // There may be no active event of this type, or one without tiers; the icon then stays as it
    // was laid out.
    if (tiers && m_multiplierIcon) m_multiplierIcon->Setup(tiers->TokenMultiplier());
}

}  // namespace game::events
