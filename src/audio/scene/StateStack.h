// StateStack: layers audio moods on top of each other, such as a menu over the level and a pause over both.
// It only keeps order and time. What a state does is in its callbacks, which may change the stack themselves.
#pragma once
#include "engine/core/Game.h"

namespace game::audio {

class StateContent : public Object {};  // The base of what a state carries. Contents are compared by identity.

class StateStack {
public:
    struct State {
        std::string Name;
        Ref<StateContent> Content;
        Action<> WhenPushed, WhenInterrupted, WhenResumed, WhenDropped;
        Action<bool> WhenUpdated;  // It is told whether the state is on top.
        float TopTimeSeconds = 0, LifeTimeSeconds = 0;
    };

    std::size_t Count() const { return m_stack.size(); }

    Ref<State> Top() const { return m_stack.empty() ? nullptr : m_stack.back(); }

    Ref<State> Get(std::size_t index) const { return m_stack.at(index); }  // Index 0 is the bottom.

    bool Contains(const Ref<State>& state) const;
    bool Contains(const std::string& name) const;
    bool Contains(const std::string& name, const Ref<StateContent>& content) const;

    Ref<State> Push(Ref<State> state);
    Ref<State> Push(std::string name, Ref<StateContent> content = nullptr, Action<> whenPushed = nullptr);
    void Pop();

    // A name means the topmost state of that name. A state that is not on the stack is ignored.
    void DropStateAndStatesAboveIt(const std::string& lastDroppedStateName);
    void DropOnly(Ref<State> droppedState);
    void DropOnly(const std::string& droppedStateName);
    void DropUntil(Ref<State> resumedState);
    void DropUntil(const std::string& resumedStateName);
    // Returns to the state of that name, or pushes a new one when there is none.
    Ref<State> SwitchTo(const std::string& name, Ref<StateContent> content = nullptr, Action<> whenPushed = nullptr);

    void Update(float deltaTimeInSeconds);

private:
    Ref<State> FindTopmost(const std::string& name) const;
    void DropTop();
    void DropAbove(const Ref<State>& state);

    std::vector<Ref<State>> m_stack;
};

}  // namespace game::audio
