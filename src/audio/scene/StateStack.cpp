/*
 * Keeps the states in a vector, bottom first, and calls their callbacks as they are pushed,
 * covered, uncovered and dropped. Names are resolved once to the topmost match, and from then on
 * the state itself is followed. Removal calls WhenDropped before erasing and searches again
 * afterwards, because positions found earlier may no longer hold.
 */
#include "audio/scene/StateStack.h"

namespace game::audio {
namespace {

using State = StateStack::State;

// A null state or an unset callback is skipped, so callers can pass the Top() of an empty stack.
void Call(const Ref<State>& state, Action<> State::* callback) {
    if (state && (*state).*callback) ((*state).*callback)();
}

}  // namespace

bool StateStack::Contains(const Ref<State>& state) const { return std::count(m_stack.begin(), m_stack.end(), state); }

bool StateStack::Contains(const std::string& name) const { return !!FindTopmost(name); }

bool StateStack::Contains(const std::string& name, const Ref<StateContent>& content) const {
    return std::ranges::any_of(m_stack, [&](auto& state) { return state->Name == name && state->Content == content; });
}

Ref<State> StateStack::FindTopmost(const std::string& name) const {
    auto found = std::find_if(m_stack.rbegin(), m_stack.rend(), [&](auto& state) { return state->Name == name; });
    return found == m_stack.rend() ? nullptr : *found;
}

Ref<State> StateStack::Push(Ref<State> state) {
    auto previous = Top();
    m_stack.push_back(state);
    // The new state is already on top when the previous one hears of the interruption.
    Call(previous, &State::WhenInterrupted);
    Call(state, &State::WhenPushed);
    return state;
}

Ref<State> StateStack::Push(std::string name, Ref<StateContent> content, Action<> whenPushed) {
    return Push(New<State>(State{.Name = std::move(name), .Content = content, .WhenPushed = whenPushed}));
}

// The state is told while it is still on top. Its callback may push another one, so it is then looked up again.
void StateStack::DropTop() {
    auto top = Top();
    Call(top, &State::WhenDropped);
    // The search runs from the top, so if a state is on the stack twice, the upper entry goes. A
    // reverse iterator's base lies one past its element, hence std::prev.
    if (auto found = std::find(m_stack.rbegin(), m_stack.rend(), top); found != m_stack.rend())
        m_stack.erase(std::prev(found.base()));
}

// States dropped on the way are not resumed in between. The target is checked in each round, since
// a callback may remove it.
void StateStack::DropAbove(const Ref<State>& state) {
    while (Contains(state) && Top() != state) DropTop();
}

void StateStack::Pop() {
    DropTop();
    Call(Top(), &State::WhenResumed);
}

void StateStack::DropStateAndStatesAboveIt(const std::string& lastDroppedStateName) {
    auto target = FindTopmost(lastDroppedStateName);
    DropAbove(target);
    DropOnly(target);
}

void StateStack::DropOnly(Ref<State> droppedState) {
    if (!Contains(droppedState)) return;
    if (droppedState == Top()) return Pop();
    // Below the top, nothing is uncovered, so no state is resumed.
    Call(droppedState, &State::WhenDropped);
    if (auto found = std::find(m_stack.begin(), m_stack.end(), droppedState); found != m_stack.end())
        m_stack.erase(found);
}

void StateStack::DropOnly(const std::string& droppedStateName) { DropOnly(FindTopmost(droppedStateName)); }

// WhenResumed is called even if the state was on top already.
void StateStack::DropUntil(Ref<State> resumedState) {
    DropAbove(resumedState);
    if (Contains(resumedState)) Call(resumedState, &State::WhenResumed);
}

void StateStack::DropUntil(const std::string& resumedStateName) { DropUntil(FindTopmost(resumedStateName)); }

// When the name is found, content and whenPushed are ignored.
Ref<State> StateStack::SwitchTo(const std::string& name, Ref<StateContent> content, Action<> whenPushed) {
    if (Contains(name))
        DropUntil(name);
    else
        Push(name, content, whenPushed);
    return Top();
}

void StateStack::Update(float deltaTimeInSeconds) {
    for (auto& state : m_stack) state->LifeTimeSeconds += deltaTimeInSeconds;
    if (auto top = Top()) top->TopTimeSeconds += deltaTimeInSeconds;
    // Callbacks may change the stack, so the loop runs over a copy. A state dropped during the
    // round is still updated in it.
    for (auto& state : std::vector(m_stack))
        if (state->WhenUpdated) state->WhenUpdated(state == Top());
}

}  // namespace game::audio
