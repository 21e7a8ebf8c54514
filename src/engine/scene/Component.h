// Component: what gives an entity its behaviour.
//   class EventBadge : public Component {
//   public:
//       void Describe(Fields& f) override { f("m_next", m_next)("m_blinkSeconds", m_blinkSeconds); }   // authored
//       void OnStart() override { StartRoutine(Blink()); }
//   private:
//       Inject<IInventory> m_inventory;
//       ...
//   };
//   COMPONENT(EventBadge);                       // in the source file: makes it known to content files by name
// The hooks below are overridden as public members. A failure in one is logged and ends only that call.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Container.h"
#include "engine/core/Fields.h"
#include "engine/core/Routine.h"
#include "engine/core/Signals.h"

namespace game {

template <class T> int TypeId();

namespace detail {
int NewTypeId();
}

// A ComponentClass knows how to make its components, which per-frame hooks they have and the offsets of their bases.
class ComponentClass {
public:
    enum Hook : uint8_t { Frame = 1, LateFrame = 2, PhysicsStep = 4 };

    using Make = Ref<Component> (*)();

    const std::string& Name() const { return m_name; }

    TypeKey Key() const { return m_key; }

    int Order() const { return m_order; }

    bool Has(Hook hook) const { return m_hooks & hook; }

    bool Covers(Component& c) const { return m_covers(c); }  // True for a component of this class or a derived one.

    Ref<Component> New(Container* services) const;

    template <class T> static ComponentClass& Of();
    // Returns null for an unknown name. Throws if two classes have it.
    static ComponentClass* Find(const std::string& name);
    static std::vector<std::string> Names();
    static bool Register(ComponentClass& type, const char* name, int order);

    // Returns the component as a T, or null. The offset of a base is looked up once per class.
    template <class T> T* Cast(Component* c) const {
        auto id = static_cast<std::size_t>(TypeId<T>());
        if (id >= m_places.size() || m_places[id] == UNKNOWN)
            Learn(id, c, [](Component* x) -> void* { return dynamic_cast<T*>(x); });
        return m_places[id] == NONE ? nullptr : reinterpret_cast<T*>(reinterpret_cast<char*>(c) + m_places[id]);
    }

private:
    static constexpr int UNKNOWN = -1, NONE = -2;
    void Learn(std::size_t id, Component* c, void* (*cast)(Component*)) const;
    std::string m_name;
    TypeKey m_key = nullptr;
    Make m_make = nullptr;
    bool (*m_covers)(Component&) = nullptr;
    int m_order = 0;
    uint8_t m_hooks = 0;
    mutable std::vector<int> m_places;
};

class Component : public Object, public RoutineHost {
public:
    virtual void Describe(Fields&) {}  // Lists the authored fields and operations.

    virtual void OnAwake() {}  // Called once, inside the call that first makes the object active.

    virtual void OnEnabled() {}  // Called each time it becomes active and enabled.

    virtual void OnStart() {}  // Called once before its first frame. Some game code calls it again.

    virtual void OnFrame() {}  // Called every frame while active and enabled, after the registered updates.

    virtual void OnLateFrame() {}  // Called after tweens, routines and tasks.

    virtual void OnPhysicsStep() {}  // Called before each step of the simulation.

    virtual void OnDisabled() {}

    virtual void OnDestroyed() {}  // Called only if it was ever awake.

    virtual void OnApplicationPause(bool /*paused*/) {}

    virtual void OnApplicationFocus(bool /*focused*/) {}

    virtual void OnApplicationQuit() {}

    // It tests false in the constructor, and once the entity is destroyed. Check it after a wait.
    Ref<Entity> Owner() const { return m_owner; }

    // The same without reference counting. It throws once the entity's memory is gone.
    Entity* OwnerPtr() const {
        if (auto* cell = m_owner.GetCell(); cell && cell->state == Cell::Gone) [[unlikely]]
            ThrowNull(typeid(*this), cell);
        return m_owner.Ptr();
    }

    const ComponentClass& Class() const { return *m_class; }

    bool IsEnabled() const { return m_enabled; }

    void SetEnabled(bool enabled);

    bool IsActiveAndEnabled() const { return m_running; }

    // The routine ends with the component, or when its object is deactivated. Nothing starts on an inactive object.
    RoutineHandle StartRoutine(Routine routine);
    CancelToken DestroyToken() const;  // It is cancelled when the component is destroyed.

    template <class T> Ref<T> Find() const;  // Searches the same object.

private:
    friend class Entity;
    friend class ComponentClass;
    friend class Frame;
    friend class TreeCopy;
    Ref<Entity> m_owner;
    const ComponentClass* m_class = nullptr;
    bool m_enabled = true, m_awake = false, m_started = false, m_finished = false;
    bool m_running = false;  // True between OnEnabled and OnDisabled.
    mutable std::optional<CancelSource> m_destroyed;
};

template <class T> int TypeId() {
    static const int id = detail::NewTypeId();
    return id;
}

template <class T> ComponentClass& ComponentClass::Of() {
    static ComponentClass type = [] {
        static_assert(
            requires {
                &T::OnFrame;
                &T::OnLateFrame;
                &T::OnPhysicsStep;
            }, "hooks are public");
        using Hook = void (Component::*)();
        ComponentClass c;
        c.m_key = &KeyName<T>;
        c.m_name = TypeName<T>();
        c.m_name.erase(0, c.m_name.rfind(':') + 1);
        c.m_make = []() -> Ref<Component> { return game::New<T>(); };
        c.m_covers = [](Component& x) { return dynamic_cast<T*>(&x) != nullptr; };
        if (!std::is_same_v<decltype(&T::OnFrame), Hook>) c.m_hooks |= Frame;
        if (!std::is_same_v<decltype(&T::OnLateFrame), Hook>) c.m_hooks |= LateFrame;
        if (!std::is_same_v<decltype(&T::OnPhysicsStep), Hook>) c.m_hooks |= PhysicsStep;
        return c;
    }();
    return type;
}

// Components of a lower order awake first within a tree that is created or activated.
#define COMPONENT(Type) COMPONENT_ORDERED(Type, 0)
#define COMPONENT_ORDERED(Type, order)                      \
    [[maybe_unused]] static const bool s_registered##Type = \
        ::game::ComponentClass::Register(::game::ComponentClass::Of<Type>(), #Type, order)

}  // namespace game
