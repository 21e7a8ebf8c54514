#include "core/mechanics/water/WaterMask.h"

#include "core/level/root/TevikLevel.h"
#include "core/objects/presentation/BackgroundSky.h"
#include "engine/core/Game.h"
#include "engine/scene/Scene.h"

namespace game::mechanics {

void WaterMask::Describe(Fields& f) { f("m_follow", m_follow)("m_offset", m_offset); }

void WaterMask::JoinSky() {
    if (!m_level) m_level = Scenes::Find<level::TevikLevel>();
    auto sky = m_level ? m_level->BackgroundSky() : nullptr;
    if (!sky) return;
    Owner()->SetParent(sky->Owner());
    m_init = true;
}

void WaterMask::OnFrame() {
    if (!m_init) JoinSky();
    if (m_follow) Owner()->SetPosition(m_follow->Position() + m_offset);
}

COMPONENT(WaterMask);

}  // namespace game::mechanics
