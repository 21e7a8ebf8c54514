// What the rules of play ask of an object many times in each frame, looked up once. Every element has one.
#pragma once
#include "core/objects/ComponentType.h"
#include "engine/Forward.h"
#include "engine/scene/Component.h"

namespace game {
class BoxCollider;
}  // namespace game

namespace game::objects {

class Destroyable;
class Interactable;
class LevelObject;
class Spawnable;

class SceneObjectComponentCache : public Component {
public:
    void Initialize();  // Later calls do nothing.

    ComponentType Types() const { return m_types; }

    bool HasType(ComponentType mask) const { return HasAny(m_types, mask); }  // One of them is enough.

    bool HasAnyType(ComponentType mask) const { return HasAny(m_types, mask); }

    bool HasAllTypes(ComponentType mask) const { return Has(m_types, mask); }

    void AddComponentTypes(ComponentType mask) { m_types |= mask; }

    const Ref<Body>& Rigidbody2D() const { return m_rigidbody2D; }

    const Ref<game::BoxCollider>& BoxCollider2D() const { return m_boxCollider2D; }

    // The first one, also of its children.
    const Ref<game::SpriteRenderer>& SpriteRenderer() const { return m_spriteRenderer; }

    const Ref<objects::Spawnable>& Spawnable() const { return m_spawnable; }

    const Ref<objects::LevelObject>& LevelObject() const { return m_levelObject; }

    const Ref<objects::Destroyable>& Destroyable() const { return m_destroyable; }

    const Ref<objects::Interactable>& Interactable() const { return m_interactable; }

private:
    ComponentType m_types = ComponentType::None;
    Ref<Body> m_rigidbody2D;
    Ref<game::BoxCollider> m_boxCollider2D;
    Ref<game::SpriteRenderer> m_spriteRenderer;
    Ref<objects::Spawnable> m_spawnable;
    Ref<objects::LevelObject> m_levelObject;
    Ref<objects::Destroyable> m_destroyable;
    Ref<objects::Interactable> m_interactable;
    bool m_initialized = false;
};

}  // namespace game::objects
