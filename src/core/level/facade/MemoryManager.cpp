#include "core/level/facade/MemoryManager.h"

#include "engine/core/Game.h"
#include "engine/scene/Assets.h"

namespace game::level {

void MemoryManager::Unload() {
    if (!m_isEnabled) return;
    try {
        Assets::UnloadUnused();
    } catch (...) {
        LogError("MemoryManager Cleanup failed: " + Describe(std::current_exception()));
        m_isEnabled = false;
    }
}

}  // namespace game::level
