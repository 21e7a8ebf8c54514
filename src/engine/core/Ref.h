// Ref<T>: the one pointer type of the project, for fields, parameters, results and list elements.
//   Owned object (entity, component, asset, service): lives until its owner destroys it; then every Ref tests false.
//   Plain object (record, model, helper): shared; dies with its last Ref. Back references are Weak<T>.
// Use it on the main thread only. Background work takes and gives plain values.
#pragma once
#include <cstddef>
#include <cstdint>
#include <new>
#include <type_traits>
#include <typeinfo>
#include <utility>

namespace game {

class Object;

// A Cell tracks the lifetime of one object. New allocates it in front of the object; an object on the stack or inside
// another gets a separate one.
struct alignas(16) Cell {
    // Gone means that the destructor has run and only the cell is left.
    enum State : uint8_t { Alive, Destroyed, Gone };

    uint32_t refs = 0, weaks = 0, pins = 0;
    State state = Alive;
    bool owned = false, inFront = false;
    void (*destruct)(void*) = nullptr;
    void* object = nullptr;  // Points to the whole object, whichever base a Ref points to.
    Cell* twin = nullptr;    // Points to the copy's cell while a template is being copied.

    void AddRef() { ++refs; }

    void Release() {
        if (--refs == 0) LastRef();
    }

    void Pin() { ++pins; }  // Keeps the object in memory while an async member runs.

    void Unpin() {
        if (--pins == 0) LastRef();
    }

    void LastRef();
    void FreeIfUnused();
    void Destruct();
    static Cell* Allocate(std::size_t size, void (*destruct)(void*));

    // While New runs a constructor, this hands the cell to the Object base and to no other Object that is made
    // meanwhile.
    class Construction {
    public:
        // The Object base is expected at an address in [begin, begin + size).
        Construction(Cell* cell, const void* begin, std::size_t size)
            : m_cell(cell),
              m_begin(reinterpret_cast<uintptr_t>(begin)),
              m_size(size),
              m_outer(std::exchange(s_top, this)) {}

        ~Construction() {
            s_top = m_outer;
            if (!m_succeeded) m_cell->state = Gone;
        }

        void Succeed() { m_succeeded = true; }

        static Cell* Claim(const Object* object) {
            if (!s_top || reinterpret_cast<uintptr_t>(object) - s_top->m_begin >= s_top->m_size) return nullptr;
            s_top->m_size = 0;
            return s_top->m_cell;
        }

    private:
        Cell* m_cell;
        uintptr_t m_begin;
        std::size_t m_size;
        Construction* m_outer;
        bool m_succeeded = false;
        static inline thread_local Construction* s_top = nullptr;
    };
};

// Base of every class that hands out references to itself, has async members or handles events.
class Object {
public:
    Object() : m_cell(Cell::Construction::Claim(this)) {}

    Object(const Object&) : Object() {}

    Object& operator=(const Object&) { return *this; }

    virtual ~Object();

    Cell* GetCell() const { return m_cell ? m_cell : MakeCell(); }

private:
    Cell* MakeCell() const;
    mutable Cell* m_cell;
};

[[noreturn]] void ThrowNull(const std::type_info& type, const Cell* cell);

template <class T> Cell* CellOf(T* p) {
    if constexpr (std::is_base_of_v<Object, T>) {
        return p->GetCell();
    } else {
        static_assert(std::is_polymorphic_v<T>, "a Ref from a raw pointer needs a class derived from Object");
        const Object* o = dynamic_cast<const Object*>(p);
        return o ? o->GetCell() : nullptr;
    }
}

// The untyped half of Ref: everything that needs no knowledge of T is here, compiled once.
class AnyRef {
public:
    AnyRef() = default;

    AnyRef(void* p, Cell* c) : m_ptr(p), m_cell(c) {
        if (c) c->AddRef();
    }

    AnyRef(const AnyRef& o) : AnyRef(o.m_ptr, o.m_cell) {}

    AnyRef(AnyRef&& o) noexcept : m_ptr(std::exchange(o.m_ptr, nullptr)), m_cell(std::exchange(o.m_cell, nullptr)) {}

    AnyRef& operator=(AnyRef o) noexcept {
        std::swap(m_ptr, o.m_ptr);
        std::swap(m_cell, o.m_cell);
        return *this;
    }

    ~AnyRef() {
        if (m_cell) m_cell->Release();
    }

    explicit operator bool() const { return m_cell && m_cell->state == Cell::Alive; }

    bool SameAs(const AnyRef& o) const { return m_cell == o.m_cell; }  // Compares identity, even of destroyed objects.

