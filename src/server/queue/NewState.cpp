#include "server/queue/NewState.h"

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

}  // namespace game::server
