// Walks a list of tickables from the newest to the oldest.
#pragma once
#include <vector>

#include "engine/core/Ref.h"

namespace game::audio {

// A tick may add or remove entries. Entries that were destroyed are removed.
template <class T> void TickBackwards(std::vector<Ref<T>>& list, void (T::*tick)()) {
    for (auto i = list.size(); i-- > 0;) {
        if (i >= list.size()) continue;
        if (auto entry = list[i])
            (entry.Get()->*tick)();
        else
            list.erase(list.begin() + static_cast<std::ptrdiff_t>(i));
    }
}

}  // namespace game::audio
