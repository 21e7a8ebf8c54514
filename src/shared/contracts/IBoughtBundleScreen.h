// A feature that shows what it has sold in its own way, such as a pig that breaks. It binds its class under this
// interface, and nothing registers it. All other bundles are offered by the common popup.
#pragma once
#include "engine/core/Task.h"
#include "shared/Forward.h"

namespace game::contracts {

class IBoughtBundleScreen {
public:
    virtual ~IBoughtBundleScreen() = default;
    // Returns false at once if the bundle is not its own. Otherwise it ends when its popup has closed. A bundle that
    // was not claimed is offered again after the next answer of the server, also after a restart.
    virtual Task<bool> TryShow(Ref<records::InventoryItemBundle> bundle, CancelToken ct) = 0;
};

}  // namespace game::contracts
