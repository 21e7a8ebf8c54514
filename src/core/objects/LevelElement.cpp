#include "core/objects/LevelElement.h"

#include "engine/core/Game.h"

namespace game::objects {

void IBlastTargetable::AddTargeter(const Ref<Entity>& targeter) {
    if (std::find(m_targeters.begin(), m_targeters.end(), targeter) == m_targeters.end())
        m_targeters.push_back(targeter);
}

void IBlastTargetable::RemoveTargeter(const Ref<Entity>& targeter) {
    auto it = std::find(m_targeters.begin(), m_targeters.end(), targeter);
    if (it != m_targeters.end()) m_targeters.erase(it);
}

}  // namespace game::objects
