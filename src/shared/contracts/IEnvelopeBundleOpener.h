// Opens the album's envelopes that a purchase or a reward has brought. Inject it as optional: there may be no album.
#pragma once
#include <optional>

#include "shared/Forward.h"
#include "shared/contracts/signals/InventorySignals.h"

namespace game::contracts {

class IEnvelopeBundleOpener {
public:
    // The signal has been sent. Its completion tells that the cards have been seen. It is empty, after a line in the
    // log, if there is no envelope that the album knows.
    using Opening = std::optional<EnvelopeOpenSignal>;
    virtual ~IEnvelopeBundleOpener() = default;
    virtual Opening OpenFromProduct(const records::ShopProduct& product, CancelToken ct = {}) = 0;
    virtual Opening OpenFromItems(const std::vector<records::InventoryItemStacked>& items, CancelToken ct = {}) = 0;
};

}  // namespace game::contracts
