#include "shared/skins/Skin.h"

#include "engine/core/Game.h"
#include "engine/physics/Ground.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "engine/render/SpriteRenderer.h"

namespace game::skins {

void SpriteReplace::Describe(Fields& f) { f("Name", Name)("Sprite", Sprite); }
void TextReplace::Describe(Fields& f) { f("Name", Name)("Key", Key); }
void SceneObjectEnable::Describe(Fields& f) { f("Name", Name)("Enabled", Enabled); }
void GraphicAnimationReplace::Describe(Fields& f) { f("Name", Name)("Animation", Animation); }
void GroundTextureReplace::Describe(Fields& f) {
    f("originalMatName", originalMatName)("replacementMat", replacementMat);
    f("originalTerrainPathMatName", originalTerrainPathMatName)("replacementTerrainPathMat", replacementTerrainPathMat);
}
void Skin::Describe(Fields& f) {
    f("Sprites", Sprites)("Texts", Texts)("SceneObjects", SceneObjects)("SplineAnimations", SplineAnimations);
    f("GroundMaterials", GroundMaterials);
}

// --- levels

static void Decorate(const Ref<Entity>& object, const std::unordered_map<std::string, bool>& enabled,
                     const std::unordered_map<std::string, Ref<Sprite>>& replacements) {
    auto renderer = object->Find<SpriteRenderer>();
    if (!renderer || !renderer->GetSprite()) return;
    auto& name = renderer->GetSprite()->name;
    if (auto found = enabled.find(name); found != enabled.end())
        object->SetActive(found->second);
    else if (auto sprite = replacements.find(name); sprite != replacements.end())
        renderer->SetSprite(sprite->second);
}
Routine Skin::ApplyLevelDecorations(Skin skin, Ref<Entity> root) {
    constexpr std::size_t OBJECTS_A_FRAME = 30;
    if (skin.Sprites.empty() && skin.SceneObjects.empty()) co_return;
    std::unordered_map<std::string, Ref<Sprite>> replacements;
    for (auto& replace : skin.Sprites) replacements[replace.Name] = replace.Sprite;
    std::unordered_map<std::string, bool> enabled;
    for (auto& enable : skin.SceneObjects) enabled[enable.Name] = enable.Enabled;

    std::vector<Ref<Entity>> objects{root};  // level by level
    for (std::size_t i = 0; i < objects.size(); ++i) {
        if (i > 0 && i % OBJECTS_A_FRAME == 0) co_await Frames();
        auto object = objects[i];
        if (!object) continue;
        Decorate(object, enabled, replacements);
        for (auto& child : object->Children()) objects.push_back(child);
    }
}
void Skin::ApplyLevelTerrainTexture(const Ref<Entity>& root) const {
    if (!root || !GroundMaterials) return;
    auto& replace = *GroundMaterials;
    if (!replace.originalMatName.empty())
        for (auto& mesh : root->FindAllInChildren<MeshRenderer>())
            if (mesh->SharedMaterial() && mesh->SharedMaterial()->Path() == replace.originalMatName)
                mesh->SetMaterial(replace.replacementMat);
    if (!replace.originalTerrainPathMatName.empty())
        for (auto& ground : root->FindAllInChildren<Ground>())
            if (ground->Look() && ground->Look()->Path() == replace.originalTerrainPathMatName)
                ground->SetLook(replace.replacementTerrainPathMat);
}

}  // namespace game::skins
