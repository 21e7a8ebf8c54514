// ViewType: the class or interface by which a popup, banner or tooltip is asked for.
#pragma once
#include "engine/core/Log.h"
#include "engine/core/Ref.h"

namespace game::ui {

struct ViewType {
    const std::type_info& type;
    bool (*is)(Object&);  // It also matches derived classes.
    bool abstract;        // True for an interface. Every class that implements it then counts as an exact match.

    template <class T> static ViewType Of() {
        return {typeid(T), [](Object& o) { return dynamic_cast<T*>(&o) != nullptr; }, std::is_abstract_v<T>};
    }

    template <class V> bool Matches(const Ref<V>& view, bool allowSubclass) const {
        return view && (typeid(*view) == type || ((allowSubclass || abstract) && is(*view)));
    }

    std::string Name() const { return TypeName(type); }
};

}  // namespace game::ui
