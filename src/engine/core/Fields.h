// One description of a type's fields serves JSON, authored templates and copies of them.
//   struct RewardItem {
//       std::string itemId; int amount = 1; ItemType type = ItemType::None;
//       void Describe(Fields& f) { f("item_id", itemId)("amount", amount)("type", type); }
//   };                                                      // a derived record: Base::Describe(f); first
//   auto r = FromJson<RewardItem>(text);   std::string s = ToJson(r);
// A missing member keeps the field's default. null empties what can be empty and leaves a number or bool as it is.
// Names match exactly, else in any case. What Describe visits must not depend on the fields' values.
#pragma once
#include <limits>
#include <map>
#include <optional>
#include <unordered_map>

#include "engine/Forward.h"
#include "engine/core/Delegate.h"
#include "engine/core/Enum.h"
#include "engine/core/Json.h"
#include "engine/core/OrderedMap.h"

namespace game {

struct RefType {  // The type that an authored reference must lead to.
    const std::type_info& type;
    void* (*cast)(Object*);  // Returns null if the object is not of this type.
};

struct Resolver {  // Turns an authored reference into the object or asset that it names.
    virtual ~Resolver() = default;
    virtual AnyRef Resolve(Fields& fields, const Json& reference, const RefType& type) = 0;
};

struct FieldType {  // The operations that Fields needs for a member's type.
    void (*read)(Fields&, const Json&, void*);
    void (*write)(Fields&, Json&, const void*);
    void (*assign)(void* to, const void* from);
    void (*remap)(Fields&, void*) = nullptr;  // Redirects references inside a copied template to the copy.
};
template <class T> struct FieldTypeOf;

// Wire: what peers and servers read; enumerations by name.
// Plain: what the game stores for itself; fields under their own names where a record has two, enumerations as numbers,
// vectors as { "x": 1, "y": 2 }.
enum class JsonForm : uint8_t { Wire, Plain };

class Fields {
public:
    template <class T> Fields& operator()(const char* name, T& member) {
        Visit(name, &member, FieldTypeOf<T>::value);
        return *this;
    }

    template <class T> Fields& operator()(const char* wireName, const char* plainName, T& member) {
        return (*this)(Form() == JsonForm::Plain ? plainName : wireName, member);
    }

    // Names a field of older data. It is read before the present name.
    template <class T> Fields& Former(const char* name, T& member) {
        if (m_mode == Mode::Read) (*this)(name, member);
        return *this;
    }

    template <class E> Fields& Number(const char* name, E& member) {  // Writes the enumeration as its number.
        Visit(name, &member, FieldTypeOf<E>::byNumber);
        return *this;
    }

    // When a record is written sorted, members with an order come first; the rest follow by name.
    template <class T> Fields& Ordered(int order, const char* name, T& member) {
        m_order = order;
        (*this)(name, member);
        m_order = UNORDERED;
        return *this;
    }

    // Registers an operation that a button or an animation may call by name: f.Operation("Close", this, &Popup::Close);
    template <class C, class D, class... A> Fields& Operation(const char* name, C* self, void (D::*f)(A...)) {
        static_assert(sizeof...(A) <= 1, "an operation called by name takes one argument at most");
        if (Wanted(name)) Found([self, f](const Json& argument) { Call(self, f, argument); });
        return *this;
    }

    explicit Fields(const Json& from, Resolver* resolver = nullptr, std::vector<std::string>* problems = nullptr);

    struct Writing {
        Json& to;
    };

    explicit Fields(Writing json);
    Fields(const Json& from, Fields& outer);
    Fields(Writing json, Fields& outer);
    Fields(const Fields&) = delete;

    JsonForm Form() const { return m_context->form; }

    void SetForm(JsonForm form) { m_context->form = form; }

    void SortMembers() { m_context->sorted = true; }  // Call it before writing.

    // Copies every described field; references to what was copied with it lead into the copy.
    template <class T> static void Copy(T& to, T& from) {
        Fields source(Mode::List), target(Mode::Assign);
        from.Describe(source);
        target.m_list.swap(source.m_list);
        to.Describe(target);
    }

    template <class T> static void Remap(T& record) {
        Fields f(Mode::Remap);
        record.Describe(f);
    }

    template <class T> static Action<const Json&> FindOperation(T& object, std::string_view name) {
        Fields f(Mode::FindOperation);
        f.m_wanted = name;
        object.Describe(f);
        return f.m_found;
    }

    void Strict() { m_strict = true; }  // For authored data: a member that no field reads is a mistake.

    void End();  // Call it after Describe. It finishes strict reading and sorted writing.

