// CoreLevelSkin: the look of a level: its sky, its ground and decorations, and what drifts through the air.
#pragma once
#include "engine/scene/Assets.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"
#include "shared/contracts/ISkins.h"
#include "shared/skins/Skin.h"

namespace game::skins {

class BackgroundSkyBehaviour : public runtime::SceneBehaviour {
public:
    virtual void ApplyCoreLevelSkin(const Ref<CoreLevelSkin>& coreLevelSkin) = 0;
};

struct BackgroundSkyDefault {
    float Height = 0;                 // Levels that are deeper than this use it.
    Ref<BackgroundSkyBehaviour> Sky;  // A template.
    void Describe(Fields& f);
};

class CoreLevelSkin : public ConfigAsset, public contracts::ICoreLevelSkin {
public:
    struct BackgroundCloud {
        Ref<Sprite> ImageSprite;
        Color ColorTint;
        float OffsetTop = 0, OffsetBottom = 0;
        void Describe(Fields& f);
    };

    struct BackgroundPiece {
        Ref<Sprite> ImageSprite;
        float Depth = 0, Height = 0;
        void Describe(Fields& f);
    };

    void Describe(Fields& f) override;
    std::vector<BackgroundSkyDefault> LevelBackgrounds;  // They are sorted by height.
    Ref<ParticleSystem> LevelBackgroundParticles;        // A template.
    std::optional<Skin> LevelDecoration;
    Ref<Material> BackgroundGradient;
    std::vector<BackgroundCloud> CloudSprites;
    std::vector<BackgroundPiece> BackgroundPieces;
    Ref<Sprite> PopupPicture;  // Shows the same scenery in the play popup.
};

}  // namespace game::skins
