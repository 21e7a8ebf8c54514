/*
 * Registers the shared cheat strategy for shop events, with SinglePlayerShopEvent as its type.
 */
#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/eventshop/EventShop.h"

namespace game::events::eventshop {

CHEAT_EVENT(AddCheatEventStrategyBase<SinglePlayerShopEvent>, Source::ShopEvent);

}  // namespace game::events::eventshop