    Resolver* GetResolver() const { return m_context->resolver; }

    std::string Path() const;  // For example "items[2].amount".

    std::size_t Depth() const { return m_context->path.size(); }

    void SetPath(std::string start) { m_context->start = std::move(start); }

    // Ends the read, or only this field when problems are collected.
    [[noreturn]] void Fail(const std::string& expected, const Json& found) const;
    [[noreturn]] void Fail(const std::string& problem) const;

    struct At {  // One step of the path.
        std::string_view name;
        std::size_t index = 0;
    };

    class Step {
    public:
        Step(Fields& f, At at) : m_fields(f) { f.m_context->path.push_back(at); }

        ~Step() { m_fields.m_context->path.pop_back(); }

    private:
        Fields& m_fields;
    };

private:
    enum class Mode : uint8_t { Read, Write, List, Assign, Remap, FindOperation };
    static constexpr int UNORDERED = std::numeric_limits<int>::max();

    struct Sorted {
        int order;
        std::string name;
        Json value;
    };

    void EndWriting();

    struct Context {
        Resolver* resolver = nullptr;
        std::vector<std::string>* problems = nullptr;
        JsonForm form = JsonForm::Wire;
        bool sorted = false;
        std::string start;
        std::vector<At> path;
    };

    explicit Fields(Mode mode) : m_mode(mode) {}

    void Visit(std::string_view name, void* member, const FieldType& type);
    void ReadMember(std::string_view name, void* member, const FieldType& type);
    std::size_t FindMember(std::string_view name);

    bool Wanted(const char* name) const { return m_mode == Mode::FindOperation && m_wanted == name; }

    void Found(Action<const Json&> f) { m_found = std::move(f); }

    template <class C, class D> static void Call(C* self, void (D::*f)(), const Json&) { (self->*f)(); }

    template <class C, class D, class A> static void Call(C* self, void (D::*f)(A), const Json& argument) {
        std::remove_cvref_t<A> value{};
        Fields fields(argument);
        FieldTypeOf<std::remove_cvref_t<A>>::value.read(fields, argument, &value);
        (self->*f)(value);
    }

    Mode m_mode;
    bool m_strict = false;
    std::size_t m_next = 0;   // Members usually come in the order of the description, so the search starts here.
    uint64_t m_nameBits = 0;  // Each member that is read from has set a bit, by which most missing names are known.
    const Json* m_from = nullptr;
    Json* m_to = nullptr;
    std::vector<std::pair<void*, const FieldType*>> m_list;
    std::vector<char> m_taken;
    int m_order = UNORDERED;
    std::vector<Sorted> m_sorted;  // Written members wait here until they are sorted.
    std::string_view m_wanted;
    Action<const Json&> m_found;
    Context m_own;
    Context* m_context = &m_own;
};

namespace detail {
extern const FieldType boolType, intType, int64Type, uint8Type, uint32Type, uint64Type, floatType, doubleType,
    stringType, jsonType;
void ReadEnum(Fields&, const Json&, const EnumInfo&, void (*set)(void*, int64_t), void* to);
void ReadItems(Fields&, const Json&, const FieldType&, void* (*slot)(void*, std::size_t), void* to);
void ReadMap(Fields&, const Json&, const FieldType&, void* (*slot)(void*, std::string_view key), void* to);
void ReadRecord(Fields&, const Json&, void (*describe)(void*, Fields&), void* to);
void WriteEnum(Fields&, Json&, const EnumInfo&, int64_t value);
void WriteRecord(Fields&, Json&, void (*describe)(void*, Fields&), const void* from);
void ReadRef(Fields&, const Json&, const RefType&, AnyRef& to);
void RemapRef(AnyRef&);
std::string KeyText(int64_t);
int64_t KeyInt(std::string_view);

template <class T> void DescribeAs(void* p, Fields& f) { static_cast<T*>(p)->Describe(f); }

template <class T> void Assign(void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); }
template <class T>
concept Described = requires(T& t, Fields& f) { t.Describe(f); };
template <class T>
concept Record =
    // Records are nested by value; anything else is referred to by name.
    Described<T> && !std::is_base_of_v<Object, T>;
}  // namespace detail

template <> struct FieldTypeOf<bool> {
    static constexpr const FieldType& value = detail::boolType;
};

template <> struct FieldTypeOf<int> {
    static constexpr const FieldType& value = detail::intType;
};

template <> struct FieldTypeOf<int64_t> {
    static constexpr const FieldType& value = detail::int64Type;
};

