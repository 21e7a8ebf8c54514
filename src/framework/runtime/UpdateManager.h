// UpdateManager: calls the registered components, one list for each phase of the frame, in their order.
#pragma once
#include "framework/runtime/Singleton.h"

namespace game::runtime {

class UpdateManager : public SingletonSceneBehaviour<UpdateManager, SingletonScopeGame> {
public:
    ENUM_MEMBER(UpdatePhase, Update, LateUpdate)
    static constexpr int INITIAL_UPDATE_LIST_SIZE = 128;

    // While the application quits these do nothing.
    static void Register(UpdatePhase phase, SceneBehaviour* behaviour);
    static void RegisterHighPriority(UpdatePhase phase, SceneBehaviour* behaviour);
    static void Unregister(UpdatePhase phase, SceneBehaviour* behaviour);
    static bool IsRegistered(UpdatePhase phase, SceneBehaviour* behaviour);

    void OnAwake() override;
    void OnDestroyed() override;

private:
    using List = std::vector<Ref<SceneBehaviour>>;  // Destroyed ones may remain until the next pass.
    static List* Find(UpdatePhase phase);

    void RunUpdate() { UpdateBehaviours(UpdatePhase::Update); }

    void RunLateUpdate() { UpdateBehaviours(UpdatePhase::LateUpdate); }

    void UpdateBehaviours(UpdatePhase phase);
    std::map<UpdatePhase, List> m_registeredBehaviours;
};

}  // namespace game::runtime
