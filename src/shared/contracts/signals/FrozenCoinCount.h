// FrozenCoinCount keeps the coin count on the screen as it is while this object lives, also when an exception ends it.
//   FrozenCoinCount frozen;   ClaimBundles();
#pragma once
#include "engine/core/Game.h"
#include "shared/contracts/signals/InventorySignals.h"

namespace game::contracts {

class FrozenCoinCount {
public:
    FrozenCoinCount() { Signals::Send(InventoryBlockCoinUpdatesEvent{.Block = true}); }

    ~FrozenCoinCount() {
        Guarded("the end of a frozen coin count",
                [] { Signals::Send(InventoryBlockCoinUpdatesEvent{.Block = false}); });
    }

    FrozenCoinCount(const FrozenCoinCount&) = delete;
};

}  // namespace game::contracts
