/*
 * Registers the shared cheat strategy for the choose-your-offer event, under the source
 * ChooseBundle.
 */
#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/choose/ChooseYourOfferEvent.h"

namespace game::events::choose {
namespace {

CHEAT_EVENT(AddCheatEventStrategyBase<ChooseYourOfferEvent>, Source::ChooseBundle);

}  // namespace
}  // namespace game::events::choose
