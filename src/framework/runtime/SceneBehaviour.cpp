/*
 * Enters the component in the update manager's passes and takes it out again, with one flag per
 * pass that makes repeated calls harmless.
 */
#include "framework/runtime/SceneBehaviour.h"

#include "engine/core/Game.h"
#include "framework/runtime/UpdateManager.h"

namespace game::runtime {

using Phase = UpdateManager::UpdatePhase;

void SceneBehaviour::OnDestroyed() {
    // The update manager was given a plain pointer to this object, so both registrations must end
    // with it.
    UnregisterUpdate();
    UnregisterLateUpdate();
}

void SceneBehaviour::RegisterUpdate() {
    if (!std::exchange(m_updateRegistered, true)) UpdateManager::Register(Phase::Update, this);
}

void SceneBehaviour::RegisterHighPriorityUpdate() {
    // The flag is shared with RegisterUpdate: whichever comes first decides the priority, and
    // changing it takes UnregisterUpdate in between.
    if (!std::exchange(m_updateRegistered, true)) UpdateManager::RegisterHighPriority(Phase::Update, this);
}

void SceneBehaviour::UnregisterUpdate() {
    if (std::exchange(m_updateRegistered, false)) UpdateManager::Unregister(Phase::Update, this);
}

void SceneBehaviour::RegisterLateUpdate() {
    if (!std::exchange(m_lateUpdateRegistered, true)) UpdateManager::Register(Phase::LateUpdate, this);
}

void SceneBehaviour::RegisterHighPriorityLateUpdate() {
    if (!std::exchange(m_lateUpdateRegistered, true)) UpdateManager::RegisterHighPriority(Phase::LateUpdate, this);
}

void SceneBehaviour::UnregisterLateUpdate() {
    if (std::exchange(m_lateUpdateRegistered, false)) UpdateManager::Unregister(Phase::LateUpdate, this);
}

}  // namespace game::runtime
