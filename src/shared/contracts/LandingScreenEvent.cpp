#include "shared/contracts/LandingScreenEvent.h"

#include "engine/core/Game.h"

namespace game::contracts {

STATIC_RESET(ForgetActivity) { LandingScreenActivityTicker::SetTick(0); }

Task<bool> LandingScreenEvent::WaitForCompletionObservableAsync(CancelToken ct) {
    auto completion = m_completionSource.Task();
    co_await WaitUntil([completion] { return completion.IsDone(); }, ct);
    co_return completion.Result();
}

void LandingScreenEvent::CompleteWithCount(int popupCount) {
    if (m_completionSource.Task().IsDone()) return;
    AddPopupCount = popupCount;
    m_completionSource.TrySetResult(popupCount > 0);
}

}  // namespace game::contracts
