/*
 * Registers the shared cheat strategy for the coin shop event, under the source CoinShopEvent.
 */
#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/coinshop/CoinShopEvent.h"

namespace game::events::coinshop {
namespace {

CHEAT_EVENT(AddCheatEventStrategyBase<CoinShopEvent>, Source::CoinShopEvent);

}  // namespace
}  // namespace game::events::coinshop
