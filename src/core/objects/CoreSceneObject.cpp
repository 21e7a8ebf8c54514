#include "core/objects/CoreSceneObject.h"

#include "core/objects/Destroyable.h"
#include "core/objects/LevelObject.h"
#include "core/objects/Spawnable.h"
#include "engine/core/Game.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/render/SpriteRenderer.h"

namespace game::objects {

// --- SceneObjectComponentCache

void SceneObjectComponentCache::Initialize() {
    if (std::exchange(m_initialized, true)) return;
    m_rigidbody2D = Find<Body>();
    m_boxCollider2D = Find<game::BoxCollider>();
    m_spriteRenderer = Owner()->FindInChildren<game::SpriteRenderer>();
    m_spawnable = Find<objects::Spawnable>();
    m_levelObject = Find<objects::LevelObject>();
    m_destroyable = Find<objects::Destroyable>();
    m_interactable = Find<objects::Interactable>();
}

COMPONENT_ORDERED(SceneObjectComponentCache, -10000);  // It comes before all that ask it.

// --- CoreSceneObject

void CoreSceneObject::OnAwake() { Initialize(); }

void CoreSceneObject::OnEnabled() {
    if (Types() == ComponentType::None) Initialize();
}

void CoreSceneObject::Initialize() {
    m_cache = Owner()->FindOrAdd<SceneObjectComponentCache>();
    m_cache->Initialize();
    RegisterComponentTypes();
}

const Ref<SceneObjectComponentCache>& CoreSceneObject::Cache() {
    if (!m_cache) m_cache = Find<SceneObjectComponentCache>();
    return m_cache;
}

void CoreSceneObject::RegisterInterfaceTypes() {
    auto types = ComponentType::None;
    auto add = [&](ComponentType ability, const AnyRef& by) {
        if (by) types |= ability;
    };
    add(ComponentType::IsCleanable, Find<ICleanable>());
    add(ComponentType::IsBlastable, Find<IBlastable>());
    add(ComponentType::IsLevelGoal, Find<ILevelGoal>());
    add(ComponentType::IsColorable, Find<IColor>());
    add(ComponentType::HasHealth, Find<IHealth>());
    add(ComponentType::IsPortalAccessible, Find<IPortalAccessible>());
    auto* critical = dynamic_cast<ICriticalCameraObject*>(this);  // Its neighbours do not count.
    if (critical && critical->IsCriticalForCamera()) types |= ComponentType::IsCriticalForCamera;
    Cache()->AddComponentTypes(types);
}

Ref<Body> CoreSceneObject::GetRigidbody2D() const { return m_cache ? m_cache->Rigidbody2D() : nullptr; }

Ref<BoxCollider> CoreSceneObject::GetBoxCollider2D() const { return m_cache ? m_cache->BoxCollider2D() : nullptr; }

Ref<SpriteRenderer> CoreSceneObject::GetSpriteRenderer() const { return m_cache ? m_cache->SpriteRenderer() : nullptr; }

Ref<Spawnable> CoreSceneObject::GetSpawnable() const { return m_cache ? m_cache->Spawnable() : nullptr; }

Ref<LevelObject> CoreSceneObject::GetLevelObject() const { return m_cache ? m_cache->LevelObject() : nullptr; }

Ref<Destroyable> CoreSceneObject::GetDestroyable() const { return m_cache ? m_cache->Destroyable() : nullptr; }

Ref<Interactable> CoreSceneObject::GetInteractable() const { return m_cache ? m_cache->Interactable() : nullptr; }

}  // namespace game::objects
