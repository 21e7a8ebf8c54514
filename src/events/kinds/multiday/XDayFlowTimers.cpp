#include "events/kinds/multiday/XDayFlowTimers.h"

#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "events/hub/EventManager.h"
#include "framework/runtime/AsyncTaskExtensions.h"
#include "meta/rewards/RewardManager.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/ui/controls/MetaNavigationState.h"

namespace game::events::multiday {

using enum XDayEventStates;

constexpr float STEP_SECONDS = 1, RETRY_SECONDS = 20;

static int64_t Now() { return bases::ClientOperationManagerBase::ServerUtcTime(); }

// --- What both share

void XDayEventFlowTimerBase::Initialize() { RunAsync(m_lifetime.Token()).Forget(); }

void XDayEventFlowTimerBase::Dispose() { m_lifetime.Cancel(); }

void XDayEventFlowTimerBase::SaveTimeLeft() {
    auto& prefs = m_dataProvider->PrefsStateDataContainer().OwnPrefs();
    prefs.SetLong(m_lastSavedTimeKey, Now());
    prefs.SetLong(m_timerKey, static_cast<int64_t>(m_totalTime * 1000));
    prefs.Save();
}

void XDayEventFlowTimerBase::ClearTimerData() {
    m_totalTime = 0;
    auto& prefs = m_dataProvider->PrefsStateDataContainer().OwnPrefs();
    for (auto* key : {m_timerKey, m_lastSavedTimeKey}) prefs.DeleteKey(key);
}

double XDayEventFlowTimerBase::SavedTimeLeft(double otherwise) {
    auto& prefs = m_dataProvider->PrefsStateDataContainer().OwnPrefs();
    int64_t left = prefs.GetLong(m_timerKey, -1), savedAt = prefs.GetLong(m_lastSavedTimeKey);
    if (left < 1) return otherwise;
    return static_cast<double>(std::max<int64_t>(left - (savedAt > 0 ? Now() - savedAt : 0), 1)) / 1000;
}

Task<bool> XDayEventFlowTimerBase::CountDownAsync(std::string offerId, double seconds, Func<bool> goesOn,
                                                  CancelToken ct) {
    m_totalTime = SavedTimeLeft(seconds);
    SaveTimeLeft();
    int64_t end = Now() + static_cast<int64_t>(m_totalTime * 1000);
    bool isSameOffer = true;
    while (Now() < end) {
        m_totalTime = static_cast<double>(end - Now()) / 1000;
        co_await Delay(STEP_SECONDS, ct);
        auto offer = m_dataProvider->CurrentEvent();
        if (!offer) continue;  // A new login has not brought it yet.
        isSameOffer = offer->Id() == offerId;
        if (!isSameOffer || !goesOn()) break;
    }
    ClearTimerData();
    co_return isSameOffer;
}

// --- The last rewards

bool XDayRewardsRetainedTimer::IsRetaining() {
    auto state = m_dataProvider->GetCurrentEventState();
    return state == CompleteReadyToClaim || state == CompletedRewardsLeft;
}

// If the player takes what is left, the time is over as well.
Task<> XDayRewardsRetainedTimer::RunAsync(CancelToken ct) {
    for (;; co_await Delay(STEP_SECONDS, ct)) {
        if (!IsRetaining()) continue;
        auto offer = m_dataProvider->CurrentEvent();
        m_dataProvider->PrefsStateDataContainer().SetTimerStatus(FlowTimerStatus::ClaimingInProcess);
        bool isSameOffer = co_await CountDownAsync(
            offer->Id(), offer->rewardsRetainedTimeMinutes * 60.0, [this] { return IsRetaining(); }, ct);
        if (isSameOffer && m_dataProvider->CurrentEvent())
            m_dataProvider->PrefsStateDataContainer().SetTimerStatus(FlowTimerStatus::Passed);
    }
}

// --- The end

// Until the home screen has opened, the page that is noted is not the one that the player sees.
static bool IsInShop() {
    return Scenes::Active()->Name() == "DezeroRava" &&
           ui::MetaNavigationState::CurrentActiveScreen().Value() == ui::MetaNavigationState::ScreenType::Shop;
}

bool XDayEventEndFlowTimer::IsComplete() {
    auto state = m_dataProvider->GetCurrentEventState();
    return state == CompletedNoStreak || state == CompletedWithStreak;
}

Task<> XDayEventEndFlowTimer::RunAsync(CancelToken ct) {
    for (;; co_await Delay(STEP_SECONDS, ct)) {
        if (!IsInShop() || !IsComplete()) continue;
        auto offer = m_dataProvider->CurrentEvent();
        auto id = offer->Id();
        bool isSameOffer =
            co_await CountDownAsync(id, offer->lingerAfterConclusionSeconds, [this] { return IsComplete(); }, ct);
        if (isSameOffer && IsComplete() && !co_await ClaimEventAsync(id, ct)) co_await Delay(RETRY_SECONDS, ct);
    }
}

// The server makes the end bundle when it sees that the days are over.
Task<bool> XDayEventEndFlowTimer::ClaimEventAsync(std::string offerId, CancelToken ct) {
    if (!m_rewardManager->GetExistingRewardBundle(offerId))
        co_await runtime::AttachExternalCancellation(m_operationManager->FlushAsync(), ct);
    auto offer = m_dataProvider->CurrentEvent();
    if (!offer || offer->Id() != offerId || !m_rewardManager->GetExistingRewardBundle(offerId)) co_return false;
    m_dataProvider->ConsumeAllPowerUps();
    m_eventManager->SendEventEndAnalytics(offer);
    m_rewardManager->ClaimReward(offerId, /*flagEventClaimed=*/false);
    m_eventManager->ConcludeEvent(offer);
    co_return true;
}

static void InstallFlowTimers(Container& c) {
    c.Single<XDayRewardsRetainedTimer>();
    c.Single<XDayEventEndFlowTimer>();
}

INSTALLER("App", InstallFlowTimers);

}  // namespace game::events::multiday
