// Entity: an object of a scene or a template, with a name, a place, children and components.
#pragma once
#include <memory>
#include <span>

#include "engine/core/Math.h"
#include "engine/scene/Component.h"
#include "engine/scene/RectTransform.h"

namespace game {

class Scene;

enum class Keep { World, Local };         // Chooses which transform stays when the parent changes.
enum class Include { Active, Inactive };  // Chooses which children a search visits.

class Entity final : public Object {
public:
    // Makes an active object under the parent, or in the active scene.
    static Ref<Entity> Make(std::string name, const Ref<Entity>& parent = nullptr);
    explicit Entity(std::string name);
    ~Entity() override;

    int Id() const { return m_id; }  // It is unique for the run, also among templates.

    const std::string& Name() const { return m_name; }

    void SetName(std::string name) { m_name = std::move(name); }

    int Layer() const { return m_layer; }  // See Layers.h.

    void SetLayer(int layer, bool children = false);

    const std::string& Tag() const { return m_tag; }

    void SetTag(std::string tag) { m_tag = std::move(tag); }

    Scene* GetScene() const { return m_scene; }  // Returns null for templates.

    std::string Path() const;  // For example "Root/Panel/Title".

    // --- the tree
    Ref<Entity> Parent() const;  // Returns null for the topmost objects of a scene.
    void SetParent(const Ref<Entity>& parent, Keep keep = Keep::World);  // Null makes it topmost in its scene.

    std::size_t ChildCount() const { return m_children.size(); }

    Ref<Entity> Child(std::size_t i) const { return m_children.at(i); }

    // Copy the list if the tree may change meanwhile.
    std::span<const Ref<Entity>> Children() const { return m_children; }

    std::size_t SiblingIndex() const;
    void SetSiblingIndex(std::size_t index);  // An index beyond the end makes it last.

    void SetFirstSibling() { SetSiblingIndex(0); }

    void SetLastSibling() { SetSiblingIndex(static_cast<std::size_t>(-1)); }

    bool IsChildOf(const Entity* other) const;           // An object counts as a child of itself.
    Ref<Entity> FindChild(std::string_view path) const;  // The path starts at the direct children, as in "Panel/Title".
    Ref<Entity> FindDeep(std::string_view name) const;   // Searches at any depth, nearest first.
    void ClearChildren();   // Detaches the children at once and destroys them at the end of the frame.
    int DrawOrder() const;  // Returns its position in the scene's tree. Later objects are drawn in front.

    // --- life
    bool IsActive() const { return m_activeInTree; }  // True if it and all its parents are active.

    bool IsActiveSelf() const { return m_activeSelf; }

    void SetActive(bool active);

    bool IsDestroying() const { return m_destroying; }

    int Life() const { return m_life; }  // It increases at each return to a pool.

    void EndLife() { ++m_life; }

    // --- components; T is a class or an interface
    template <class T> Ref<T> Add();
    Ref<Component> Add(const ComponentClass& type);
    template <class T> Ref<T> Find() const;
    template <class T> Ref<T> FindOrAdd();
    template <class T> Ref<T> FindInParents() const;  // Starts with the object itself.
    // Starts with the object itself and goes depth first.
    template <class T> Ref<T> FindInChildren(Include include = Include::Active) const;
    template <class T> std::vector<Ref<T>> FindAll() const;
    template <class T> std::vector<Ref<T>> FindAllInChildren(Include include = Include::Active) const;

    std::span<const Ref<Component>> Components() const { return m_components; }

    // --- the place; angles in degrees
    Vec2 LocalPosition() const;
    void SetLocalPosition(Vec2 position);

    float LocalDepth() const { return m_depth; }  // The depth is only stored. Drawing goes by order.

    void SetLocalDepth(float z) { m_depth = z; }

    Vec3 LocalPosition3() const { return {LocalPosition(), m_depth}; }

    void SetLocalPosition3(Vec3 p);

    float LocalAngle() const { return m_angle; }

    void SetLocalAngle(float degrees);

    Vec2 Tilt() const { return m_tilt; }  // The rotation about the x and y axes, as of a card that flips.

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

    uint32_t Moves() const;  // It changes whenever the world transform may have changed.

    // The physics follows some objects. TakeMoved lists those whose world transform, parent or layer may have changed
    // since its last call; an object may be listed more than once.
    void Follow(bool follow);
    static void TakeMoved(std::vector<Ref<Entity>>& moved);

    // --- UI: a rectangle placed by its anchors in the parent's
    bool HasRect() const { return m_rect != nullptr; }

    RectTransform& Rect();  // Adds a rectangle if the object has none.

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

    template <class F> bool Walk(Include include, F&& visit) const {  // Stops when visit returns true.
        if (include == Include::Active && !m_activeInTree) return false;
        if (visit(*this)) return true;
        for (auto& child : m_children)
            if (child.Ptr()->Walk(include, visit)) return true;
        return false;
    }

    void Attach(Entity* parent, std::size_t index);
    void Detach();
    void SetScene(Scene* scene);
    void RefreshActive();  // Runs the hooks that a change of the flags or of the tree calls for.
    void CollectChanged(bool active, std::vector<Entity*>& changed);
    static void Enable(Component& c);
    static void Disable(Component& c);
    void Remove();  // Destroys the object and its tree now.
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
    bool m_top = false;  // Marks a scene's own root, which is hidden from game code.
};

// Takes effect at the end of the frame, children included; until then the object exists and counts as a child.
void Destroy(const Ref<Entity>& entity, float delay = 0);
void Destroy(const Ref<Component>& component);
void DestroyNow(const Ref<Entity>& entity);  // Does the same inside the call.

// Makes a deep copy of a template or a living object, with its tree and every described field. References inside the
// tree point into the copy; references to assets and other templates stay shared. The components are then injected and,
// if active, awakened. Without a parent, the copy goes into the active scene. It gets the services of its scene unless
// others are given.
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
