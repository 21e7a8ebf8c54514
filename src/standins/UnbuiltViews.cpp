// Views that a player's actions can ask for before they exist. Delete a line when its template arrives.
#include "framework/ui/popups/UnbuiltView.h"
#include "shared/bases/ShopPopupBase.h"
#include "shared/contracts/ILevelPopups.h"

namespace game::standins {
namespace {

using contracts::ViewType;

const ui::UnbuiltView s_shop(ViewType::Of<bases::ShopPopupBase>());
const ui::UnbuiltView s_resourceBar(ViewType::Of<bases::ResourceBarBase>());
const ui::UnbuiltView s_outOfLives(ViewType::Of<contracts::IOutOfLivesPopup>());

}  // namespace
}  // namespace game::standins
