/*
 * Brings a key that has left the level back to a spawn point of the current screen, once the
 * opening camera scroll is over.
 */
#include "core/mechanics/locks/Key.h"

#include "core/level/root/TevikLevel.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/scene/Scene.h"

namespace game::mechanics {

void Key::Describe(Fields& f) { f("m_checkFrequency", m_checkFrequency); }

void Key::OnEnabled() {
    RegisterLateUpdate();
    m_level = Scenes::Find<level::TevikLevel>();
}

void Key::OnDisabled() { UnregisterLateUpdate(); }

void Key::OnLateUpdate() {
    m_timer += Time::Delta();
    // The timer is not reset, so after the first wait the bounds are checked in every frame.
    // Frames during the opening scroll still add to it.
    if (m_timer <= m_checkFrequency || !m_level || !m_level->LevelCamera()->PrelevelScrollComplete()) return;
    if (!m_level->IsSceneObjectOutOfBounds(Owner(), /*allowBelow=*/false)) return;
    // The screen is read once, so that position and force belong to the same one.
    int screen = m_level->LevelCamera()->CurrentSpawnScreen();
    DisconnectWhenMovingToGameArea(m_level);  // A chain would pull it back out.
    Owner()->SetPosition(m_level->Spawner()->GetSpawnPosition(screen, /*spawnPoint=*/0));
    m_level->Spawner()->ApplySpawnForce(Owner(), screen, /*spawnPoint=*/-1);
}

void Key::DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>& level) {
    // The level may be null, and then the links stay as they are.
    if (level) level->UnlinkObjectFromChains(Owner());
}

COMPONENT(Key);

}  // namespace game::mechanics
