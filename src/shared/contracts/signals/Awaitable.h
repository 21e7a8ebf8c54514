// What a payload needs so that its sender can wait for the receiver.
//   EnvelopeOpenSignal open(indices);   Signals::Send(open);   co_await open.WaitForCompletionAsync(ct);
#pragma once
#include "engine/core/Task.h"

namespace game::contracts {

class Awaitable {  // Copies share one completion.
public:
    // Cancelling ends only this wait. Other waits go on, and the receiver can still complete.
    Task<> WaitForCompletionAsync(CancelToken ct = {}) const {
        return WaitUntil([done = m_source.Task()] { return done.IsDone(); }, std::move(ct));
    }

    void Complete() const { m_source.TrySetResult(); }  // Later calls do nothing.

private:
    CompletionSource<> m_source;
};

}  // namespace game::contracts
