#include "meta/landing/LandingScreenStallGuard.h"

#include "engine/core/Game.h"
#include "shared/contracts/IAnalyticsManager.h"

namespace game::landing {

using namespace contracts;

constexpr const char *StallEventName = "landing_screen_stall", *QueryPhase = "query", *ShowPhase = "show",
                     *IdleStallKind = "idle", *HardCeilingStallKind = "hard_ceiling";

Task<bool> LandingScreenStallGuard::QueryUnderTimeoutAsync(Rule rule, PopupContext context, CancelToken sequenceCt,
                                                           int timeoutMs) {
    if (timeoutMs < 1) co_return co_await rule->WantsToRunAsync(context, sequenceCt);
    auto abandon = CancelSource::Linked({sequenceCt});
    auto query = rule->WantsToRunAsync(context, abandon.Token());
    double deadline = m_clock->Now() + timeoutMs / 1000.0;
    while (!query.IsDone()) {
        if (m_clock->Now() >= deadline) {
            LogError("LandingScreenStallGuard collect timed out for " + ToString(rule->Type()));
            SendStallEvent(rule->Type(), QueryPhase, timeoutMs, IdleStallKind);
            abandon.Cancel();
            query.Forget();
            co_return false;
        }
        co_await NextFrame(sequenceCt);
    }
    co_return query.Result();
}

Task<int> LandingScreenStallGuard::ShowUnderStallGuardAsync(Rule rule, PopupContext context, CancelToken sequenceCt,
                                                            int timeoutMs) {
    if (timeoutMs < 1) co_return co_await rule->RunAsync(context, sequenceCt);
    auto abandon = CancelSource::Linked({sequenceCt});
    int popupsBefore = m_popupCountSource->VisiblePopupCount(), lastTick = m_activitySource->ActivityTick();
    auto show = rule->RunAsync(context, abandon.Token());
    double limit = timeoutMs / 1000.0, start = m_clock->Now(), idleSince = start;
    while (!show.IsDone() && m_popupCountSource->VisiblePopupCount() <= popupsBefore) {
        // A popup that was open at the start may close. The one that opens next still waits for the player.
        popupsBefore = m_popupCountSource->VisiblePopupCount();
        double now = m_clock->Now();
        if (popupsBefore > 0) start = idleSince = now;  // The step may be waiting for the player to close it.
        if (int tick = m_activitySource->ActivityTick(); std::exchange(lastTick, tick) != tick) idleSince = now;
        bool idle = now - idleSince >= limit;
        if (idle || now - start >= ShowHardCeilingMultiplier * limit) {
            std::string kind = idle ? IdleStallKind : HardCeilingStallKind;
            LogError("LandingScreenStallGuard show stalled (" + kind + ") for " + ToString(rule->Type()));
            SendStallEvent(rule->Type(), ShowPhase, timeoutMs, kind);
            abandon.Cancel();
            show.Forget();
            co_return 0;
        }
        co_await NextFrame(sequenceCt);
    }
    co_return co_await show;
}

void LandingScreenStallGuard::SendStallEvent(LandingScreenEventTypes ruleType, const std::string& stallPhase,
                                             int timeoutMs, const std::string& stallKind) {
    if (!m_analyticsManager) return;
    m_analyticsManager->SendAnalyticsEvent(StallEventName, {{"rule_type", ToString(ruleType)},
                                                            {"stall_phase", stallPhase},
                                                            {"timeout_ms", std::to_string(timeoutMs)},
                                                            {"stall_kind", stallKind}});
}

}  // namespace game::landing
