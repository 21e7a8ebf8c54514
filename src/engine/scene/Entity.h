// Entity: an object of a scene or a template, with a name, a place, children and components.
#pragma once
#include <memory>
#include <span>

#include "engine/core/Math.h"
#include "engine/scene/Component.h"
#include "engine/scene/RectTransform.h"

namespace game {

class Scene;

enum class Keep { World, Local };         // what stays when the parent changes
enum class Include { Active, Inactive };  // which children a search looks at

class Entity final : public Object {
public:
    // A new, active object: under the parent, or in the active scene.
    static Ref<Entity> Make(std::string name, const Ref<Entity>& parent = nullptr);
    explicit Entity(std::string name);
    ~Entity() override;

    int Id() const { return m_id; }  // unique for the run, also for templates

    const std::string& Name() const { return m_name; }

    void SetName(std::string name) { m_name = std::move(name); }

    int Layer() const { return m_layer; }  // see Layers

    void SetLayer(int layer, bool children = false);

    const std::string& Tag() const { return m_tag; }

    void SetTag(std::string tag) { m_tag = std::move(tag); }

    Scene* GetScene() const { return m_scene; }  // null for templates

    std::string Path() const;  // "Root/Panel/Title"

    // --- the tree
    Ref<Entity> Parent() const;                                          // null for the topmost objects of a scene
    void SetParent(const Ref<Entity>& parent, Keep keep = Keep::World);  // null: topmost in its scene

    std::size_t ChildCount() const { return m_children.size(); }

    Ref<Entity> Child(std::size_t i) const { return m_children.at(i); }

    std::span<const Ref<Entity>> Children() const { return m_children; }  // copy it where the tree may change

    std::size_t SiblingIndex() const;
    void SetSiblingIndex(std::size_t index);  // beyond the end: last

    void SetFirstSibling() { SetSiblingIndex(0); }

    void SetLastSibling() { SetSiblingIndex(static_cast<std::size_t>(-1)); }

    bool IsChildOf(const Entity* other) const;           // also of itself
    Ref<Entity> FindChild(std::string_view path) const;  // "Panel/Title", from the direct children on
    Ref<Entity> FindDeep(std::string_view name) const;   // any depth, nearest first
    void ClearChildren();                                // detached at once, destroyed at the end of the frame
    int DrawOrder() const;  // place in the scene's tree, front to back in drawing: later is nearer

    // --- life
    bool IsActive() const { return m_activeInTree; }  // itself and all its parents

    bool IsActiveSelf() const { return m_activeSelf; }

    void SetActive(bool active);

    bool IsDestroying() const { return m_destroying; }

    int Life() const { return m_life; }  // raised at each return to a pool

    void EndLife() { ++m_life; }

    // --- components; T is a class or an interface
    template <class T> Ref<T> Add();
    Ref<Component> Add(const ComponentClass& type);
    template <class T> Ref<T> Find() const;
    template <class T> Ref<T> FindOrAdd();
    template <class T> Ref<T> FindInParents() const;                                    // itself first
    template <class T> Ref<T> FindInChildren(Include include = Include::Active) const;  // itself first, depth first
    template <class T> std::vector<Ref<T>> FindAll() const;
    template <class T> std::vector<Ref<T>> FindAllInChildren(Include include = Include::Active) const;

    std::span<const Ref<Component>> Components() const { return m_components; }

    // --- the place; angles in degrees
    Vec2 LocalPosition() const;
    void SetLocalPosition(Vec2 position);

    float LocalDepth() const { return m_depth; }  // kept for stored places; drawing goes by order, not by depth

    void SetLocalDepth(float z) { m_depth = z; }

    Vec3 LocalPosition3() const { return {LocalPosition(), m_depth}; }

    void SetLocalPosition3(Vec3 p);

    float LocalAngle() const { return m_angle; }

    void SetLocalAngle(float degrees);

    Vec2 Tilt() const { return m_tilt; }  // turned about the x and y axes, as a card that flips

    void SetTilt(Vec2 degrees);

    Vec2 LocalScale() const { return m_scale; }

    void SetLocalScale(Vec2 scale);

    void SetLocalScale(float scale) { SetLocalScale({scale, scale}); }

    const Affine& World() const;

    Vec2 Position() const { return World().at; }

    void SetPosition(Vec2 world);
    float Angle() const;
    void SetAngle(float world);
    void SetPositionAndAngle(Vec2 world, float angle);

    Vec2 WorldScale() const { return World().Scale(); }

    Vec2 ToWorld(Vec2 local) const { return World() * local; }

    Vec2 ToLocal(Vec2 world) const { return World().Inverse() * world; }

    uint32_t Moves() const;  // changes whenever the world placement may have changed

    // For the physics, which follows some objects: lists those whose world placement, parent or layer may have changed
    // since the last call, each as often as it was read in between.
    void Follow(bool follow);
    static void TakeMoved(std::vector<Ref<Entity>>& moved);

