#include "framework/runtime/UpdateManager.h"

#include "engine/core/Game.h"
#include "engine/scene/Frame.h"

namespace game::runtime {

void UpdateManager::OnAwake() {
    SingletonSceneBehaviour::OnAwake();
    for (auto phase : {UpdatePhase::Update, UpdatePhase::LateUpdate})
        m_registeredBehaviours[phase].reserve(INITIAL_UPDATE_LIST_SIZE);
    Frame::Updates().Add(this, &UpdateManager::RunUpdate);
    Frame::LateUpdates().Add(this, &UpdateManager::RunLateUpdate);
}

void UpdateManager::OnDestroyed() {
    Frame::Updates().Remove(this, &UpdateManager::RunUpdate);
    Frame::LateUpdates().Remove(this, &UpdateManager::RunLateUpdate);
    SingletonSceneBehaviour::OnDestroyed();
}

UpdateManager::List* UpdateManager::Find(UpdatePhase phase) {
    auto manager = Instance();
    return manager ? &manager->m_registeredBehaviours[phase] : nullptr;
}

void UpdateManager::Register(UpdatePhase phase, SceneBehaviour* behaviour) {
    if (auto* list = Find(phase)) list->push_back(behaviour);
}

void UpdateManager::RegisterHighPriority(UpdatePhase phase, SceneBehaviour* behaviour) {
    if (auto* list = Find(phase)) list->insert(list->begin(), behaviour);
}

void UpdateManager::Unregister(UpdatePhase phase, SceneBehaviour* behaviour) {
    auto* list = HasInstance() ? Find(phase) : nullptr;  // The end of the game makes no new manager.
    if (!list) return;
    auto it = std::find_if(list->begin(), list->end(), [&](auto& b) { return b.Raw() == behaviour; });
    if (it != list->end()) list->erase(it);
}

bool UpdateManager::IsRegistered(UpdatePhase phase, SceneBehaviour* behaviour) {
    auto* list = HasInstance() ? Find(phase) : nullptr;
    return list && std::any_of(list->begin(), list->end(), [&](auto& b) { return b.Raw() == behaviour; });
}

void UpdateManager::UpdateBehaviours(UpdatePhase phase) {
    auto& list = m_registeredBehaviours[phase];
    bool gone = false;
    // By index, since the calls change the list: one appended now still runs in this pass, and one that takes itself
    // out lets the next miss a frame.
    for (std::size_t i = 0; i < list.size(); ++i) {
        auto behaviour = list[i];
        if (!behaviour) {
            gone = true;
            continue;
        }
        Guarded(behaviour->Class().Name().c_str(), [&] {
            if (phase == UpdatePhase::Update)
                behaviour->OnUpdate();
            else
                behaviour->OnLateUpdate();
        });
    }
    if (gone) std::erase_if(list, [](auto& b) { return !b; });
}

COMPONENT(UpdateManager);

}  // namespace game::runtime