template <> struct FieldTypeOf<uint8_t> {
    static constexpr const FieldType& value = detail::uint8Type;
};

template <> struct FieldTypeOf<uint32_t> {
    static constexpr const FieldType& value = detail::uint32Type;
};

template <> struct FieldTypeOf<uint64_t> {
    static constexpr const FieldType& value = detail::uint64Type;
};

template <> struct FieldTypeOf<float> {
    static constexpr const FieldType& value = detail::floatType;
};

template <> struct FieldTypeOf<double> {
    static constexpr const FieldType& value = detail::doubleType;
};

template <> struct FieldTypeOf<std::string> {
    static constexpr const FieldType& value = detail::stringType;
};

template <> struct FieldTypeOf<Json> {
    static constexpr const FieldType& value = detail::jsonType;
};

template <detail::Record T> struct FieldTypeOf<T> {
    static constexpr FieldType value = {
        [](Fields& f, const Json& j, void* p) { detail::ReadRecord(f, j, &detail::DescribeAs<T>, p); },
        [](Fields& f, Json& j, const void* p) { detail::WriteRecord(f, j, &detail::DescribeAs<T>, p); },
        &detail::Assign<T>, [](Fields&, void* p) { Fields::Remap(*static_cast<T*>(p)); }};
};

template <class T>
    requires std::is_enum_v<T>
struct FieldTypeOf<T> {  // An enumeration is read from a number or a name.

    static const EnumInfo& Info() {
        if constexpr (requires { WireEnumOf(T()); })
            return WireEnumOf(T());
        else
            return EnumOf(T());
    }

    static void Read(Fields& f, const Json& j, void* p) {
        detail::ReadEnum(f, j, Info(), [](void* to, int64_t v) { *static_cast<T*>(to) = static_cast<T>(v); }, p);
    }

    static constexpr FieldType value = {&Read,
                                        [](Fields& f, Json& j, const void* p) {
                                            detail::WriteEnum(f, j, Info(),
                                                              static_cast<int64_t>(*static_cast<const T*>(p)));
                                        },
                                        &detail::Assign<T>};
    static constexpr FieldType byNumber = {
        &Read, [](Fields&, Json& j, const void* p) { j = static_cast<int64_t>(*static_cast<const T*>(p)); },
        &detail::Assign<T>};
};

template <class T> struct FieldTypeOf<std::vector<T>> {
    using V = std::vector<T>;
    static constexpr FieldType value = {
        [](Fields& f, const Json& j, void* p) {
            auto& v = *static_cast<V*>(p);
            v.clear();
            v.resize(j.Size());
            detail::ReadItems(
                f, j, FieldTypeOf<T>::value,
                [](void* to, std::size_t i) -> void* { return &(*static_cast<V*>(to))[i]; }, p);
        },
        [](Fields& f, Json& j, const void* p) {
            j.MakeArray();
            for (auto& i : *static_cast<const V*>(p)) FieldTypeOf<T>::value.write(f, j.Add({}), &i);
        },
        [](void* to, const void* from) {
            auto& t = *static_cast<V*>(to);
            auto& s = *static_cast<const V*>(from);
            t.clear();
            t.resize(s.size());
            for (std::size_t i = 0; i < s.size(); ++i) FieldTypeOf<T>::value.assign(&t[i], &s[i]);
        },
        [](Fields& f, void* p) {
            if (FieldTypeOf<T>::value.remap)
                for (auto& i : *static_cast<V*>(p)) FieldTypeOf<T>::value.remap(f, &i);
        }};
};

template <class M> struct MapType {
    using K = typename M::key_type;
    using V = typename M::mapped_type;

    static K Key(std::string_view s) {
        if constexpr (std::is_enum_v<K>)
            return static_cast<K>(EnumOf(K()).Parse(s));
        else if constexpr (std::is_integral_v<K>)
            return static_cast<K>(detail::KeyInt(s));
        else
            return K(s);
    }

    static std::string Text(const K& k) {
        if constexpr (std::is_enum_v<K>)
            return EnumOf(K()).Name(static_cast<int64_t>(k));
        else if constexpr (std::is_integral_v<K>)
            return detail::KeyText(k);
        else
            return k;
    }

    static constexpr FieldType value = {
        [](Fields& f, const Json& j, void* p) {
            static_cast<M*>(p)->clear();
            detail::ReadMap(
                f, j, FieldTypeOf<V>::value,
                [](void* to, std::string_view key) -> void* { return &(*static_cast<M*>(to))[Key(key)]; }, p);
        },
        [](Fields& f, Json& j, const void* p) {
            j.MakeObject();
            for (auto& [k, v] : *static_cast<const M*>(p)) FieldTypeOf<V>::value.write(f, j.Append(Text(k), {}), &v);
        },
        [](void* to, const void* from) {
            static_cast<M*>(to)->clear();
            for (auto& [k, v] : *static_cast<const M*>(from))
                FieldTypeOf<V>::value.assign(&(*static_cast<M*>(to))[k], &v);
        },
        [](Fields& f, void* p) {
            if (FieldTypeOf<V>::value.remap)
                for (auto& [k, v] : *static_cast<M*>(p)) FieldTypeOf<V>::value.remap(f, &v);
        }};
};

