/*
 * Chooses the picture again each time the component is enabled. The active seasonal skin comes
 * first, and the journey's skin is asked only when there is none.
 */
#include "shared/ui/popups/LevelPicture.h"

#include "engine/core/Game.h"
#include "engine/render/Sprite.h"
#include "engine/ui/Image.h"
#include "shared/contracts/IInventory.h"
#include "shared/skins/CoreLevelSkin.h"
#include "shared/skins/SeasonalCoreSkinManagerBase.h"

namespace game::ui {

void LevelPicture::OnEnabled() {
    auto skin = m_seasonalSkins->ActiveCoreLevelSkin();
    // A seasonal skin without a picture does not fall back to the journey's skin.
    if (!skin) skin = m_journey->GetCoreSkin().As<skins::CoreLevelSkin>();
    if (skin && skin->PopupPicture) Find<Image>()->SetSprite(skin->PopupPicture);
}

COMPONENT(LevelPicture);

}  // namespace game::ui
