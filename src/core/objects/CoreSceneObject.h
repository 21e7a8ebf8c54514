// The base of everything that is placed or spawned in a level.
//   if (object->HasType(ComponentType::Matchable | ComponentType::Booster)) ...        any of the kinds
//   if (auto body = object->GetRigidbody2D()) ...                                      no search
#pragma once
#include "core/objects/SceneObjectComponentCache.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::objects {

class CoreSceneObject : public runtime::SceneBehaviour {
public:
    void OnAwake() override;
    void OnEnabled() override;
    void Initialize();

    // Without a cache every question is answered with no.
    ComponentType Types() const { return m_cache ? m_cache->Types() : ComponentType::None; }

    bool HasType(ComponentType mask) const { return HasAny(Types(), mask); }  // One of them is enough.

    bool HasAnyType(ComponentType mask) const { return HasAny(Types(), mask); }

    bool HasAllTypes(ComponentType mask) const { return m_cache && m_cache->HasAllTypes(mask); }

    const Ref<SceneObjectComponentCache>& Cache();

    Ref<Body> GetRigidbody2D() const;
    Ref<BoxCollider> GetBoxCollider2D() const;
    Ref<SpriteRenderer> GetSpriteRenderer() const;
    Ref<Spawnable> GetSpawnable() const;
    Ref<LevelObject> GetLevelObject() const;
    Ref<Destroyable> GetDestroyable() const;
    Ref<Interactable> GetInteractable() const;

protected:
    // Adds the object's kinds: first those of the base class, then the own one.
    virtual void RegisterComponentTypes() = 0;
    void RegisterInterfaceTypes();  // Registers the abilities.

private:
    Ref<SceneObjectComponentCache> m_cache;
};

}  // namespace game::objects
