#include "server/queue/NewState.h"

#include "engine/core/Game.h"
#include "server/queue/ClientOperationManager.h"

namespace game::server {

// A flush that waits for a batch shares its answer, which may be older than the change. So another flush follows it.
void FetchNewState(const Ref<ClientOperationManager>& queue, Action<> onDone) {
    auto finish = [onDone](bool) {
        if (onDone) onDone();
    };
    if (!queue->IsSending()) return queue->Flush(finish);
    queue->Flush([queue, finish](bool succeeded) { succeeded ? queue->Flush(finish) : finish(false); });
}

Task<bool> FlushWithin(double seconds, Ref<ClientOperationManager> queue, CancelToken ct) {
    double latest = Time::Real() + seconds;
    auto answer = New<std::optional<bool>>();
    queue->Flush([answer](bool succeeded) { *answer = succeeded; });
    while (!*answer && Time::Real() < latest) co_await NextFrame(ct);
    co_return answer->value_or(false);
}

Task<bool> SendQueue(Ref<ClientOperationManager> queue) {
    constexpr double LONGEST_WAIT_SECONDS = 8;
    int largest = std::max(1, queue->MaxOperationsPerFlush());
    int batches = std::max(1, (queue->QueueSize() + largest - 1) / largest);
    double latest = Time::Real() + LONGEST_WAIT_SECONDS;
    for (; batches > 0; --batches)
        if (!co_await FlushWithin(latest - Time::Real(), queue)) co_return false;
    co_return true;
}

}  // namespace game::server
