/*
 * Checks which callbacks the operations of a state stack make, and in what order. Push gives a
 * state callbacks that append a sign and the state's name to m_calls, so a whole operation can be
 * compared as one string.
 */
#include "audio/scene/StateStack.h"

#include "Support.h"

namespace game::audio {
namespace {

class StateStackTest : public GameTest {
protected:
    // The calls are noted as + for pushed, ( for interrupted, ) for resumed and - for dropped.
    void Push(const std::string& name) {
        // Copies the name and the sign, since the callbacks run long after Push has returned.
        auto note = [=, this](const char* sign) { return [=, this] { m_calls += sign + name; }; };
        m_stack.Push(New<StateStack::State>(StateStack::State{.Name = name,
                                                              .WhenPushed = note("+"),
                                                              .WhenInterrupted = note("("),
                                                              .WhenResumed = note(")"),
                                                              .WhenDropped = note("-")}));
    }

    StateStack m_stack;
    std::string m_calls;
};

TEST_F(StateStackTest, EachOperationTellsTheRightStatesInOrder) {
    // Each row starts from A, B, C, D with D on top, and gives the calls and the count afterwards.
    // SwitchTo("B") drops D and C and resumes only B, leaving two. SwitchTo of the unknown E
    // interrupts D and leaves five states.
    const std::tuple<std::function<void()>, const char*, std::size_t> cases[] = {
        {[&] { Push("E"); }, "(D+E", 5},
        {[&] { m_stack.Pop(); }, "-D)C", 3},
        {[&] { m_stack.DropStateAndStatesAboveIt("B"); }, "-D-C-B)A", 1},
        {[&] { m_stack.DropOnly("B"); }, "-B", 3},
        {[&] { m_stack.SwitchTo("B"); }, "-D-C)B", 2},
        {[&] { m_stack.SwitchTo("D"); }, ")D", 4},
        {[&] { m_stack.SwitchTo("E"); }, "(D", 5},
        {[&] { m_stack.DropUntil("E"); }, "", 4},
        {[&] { m_stack.DropStateAndStatesAboveIt("E"); }, "", 4},
    };
    for (auto& [operation, calls, count] : cases) {
        m_stack = {};
        for (auto name : {"A", "B", "C", "D"}) Push(name);
        m_calls.clear();
        operation();
        EXPECT_EQ(m_calls, calls);
        EXPECT_EQ(m_stack.Count(), count) << calls;
    }
}

TEST_F(StateStackTest, AnUpdateCountsTimeAndSurvivesACallbackThatPops) {
    auto below = m_stack.Push("A"), top = m_stack.Push("B");
    below->WhenUpdated = [&](bool) { m_stack.Pop(); };
    // A is updated first and pops B, yet B still gets its update, now with isTop false. The time
    // on top goes to B, which was on top when the update began.
    top->WhenUpdated = [&](bool isTop) { m_calls += isTop ? "top" : "gone"; };
    m_stack.Update(0.5f);
    EXPECT_EQ(m_calls, "gone");
    EXPECT_EQ(std::tuple(below->LifeTimeSeconds, below->TopTimeSeconds, top->TopTimeSeconds),
              std::tuple(0.5f, 0, 0.5f));
}

}  // namespace
}  // namespace game::audio
