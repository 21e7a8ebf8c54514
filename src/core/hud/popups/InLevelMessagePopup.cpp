#include "core/hud/popups/InLevelMessagePopup.h"

#include "engine/core/Game.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/skins/LevelDifficultySkin.h"

namespace game::hud {

void InLevelMessagePopup::Describe(Fields& f) {
    SortedPopup::Describe(f);
    f("m_message", m_message)("m_rewardLevelSkin", m_rewardLevelSkin);
}

void InLevelMessagePopup::ApplyBonusLevelSkin() {
    m_rewardLevelSkin->BoosterPopMessagePopup.Apply(Owner(), /*checkChildrenOfImages=*/false);
}

COMPONENT(InLevelMessagePopup);

}  // namespace game::hud
