/*
 * Ends waits and cancellable work: each wait here removes its callbacks once it is over, and only
 * then reports a cancellation.
 */
#include "framework/runtime/AsyncTaskExtensions.h"

#include "engine/core/Game.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Button.h"
#include "framework/signals/Disposables.h"

namespace game::runtime {

void AsyncTaskExtensions::CancelAndDispose(std::optional<CancelSource>& source) {
    // The source is emptied before the cancelling, so callbacks that run meanwhile already find it
    // empty.
    if (auto ending = std::exchange(source, {})) ending->Cancel();
}

void AsyncTaskExtensions::ClearAndDispose(const Ref<signals::CompositeDisposable>& disposables) {
    if (disposables) disposables->Dispose();
}

Task<> AsyncTaskExtensions::WaitForClickOrDestroyAsync(Ref<Button> button, CancelToken destroyToken, CancelToken ct) {
    CompletionSource<> ended;
    Action<> end = [ended] { ended.TrySetResult(); };
    auto linked = CancelSource::Linked({ct, destroyToken});
    // Several events may call end; TrySetResult lets the first one count.
    auto click = button->OnClick().Add(end), cancelled = linked.Token().OnCancel(end);
    co_await ended.Task();
    click.Dispose();
    cancelled.Dispose();
    // Tests ct alone, so the destroy token ends the wait normally.
    ct.ThrowIfCancelled();
}

Task<> EndOf(Ref<Tween> tween, CancelToken ct) {
    auto link = ct.OnCancel([tween] { tween->Kill(); });
    co_await tween->Done();
    link.Dispose();
    ct.ThrowIfCancelled();
}

}  // namespace game::runtime
