// Two services that carry the plant through its end, whatever screen is open. One counts down the time in which the
// last rewards wait. The other ends the offer once the player has seen in the shop that it is over.
#pragma once
#include "engine/core/Task.h"
#include "events/kinds/multiday/XDayOfferEventDataProvider.h"

namespace game::rewards {
class RewardManager;
}

namespace game::server {
class ClientOperationManager;
}

namespace game::events::multiday {

class XDayEventFlowTimerBase : public Object, public IInitialize, public IDisposable {
public:
    void Initialize() override;
    void Dispose() override;

    double TotalTime() const { return m_totalTime; }  // The seconds left. It is 0 while nothing is counted down.

protected:
    using Prefs = XDayOfferStateDataContainer;

    XDayEventFlowTimerBase(const char* timerKey, const char* lastSavedTimeKey)
        : m_timerKey(timerKey), m_lastSavedTimeKey(lastSavedTimeKey) {}

    virtual Task<> RunAsync(CancelToken ct) = 0;

    // Counts down for the offer as long as the condition holds, also while the game is closed. Returns false if another
    // offer has taken the place of this one.
    Task<bool> CountDownAsync(std::string offerId, double seconds, Func<bool> goesOn, CancelToken ct);

    Inject<XDayOfferEventDataProvider> m_dataProvider;

private:
    void SaveTimeLeft();
    void ClearTimerData();
    double SavedTimeLeft(double otherwise);

    const char *const m_timerKey, *const m_lastSavedTimeKey;
    double m_totalTime = 0;
    CancelSource m_lifetime;
};

class XDayRewardsRetainedTimer : public XDayEventFlowTimerBase {
public:
    XDayRewardsRetainedTimer() : XDayEventFlowTimerBase(Prefs::RETAINED_TIMER, Prefs::RETAINED_SAVED_AT) {}

protected:
    Task<> RunAsync(CancelToken ct) override;

private:
    bool IsRetaining();
};

class XDayEventEndFlowTimer : public XDayEventFlowTimerBase {
public:
    XDayEventEndFlowTimer() : XDayEventFlowTimerBase(Prefs::LINGER_TIMER, Prefs::LINGER_SAVED_AT) {}

protected:
    Task<> RunAsync(CancelToken ct) override;

private:
    bool IsComplete();
    Task<bool> ClaimEventAsync(std::string offerId, CancelToken ct);

    Inject<rewards::RewardManager> m_rewardManager;
    Inject<EventManager> m_eventManager;
    Inject<server::ClientOperationManager> m_operationManager;
};

}  // namespace game::events::multiday