    // --- UI: a rectangle placed by its anchors in the parent's
    bool HasRect() const { return m_rect != nullptr; }

    RectTransform& Rect();  // gives the object one when it has none

private:
    friend class Component;
    friend class Frame;
    friend class RectTransform;
    friend class Scene;
    friend class Scenes;
    friend class TreeCopy;
    friend void Destroy(const Ref<Entity>&, float);
    friend void Destroy(const Ref<Component>&);
    friend void DestroyNow(const Ref<Entity>&);
    friend Ref<Entity> Instantiate(const Ref<Entity>&, const Ref<Entity>&, const Ref<Container>&);

    template <class T> static Ref<T> As(T* t, const Ref<Component>& c) { return Ref<T>(t, c.GetCell()); }

    template <class F> bool Walk(Include include, F&& visit) const {  // until visit gives true
        if (include == Include::Active && !m_activeInTree) return false;
        if (visit(*this)) return true;
        for (auto& child : m_children)
            if (child.Ptr()->Walk(include, visit)) return true;
        return false;
    }

    void Attach(Entity* parent, std::size_t index);
    void Detach();
    void SetScene(Scene* scene);
    void RefreshActive();  // runs the hooks that a change of the flags or of the tree asks for
    void CollectChanged(bool active, std::vector<Entity*>& changed);
    static void Enable(Component& c);
    static void Disable(Component& c);
    void Remove();  // all that destroying means
    void Moved();

    void ChildrenChanged() {
        if (m_rect) m_rect->Note(RectTransform::CHILDREN);
    }

    Affine Local() const;

    std::string m_name, m_tag;
    Entity* m_parent = nullptr;
    Scene* m_scene = nullptr;
    std::vector<Ref<Entity>> m_children;
    std::vector<Ref<Component>> m_components;
    std::unique_ptr<RectTransform> m_rect;
    Vec2 m_position, m_scale{1, 1}, m_tilt;
    float m_angle = 0, m_depth = 0;
    mutable Affine m_world;
    mutable bool m_worldKnown = false;
    mutable uint32_t m_moves = 1;
    int m_id, m_layer = 0, m_life = 0;
    int m_followers = 0;
    mutable int m_drawOrder = 0;
    bool m_activeSelf = true, m_activeInTree = false, m_destroying = false, m_removing = false;
    bool m_top = false;  // a scene's own root, hidden from game code
};

// Takes effect at the end of the frame, children included; until then the object exists and counts as a child.
void Destroy(const Ref<Entity>& entity, float delay = 0);
void Destroy(const Ref<Component>& component);
void DestroyNow(const Ref<Entity>& entity);  // the same, inside the call

// A deep copy of a template or of a living object: the tree and every described field. References inside it lead into
// the copy, references to assets and other templates stay shared. Then its components are injected and, if it is
// active, awake. Without a parent it stands in the active scene. What it is injected with are the services of its
// scene, unless others are given.
Ref<Entity> Instantiate(const Ref<Entity>& original, const Ref<Entity>& parent = nullptr,
                        const Ref<Container>& services = nullptr);

template <class T>
    requires(!std::is_same_v<T, Entity>)
Ref<T> Instantiate(const Ref<T>& original, const Ref<Entity>& parent = nullptr,
                   const Ref<Container>& services = nullptr) {
    return Instantiate(original->Owner(), parent, services)->template Find<T>();
}

template <class T> Ref<T> Component::Find() const { return m_owner->Find<T>(); }

template <class T> Ref<T> Entity::Add() { return Add(ComponentClass::Of<T>()).template As<T>(); }

template <class T> Ref<T> Entity::Find() const {
    for (auto& c : m_components)
        if (T* t = c.Ptr()->m_class->template Cast<T>(c.Ptr())) return As(t, c);
    return nullptr;
}

template <class T> Ref<T> Entity::FindOrAdd() {
    auto found = Find<T>();
    return found ? found : Add<T>();
}

template <class T> Ref<T> Entity::FindInParents() const {
    for (auto* e = this; e; e = e->m_parent)
        if (auto found = e->Find<T>()) return found;
    return nullptr;
}

template <class T> Ref<T> Entity::FindInChildren(Include include) const {
    Ref<T> found;
    Walk(include, [&](const Entity& e) { return static_cast<bool>(found = e.Find<T>()); });
    return found;
}

template <class T> std::vector<Ref<T>> Entity::FindAll() const {
    std::vector<Ref<T>> all;
    for (auto& c : m_components)
        if (T* t = c.Ptr()->m_class->template Cast<T>(c.Ptr())) all.push_back(As(t, c));
    return all;
}

template <class T> std::vector<Ref<T>> Entity::FindAllInChildren(Include include) const {
    std::vector<Ref<T>> all;
    Walk(include, [&](const Entity& e) {
        for (auto& c : e.m_components)
            if (T* t = c.Ptr()->m_class->template Cast<T>(c.Ptr())) all.push_back(As(t, c));
        return false;
    });
    return all;
}

}  // namespace game
