/*
 * Ties the fields of the level scenery to the names under which they are stored, for the asset
 * itself and for the small structs in its lists.
 */
#include "shared/skins/CoreLevelSkin.h"

#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"

namespace game::skins {

void BackgroundSkyDefault::Describe(Fields& f) { f("Height", Height)("Sky", Sky); }

void CoreLevelSkin::BackgroundCloud::Describe(Fields& f) {
    f("ImageSprite", ImageSprite)("ColorTint", ColorTint)("OffsetTop", OffsetTop)("OffsetBottom", OffsetBottom);
}

void CoreLevelSkin::BackgroundPiece::Describe(Fields& f) {
    f("ImageSprite", ImageSprite)("Depth", Depth)("Height", Height);
}

// The names are literals of their own, so renaming a member does not change them; a changed
// literal no longer matches data stored under the old one.
void CoreLevelSkin::Describe(Fields& f) {
    f("LevelBackgrounds", LevelBackgrounds)("LevelBackgroundParticles", LevelBackgroundParticles);
    f("LevelDecoration", LevelDecoration)("BackgroundGradient", BackgroundGradient);
    f("CloudSprites", CloudSprites)("BackgroundPieces", BackgroundPieces);
    f("PopupPicture", PopupPicture);
}

CONFIG_ASSET(CoreLevelSkin);

}  // namespace game::skins
