// CompositeStateSwitcher: named looks of a piece of UI, authored by designers, chosen by code.
//   "CompositeStateSwitcher": { "stateChangers": [ "#Chest.SpriteStateComponentBase", "#Chest.ColorStateComponentBase"
//   ] }, "SpriteStateComponentBase": { "m_stateContainers": [ { "m_target": "#Icon", "m_states": [
//       { "m_stateName": "Locked", "m_stateData": { "Sprite": "art/icons/chest" } }, ... ] } ] }
//   m_looks->ChangeState("Locked");
// What can be changed, colours, sprites, texts, places, is in StateKinds.h.
#pragma once
#include "engine/scene/Entity.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::ui {

class StateContainerBase {  // It holds the states of one target.
public:
    virtual ~StateContainerBase() = default;
    virtual bool ChangeState(const std::string& newStateName) = 0;  // Returns false for an unknown name.
    virtual std::vector<std::string> GetStateNames() const = 0;
    virtual std::string GetTargetName() const = 0;  // "null" without one
    virtual Ref<Object> GetTarget() const = 0;
};

class StateBaseSceneComponent : public Component {  // It changes one kind of property of its targets.
public:
    virtual bool ChangeState(const std::string& newState) = 0;  // Returns true if all targets have it.
    virtual std::vector<StateContainerBase*> StateContainers() = 0;
};

class CompositeStateSwitcher : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;  // It adds the operation ChangeState(name).
    // Again only after another one, or when something was missing.
    void ChangeState(const std::string& state);
    const std::vector<std::string>& States();  // They are found once. UpdateStates looks again.

    void UpdateStates() { m_statesCache = GetStates(); }

    std::vector<std::string> GetStates() const;

    const std::vector<Ref<StateBaseSceneComponent>>& StateChangers() const { return m_stateChangers; }

private:
    std::vector<Ref<StateBaseSceneComponent>> m_stateChangers;
    std::vector<std::string> m_statesCache;
    std::optional<std::string> m_currentState;  // It has no value at first.
};

}  // namespace game::ui
