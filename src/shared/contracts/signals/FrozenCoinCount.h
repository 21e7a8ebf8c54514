// FrozenCoinCount keeps the coin count on the screen until the last such object ends, also by an exception.
//   FrozenCoinCount frozen;   ClaimBundles();
#pragma once
#include "engine/core/Game.h"
#include "shared/contracts/signals/InventorySignals.h"

namespace game::contracts {

class FrozenCoinCount {
public:
    FrozenCoinCount() {
        ++s_living;
        Signals::Send(InventoryBlockCoinUpdatesEvent{.Block = true});
    }

    ~FrozenCoinCount() {
        if (--s_living > 0) return;
        Guarded("the end of a frozen coin count",
                [] { Signals::Send(InventoryBlockCoinUpdatesEvent{.Block = false}); });
    }

    FrozenCoinCount(const FrozenCoinCount&) = delete;

private:
    static inline int s_living = 0;
};

}  // namespace game::contracts