    void* Raw() const { return m_ptr; }

    Cell* GetCell() const { return m_cell; }

protected:
    void* m_ptr = nullptr;
    Cell* m_cell = nullptr;
};

template <class T> class Ref : public AnyRef {  // T may be incomplete in headers.
public:
    Ref() = default;

    Ref(std::nullptr_t) {}

    Ref(T* p) : AnyRef(const_cast<std::remove_const_t<T>*>(p), p ? CellOf(p) : nullptr) {}

    Ref(T* p, Cell* c) : AnyRef(const_cast<std::remove_const_t<T>*>(p), c) {}

    template <class U>
        requires(!std::is_same_v<U, T> && std::is_convertible_v<U*, T*>)
    Ref(const Ref<U>& o)
        : Ref(o.GetCell() && o.GetCell()->state != Cell::Gone ? static_cast<T*>(o.Ptr()) : nullptr, o.GetCell()) {}

    T* Ptr() const { return static_cast<T*>(m_ptr); }  // Does not check whether the object exists.

    T* Get() const { return *this ? Ptr() : nullptr; }  // Returns null if the object is destroyed.

    // It works until the destructor has run, at the end of the frame or of a running async member. Then it throws.
    T* operator->() const {
        if (!m_cell || m_cell->state == Cell::Gone) [[unlikely]]
            ThrowNull(typeid(T), m_cell);
        return Ptr();
    }

    T& operator*() const { return *operator->(); }

    template <class U> Ref<U> As() const {  // Returns null if the object is not a U.
        U* u = *this ? dynamic_cast<U*>(Ptr()) : nullptr;
        return u ? Ref<U>(u, m_cell) : Ref<U>();
    }

    friend bool operator==(const Ref& a, std::nullptr_t) { return !a; }

    template <class U> friend bool operator==(const Ref& a, const Ref<U>& b) { return a ? a.SameAs(b) : !b; }
};

class AnyWeak {
public:
    AnyWeak() = default;

    AnyWeak(const AnyRef& r) : m_ptr(r.Raw()), m_cell(r.GetCell()) {
        if (m_cell) ++m_cell->weaks;
    }

    AnyWeak(const AnyWeak& o) : m_ptr(o.m_ptr), m_cell(o.m_cell) {
        if (m_cell) ++m_cell->weaks;
    }

    AnyWeak& operator=(AnyWeak o) noexcept {
        std::swap(m_ptr, o.m_ptr);
        std::swap(m_cell, o.m_cell);
        return *this;
    }

    ~AnyWeak() {
        if (!m_cell) return;
        --m_cell->weaks;
        m_cell->FreeIfUnused();
    }

    Cell* GetCell() const { return m_cell; }

protected:
    void* m_ptr = nullptr;
    Cell* m_cell = nullptr;
};

template <class T> class Weak : public AnyWeak {
public:
    Weak() = default;

    Weak(const Ref<T>& r) : AnyWeak(r) {}

    Ref<T> Lock() const {
        return m_cell && m_cell->state == Cell::Alive ? Ref<T>(static_cast<T*>(m_ptr), m_cell) : Ref<T>();
    }
};

template <class T> void DestructAs(void* p) { static_cast<T*>(p)->~T(); }

// Makes any object, records included: auto item = New<RewardItem>();
template <class T, class... A> Ref<T> New(A&&... args) {
    static_assert(alignof(T) <= 16);
    Cell* cell = Cell::Allocate(sizeof(T), &DestructAs<T>);
    Ref<T> ref(static_cast<T*>(cell->object), cell);
    const void* base = cell->object;
    std::size_t size = std::is_base_of_v<Object, T> ? sizeof(T) : 0;
    if constexpr (requires(Object* o) { static_cast<T*>(o); }) {  // Only a base that is not virtual has a fixed offset.
        base = static_cast<const Object*>(ref.Ptr());
        size = 1;
    }
    Cell::Construction construction(cell, base, size);
    if constexpr (std::is_aggregate_v<T>)
        ::new (cell->object) T{std::forward<A>(args)...};
    else
        ::new (cell->object) T(std::forward<A>(args)...);
    construction.Succeed();
    return ref;
}

// For the owners (the engine for entities, a container for its services): an owned object lives until its owner
// destroys it, whatever refers to it; its destructor runs in SweepDestroyed at the end of the frame.
void SetOwned(Cell*);
void MarkDestroyed(Cell*);  // References to the object test false from here on.
bool SweepDestroyed();      // Returns whether anything was freed. If so, more objects may be waiting.

}  // namespace game
