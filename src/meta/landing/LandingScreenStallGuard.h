// LandingScreenStallGuard abandons a step of the landing screen that does not answer, so that the others still run.
#pragma once
#include "engine/core/Container.h"
#include "shared/Forward.h"
#include "shared/contracts/ILandingScreen.h"

namespace game::landing {

class LandingScreenStallGuard : public Object {
public:
    using Rule = Ref<contracts::ILandingScreenEventRule>;
    static constexpr int ShowHardCeilingMultiplier = 3;

    // A time limit below 1 turns the guard off. A stalled query counts as not interested.
    Task<bool> QueryUnderTimeoutAsync(Rule rule, contracts::PopupContext context, CancelToken sequenceCt,
                                      int timeoutMs);
    // A stalled step counts as no popups. Visible progress restarts the limit, up to three times its length in all. A
    // step that has opened a popup waits for the player, so it is no longer timed.
    Task<int> ShowUnderStallGuardAsync(Rule rule, contracts::PopupContext context, CancelToken sequenceCt,
                                       int timeoutMs);

private:
    void SendStallEvent(contracts::LandingScreenEventTypes ruleType, const std::string& stallPhase, int timeoutMs,
                        const std::string& stallKind);

    Inject<contracts::ILandingScreenClock> m_clock;
    Inject<contracts::ILandingScreenPopupCountSource> m_popupCountSource;
    Inject<contracts::ILandingScreenActivitySource> m_activitySource;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
};

}  // namespace game::landing
