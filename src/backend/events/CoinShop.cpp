// The coin shop sells products of the game parameters for coins. What was bought is counted by the game, in its user
// data.
#include "backend/events/Calendar.h"

namespace game::backend {
namespace {

class CoinShop : public UnscoredKind {
public:
    bool WasPlayed(PlayerEvent&) const override { return false; }
};

}  // namespace

BACKEND_EVENT(CoinShop, .name = "coinshop", .schedule = "events/coinshop/CoinShop.schedule", .list = "coinShopEvents",
              .source = BundleSource::CoinShopEvent);

}  // namespace game::backend