template <class K, class V> struct FieldTypeOf<std::map<K, V>> : MapType<std::map<K, V>> {};

template <class K, class V> struct FieldTypeOf<std::unordered_map<K, V>> : MapType<std::unordered_map<K, V>> {};

template <class K, class V> struct FieldTypeOf<OrderedMap<K, V>> : MapType<OrderedMap<K, V>> {};

template <class T> struct FieldTypeOf<std::optional<T>> {
    using O = std::optional<T>;
    static constexpr FieldType value = {[](Fields& f, const Json& j, void* p) {
                                            auto& o = *static_cast<O*>(p);
                                            if (j)
                                                FieldTypeOf<T>::value.read(f, j, &o.emplace());
                                            else
                                                o.reset();
                                        },
                                        [](Fields& f, Json& j, const void* p) {
                                            auto& o = *static_cast<const O*>(p);
                                            if (o) FieldTypeOf<T>::value.write(f, j, &*o);
                                        },
                                        [](void* to, const void* from) {
                                            auto& o = *static_cast<const O*>(from);
                                            static_cast<O*>(to)->reset();
                                            if (o) FieldTypeOf<T>::value.assign(&static_cast<O*>(to)->emplace(), &*o);
                                        },
                                        [](Fields& f, void* p) {
                                            auto& o = *static_cast<O*>(p);
                                            if (o && FieldTypeOf<T>::value.remap) FieldTypeOf<T>::value.remap(f, &*o);
                                        }};
};

template <class T>
struct FieldTypeOf<Ref<T>> {  // An engine object or asset is named. A record is nested and may be null.
    static constexpr FieldType value = {
        [](Fields& f, const Json& j, void* p) {
            auto& r = *static_cast<Ref<T>*>(p);
            if (!j) {
                r = nullptr;
            } else if constexpr (detail::Record<T>) {
                auto made = New<T>();
                FieldTypeOf<T>::value.read(f, j, made.Ptr());
                r = made;
            } else {
                detail::ReadRef(f, j, {typeid(T), [](Object* o) -> void* { return dynamic_cast<T*>(o); }}, r);
            }
        },
        [](Fields& f, Json& j, const void* p) {
            if constexpr (detail::Record<T>) {
                auto& r = *static_cast<const Ref<T>*>(p);
                if (r) FieldTypeOf<T>::value.write(f, j, r.Ptr());
            }
        },
        [](void* to, const void* from) {
            auto& source = *static_cast<const Ref<T>*>(from);
            if constexpr (detail::Record<T>)
                *static_cast<Ref<T>*>(to) = source ? New<T>(*source) : nullptr;
            else
                *static_cast<Ref<T>*>(to) = source;
        },
        [](Fields& f, void* p) {
            if constexpr (detail::Record<T>) {
                auto& r = *static_cast<Ref<T>*>(p);
                if (r) FieldTypeOf<T>::value.remap(f, r.Ptr());
            } else {
                detail::RemapRef(*static_cast<Ref<T>*>(p));
            }
        }};
};

template <class T> void ReadJson(const Json& j, T& to, Resolver* r = nullptr, JsonForm form = JsonForm::Wire) {
    Fields f(j, r);
    f.SetForm(form);
    FieldTypeOf<T>::value.read(f, j, &to);
}

template <class T> T FromJson(std::string_view text, JsonForm form = JsonForm::Wire) {
    T t{};
    ReadJson(Json::Parse(text), t, nullptr, form);
    return t;
}

template <class T> Json WriteJson(const T& from, JsonForm form = JsonForm::Wire) {
    Json j, scratch;
    Fields f(Fields::Writing{scratch});
    f.SetForm(form);
    FieldTypeOf<T>::value.write(f, j, &from);
    return j;
}

template <class T> std::string ToJson(const T& from, bool indented = false, JsonForm form = JsonForm::Wire) {
    return WriteJson(from, form).Write(indented);
}

}  // namespace game
