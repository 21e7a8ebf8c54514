// Views that a player's actions can ask for before they exist. Delete a line when its template arrives.
#include "framework/ui/popups/UnbuiltView.h"
#include "shared/contracts/IHomePopups.h"
#include "shared/contracts/ILevelPopups.h"
#include "shared/contracts/IRewardPopups.h"

namespace game::standins {
namespace {

using contracts::ViewType;

const ui::UnbuiltView s_playerProfile(ViewType::Of<contracts::IPlayerProfilePopup>());
const ui::UnbuiltView s_editProfile(ViewType::Of<contracts::IEditProfilePopup>());

}  // namespace
}  // namespace game::standins
