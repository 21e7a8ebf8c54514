#include "shared/skins/Skin.h"

#include "engine/core/Game.h"
#include "engine/physics/Ground.h"
#include "engine/puppet/Puppet.h"
#include "engine/render/Mesh.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/ui/Image.h"
#include "framework/geometry/BezierMesh.h"
#include "framework/runtime/TransformExtensions.h"
#include "framework/ui/localisation/LocalizedRichText.h"

namespace game::skins {

using runtime::TransformExtensions;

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

static std::unordered_map<std::string, Ref<Sprite>> SpritesByName(const Skin& skin) {
    std::unordered_map<std::string, Ref<Sprite>> sprites;
    for (auto& replace : skin.Sprites) sprites[replace.Name] = replace.Sprite;
    return sprites;
}

// --- screens

void Skin::Apply(const Ref<Entity>& root, bool checkChildrenOfImages) const {
    ApplySprites(root, checkChildrenOfImages);
    ApplyTexts(root);
    ApplySceneObjects(root);
    ApplySplineAnimations(root);
}

void Skin::ApplySprites(const Ref<Entity>& root, bool checkChildren) const {
    if (Sprites.empty()) return;
    auto sprites = SpritesByName(*this);
    std::vector<Ref<Entity>> objects{root};  // The objects follow level by level.
    for (std::size_t i = 0; i < objects.size(); ++i) {
        auto object = objects[i];
        if (auto found = sprites.find(object->Name()); found != sprites.end()) {
            auto renderer = object->Find<SpriteRenderer>();
            auto image = object->Find<Image>();
            if (renderer) renderer->SetSprite(found->second);
            if (image && (checkChildren || !renderer)) image->SetSprite(found->second);
            if (!checkChildren && (renderer || image)) continue;
        }
        for (auto& child : object->Children()) objects.push_back(child);
    }
}

void Skin::ApplyTexts(const Ref<Entity>& root) const {
    for (auto& replace : Texts) {
        auto object = TransformExtensions::FindChildRecursively(root, replace.Name);
        if (auto text = object ? object->Find<ui::LocalizedRichText>() : nullptr) {
            text->SetKey(replace.Key.Value);
        } else if (auto plain = object ? object->Find<ui::LocalizedText>() : nullptr) {
            plain->SetText(replace.Key.Value);
            plain->Localize();
        }
    }
}

void Skin::ApplySceneObjects(const Ref<Entity>& root) const {
    for (auto& enable : SceneObjects)
        if (auto object = TransformExtensions::FindChildRecursively(root, enable.Name))
            object->SetActive(enable.Enabled);
}

void Skin::ApplySplineAnimations(const Ref<Entity>& root) const {
    for (auto& replace : SplineAnimations) {
        auto object = TransformExtensions::FindChildRecursively(root, replace.Name);
        auto puppet = object ? object->Find<Puppet>() : nullptr;
        if (!puppet || !puppet->Data()) continue;
        puppet->SetStart(replace.Animation);
        puppet->Set(replace.Animation, true);
    }
}

// --- levels

namespace {
class Decorations {
public:
    explicit Decorations(const Skin& skin) : m_sprites(SpritesByName(skin)) {
        for (auto& enable : skin.SceneObjects) m_enabled[enable.Name] = enable.Enabled;
    }

    void ApplyBelow(const Ref<Entity>& root) const {
        Apply(root);
        for (auto& child : root->Children()) ApplyBelow(child);
    }

    void Apply(const Ref<Entity>& object) const {
        auto renderer = object->Find<SpriteRenderer>();
        if (!renderer || !renderer->GetSprite()) return;
        auto& name = renderer->GetSprite()->name;
        if (auto enabled = m_enabled.find(name); enabled != m_enabled.end())
            object->SetActive(enabled->second);
        else if (auto sprite = m_sprites.find(name); sprite != m_sprites.end())
            renderer->SetSprite(sprite->second);
    }

private:
    std::unordered_map<std::string, Ref<Sprite>> m_sprites;
    std::unordered_map<std::string, bool> m_enabled;
};
}  // namespace

Routine Skin::ApplyLevelDecorations(Skin skin, Ref<Entity> root) {
    constexpr std::size_t OBJECTS_A_FRAME = 31;  // The first frame has more to do and gets one less.
    if (skin.Sprites.empty() && skin.SceneObjects.empty()) co_return;
    Decorations decorations(skin);
    std::vector<Ref<Entity>> objects{root};  // The objects follow level by level.
    for (std::size_t i = 0; i < objects.size(); ++i) {
        if ((i + 1) % OBJECTS_A_FRAME == 0) co_await Frames();
        auto object = objects[i];
        if (!object) continue;  // It was destroyed meanwhile.
        decorations.Apply(object);
        for (auto& child : object->Children()) objects.push_back(child);
    }
}

void Skin::ApplyLevelDecorationsEditor(const Ref<Entity>& root) const {
    if (Sprites.empty() && SceneObjects.empty()) return;
    Decorations(*this).ApplyBelow(root);
}

static bool IsNamed(const Ref<ConfigAsset>& asset, const std::string& path) { return asset && asset->Path() == path; }

void Skin::ApplyLevelTerrainTexture(const Ref<Entity>& root) const {
    if (!root || !GroundMaterials) return;
    auto& replace = *GroundMaterials;
    if (auto& name = replace.originalMatName; !name.empty()) {
        for (auto& mesh : root->FindAllInChildren<geometry::BezierMesh>())
            if (IsNamed(mesh->MainMaterialInstance(), name)) mesh->SetMainMaterial(replace.replacementMat);
        for (auto& mesh : root->FindAllInChildren<MeshRenderer>())
            if (IsNamed(mesh->SharedMaterial(), name)) geometry::BezierMesh::Dress(mesh, replace.replacementMat);
    }
    if (auto& name = replace.originalTerrainPathMatName; !name.empty())
        for (auto& ground : root->FindAllInChildren<Ground>())
            if (IsNamed(ground->Look(), name)) ground->SetLook(replace.replacementTerrainPathMat);
}

}  // namespace game::skins
