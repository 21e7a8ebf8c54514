// MemoryManager: gives back what only the level needed, on the way out of it.
#pragma once
#include "engine/core/Ref.h"

namespace game::level {

class MemoryManager {
public:
    explicit MemoryManager(bool activate) : m_isEnabled(activate) {}

    void Unload();

private:
    bool m_isEnabled;  // After a failure, it stays off.
};

}  // namespace game::level
