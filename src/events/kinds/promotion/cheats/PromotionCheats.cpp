#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/promotion/Promotion.h"

namespace game::events::promotion {

CHEAT_EVENT(AddCheatEventStrategyBase<PromotionalEvent>, Source::PromotionEvent);

}  // namespace game::events::promotion
