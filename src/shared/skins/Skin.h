// Skin: replacements that are laid over a tree of objects after it was made, so that one template serves many looks.
//   m_skin.Apply(popup->Owner(), false);
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Entity.h"
#include "framework/ui/localisation/LocalizationKey.h"

namespace game {
class GroundMaterial;
}  // namespace game

namespace game::skins {

struct SpriteReplace {
    std::string Name;  // The object's name, or in levels the name of the replaced sprite.
    Ref<game::Sprite> Sprite;
    void Describe(Fields& f);
};

struct TextReplace {
    std::string Name;
    ui::LocalizationKey Key;
    void Describe(Fields& f);
};

struct SceneObjectEnable {
    std::string Name;  // The object's name, or in levels the name of its sprite.
    bool Enabled = false;
    void Describe(Fields& f);
};

struct GraphicAnimationReplace {
    std::string Name, Animation;
    void Describe(Fields& f);
};

struct GroundTextureReplace {
    // Of bands along curves, by the path of their material.
    std::string originalMatName;
    Ref<Material> replacementMat;
    // Of grounds, by the path of their look.
    std::string originalTerrainPathMatName;
    Ref<GroundMaterial> replacementTerrainPathMat;
    void Describe(Fields& f);
};

struct Skin {
    std::vector<SpriteReplace> Sprites;
    std::vector<TextReplace> Texts;
    std::vector<SceneObjectEnable> SceneObjects;
    std::vector<GraphicAnimationReplace> SplineAnimations;
    std::optional<GroundTextureReplace> GroundMaterials;
    void Describe(Fields& f);

    // All but what levels alone have. checkChildrenOfImages: also below objects that got a sprite.
    void Apply(const Ref<Entity>& root, bool checkChildrenOfImages) const;
    void ApplySprites(const Ref<Entity>& root, bool checkChildren) const;
    void ApplyTexts(const Ref<Entity>& root) const;
    void ApplySceneObjects(const Ref<Entity>& root) const;
    void ApplySplineAnimations(const Ref<Entity>& root) const;

    // --- levels
    static Routine ApplyLevelDecorations(Skin skin, Ref<Entity> root);  // It changes some objects in each frame.
    void ApplyLevelDecorationsEditor(const Ref<Entity>& root) const;    // It changes all at once.
    void ApplyLevelTerrainTexture(const Ref<Entity>& root) const;
};

}  // namespace game::skins
