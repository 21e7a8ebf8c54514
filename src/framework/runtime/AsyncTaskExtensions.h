// What asynchronous members share: ending what they wait for, and waiting for a tap.
#pragma once
#include <optional>

#include "engine/core/Task.h"

namespace game {
class Button;
}

namespace game::signals {
class CompositeDisposable;
}

namespace game::runtime {

class AsyncTaskExtensions {
public:
    static void CancelAndDispose(std::optional<CancelSource>& source);  // empty afterwards
    static void ClearAndDispose(const Ref<signals::CompositeDisposable>& disposables);
    // Ends with the next click, or when the button's screen is destroyed; cancelled when ct is.
    static Task<> WaitForClickOrDestroyAsync(Ref<Button> button, CancelToken destroyToken, CancelToken ct = {});
};

}  // namespace game::runtime
