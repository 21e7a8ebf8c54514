// Values: names with values of any kind, in the order they were added: what popups are to show, what texts insert.
//   Values v{{"title", "SHOP/title"}, {"coins", 250}, {"onBuy", Action<>(this, &Shop::Buy)}};
//   v["coins"].Get<int>()      v["coins"].Text()      v.Get("onBuy").Get<Action<>>()
#pragma once
#include <any>
#include <string>

#include "engine/core/Delegate.h"
#include "engine/core/Enum.h"
#include "engine/core/OrderedMap.h"

namespace game::data {

class AnyValue {
public:
    AnyValue() = default;  // Holds no value.

    AnyValue(std::nullptr_t) {}

    template <class T>
        requires(!std::is_same_v<std::remove_cvref_t<T>, AnyValue>)
    AnyValue(T&& value) {
        using V = std::decay_t<T>;
        if constexpr (std::is_convertible_v<T, std::string_view>) {
            m_value = std::string(std::string_view(value));
        } else if constexpr (std::is_integral_v<V> && !std::is_same_v<V, bool>) {
            m_value = static_cast<int64_t>(value);
        } else if constexpr (IsLambda<V>()) {
            m_value = Action<>(std::forward<T>(value));
        } else {
            m_value = std::forward<T>(value);
            m_type = &TypeOf<V>::type;
        }
    }

    explicit operator bool() const { return m_value.has_value(); }

    std::string Text() const;  // Returns "null" if there is no value.

    // No value gives T(), and a value of another type throws. An integer converts to a fraction, and a reference
    // converts to every class and interface of its object.
    template <class T> T Get() const {
        T result{};
        if (*this && !Read(result)) Wrong(typeid(T));
        return result;
    }

    template <class T> bool Is() const {
        T result{};
        return *this && Read(result);
    }

private:
    struct Type {  // The operations that depend on the value's own class.
        std::string (*text)(const std::any&);
        Ref<Object> (*object)(const std::any&);
    };

    template <class V> static constexpr bool IsLambda() {
        if constexpr (std::is_class_v<V> && !std::is_base_of_v<DelegateBase, V>)
            return std::is_invocable_r_v<void, V&>;
        else
            return false;
    }

    template <class V> struct TypeOf {
        static std::string Text(const std::any& value) {
            if constexpr (requires(const V& v) { ToString(v); })
                return ToString(*std::any_cast<V>(&value));
            else
                return TypeName(typeid(V));
        }

        static constexpr Type type{&Text, nullptr};
    };

    template <class X> struct TypeOf<Ref<X>> {
        static std::string Text(const std::any&) { return TypeName(typeid(X)); }

        static Ref<Object> ToObject(const std::any& value) {
            if constexpr (std::is_polymorphic_v<X>)
                return std::any_cast<Ref<X>>(&value)->template As<Object>();
            else
                return nullptr;
        }

        static constexpr Type type{&Text, &ToObject};
    };

    template <class T> bool Read(T& to) const {
        if constexpr (std::is_arithmetic_v<T> && !std::is_same_v<T, bool>) {
            std::conditional_t<std::is_integral_v<T>, int64_t, double> number = 0;
            if (!ReadNumber(number)) return false;
            to = static_cast<T>(number);
            return true;
        } else {
            auto* same = std::any_cast<T>(&m_value);
            if (same) to = *same;
            return same || Convert(to);
        }
    }

    template <class T> bool Convert(T&) const { return false; }

    template <class X> bool Convert(Ref<X>& to) const {
        if constexpr (std::is_polymorphic_v<X>)
            if (auto object = m_type && m_type->object ? m_type->object(m_value) : nullptr)
                to = object.template As<X>();
        return static_cast<bool>(to);
    }

    bool ReadNumber(int64_t& to) const;
    bool ReadNumber(double& to) const;
    [[noreturn]] void Wrong(const std::type_info& wanted) const;

    std::any m_value;
    const Type* m_type = nullptr;  // It is set for values that are neither a text nor a number.
};

using Values = OrderedMap<std::string, AnyValue>;

}  // namespace game::data
