// What asynchronous members share: ending what they wait for, and waiting for a tap or a tween.
#pragma once
#include <optional>

#include "engine/Forward.h"
#include "engine/core/Task.h"

namespace game::signals {
class CompositeDisposable;
}

namespace game::runtime {

class AsyncTaskExtensions {
public:
    static void CancelAndDispose(std::optional<CancelSource>& source);  // The source is empty afterwards.
    static void ClearAndDispose(const Ref<signals::CompositeDisposable>& disposables);
    // Ends with the next click, or when the button's screen is destroyed; cancelled when ct is.
    static Task<> WaitForClickOrDestroyAsync(Ref<Button> button, CancelToken destroyToken, CancelToken ct = {});
};

Task<> EndOf(Ref<Tween> tween, CancelToken ct);  // A cancellation kills the tween.

// Ends as the task does, or as cancelled if the token comes first. The task itself runs on.
template <class T> Task<T> AttachExternalCancellation(Task<T> task, CancelToken ct) {
    CompletionSource<> woken;
    auto link = ct.OnCancel([woken] { woken.TrySetResult(); });
    Run([task, woken](Async) -> Task<> {
        co_await Settled(task);
        woken.TrySetResult();
    }).Forget();
    co_await woken.Task();
    link.Dispose();
    ct.ThrowIfCancelled();
    co_return task.Result();
}

}  // namespace game::runtime
