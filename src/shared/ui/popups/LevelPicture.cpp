#include "shared/ui/popups/LevelPicture.h"

#include "engine/core/Game.h"
#include "engine/render/Sprite.h"
#include "engine/ui/Image.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/contracts/IInventory.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/skins/CoreLevelSkin.h"
#include "shared/skins/SeasonalCoreSkinManagerBase.h"

namespace game::ui {

void LevelPicture::OnEnabled() {
    auto skin = m_seasonalSkins->ActiveCoreLevelSkin();
    if (!skin) skin = m_journey->GetCoreSkin().As<skins::CoreLevelSkin>();
    if (skin && skin->PopupPicture) Find<Image>()->SetSprite(skin->PopupPicture);
}

void BoosterCaption::OnEnabled() {
    int unlocksAt = m_gameParameters->Data()->UnlockPreLevelBoosterAtSagaLevel;
    if (m_progress->CurrentLevelNumber() >= unlocksAt) return;
    auto label = Find<LocalizedRichText>();
    label->SetKey("QVMR_POPUPS/preLevelBoosterLocked");
    label->SetArgument("LevelNumber", unlocksAt);
}

COMPONENT(LevelPicture);
COMPONENT(BoosterCaption);

}  // namespace game::ui
