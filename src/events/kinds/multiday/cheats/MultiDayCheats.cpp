#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/multiday/XDayOfferEvent.h"

namespace game::events::multiday {
namespace {

CHEAT_EVENT(AddCheatEventStrategyBase<XDayOfferEvent>, Source::XDayOffer, "XDayOffer", "event-xday-offer");

}  // namespace
}  // namespace game::events::multiday
