/*
 * Tests references, object lifetime, delegates and signals, mostly with one small class that
 * counts its calls and reports its own destruction. An object ends either when its last reference
 * goes or when it is marked destroyed and then swept. Calls through delegates and signals are
 * checked by the sums and letters they leave behind.
 */
#include "Support.h"

namespace game {
namespace {

struct Shape {
    virtual ~Shape() = default;
    virtual int Sides() = 0;
};

class Square : public Object, public Shape {
public:
    explicit Square(int* ended = nullptr) : m_ended(ended) {}

    ~Square() override {
        // The counter lives in the test, so it can still be read after the object is gone.
        if (m_ended) ++*m_ended;
    }

    int Sides() override { return 4; }

    void Count(int n) { sum += n; }

    void Once() { ++sum; }

    Task<int> Later() {
        co_await NextFrame();
        co_return sum;
    }

    int sum = 0;

private:
    int* m_ended;
};

class RefTest : public GameTest {};

TEST_F(RefTest, PlainObjectsAreSharedAndOwnedOnesEndWithTheirOwner) {
    int ended = 0;
    auto plain = New<Square>(&ended);
    // Both references share one object through different types, so dropping the first one leaves
    // it alive.
    Ref<Shape> shape = plain;
    plain = nullptr;
    EXPECT_EQ(shape->Sides(), 4);
    shape = nullptr;
    EXPECT_EQ(ended, 1);

    auto owned = New<Square>(&ended);
    SetOwned(owned.GetCell());
    shape = owned;
    MarkDestroyed(owned.GetCell());
    // After marking, the reference already compares as null although the object can still be
    // called. Only the sweep deletes it, and from then on a call throws.
    EXPECT_FALSE(shape);
    EXPECT_TRUE(shape == nullptr);
    EXPECT_EQ(shape->Sides(), 4);  // It lives until the frame ends.
    SweepDestroyed();
    EXPECT_EQ(ended, 2);
    EXPECT_THROW(shape->Sides(), NullReferenceError);
    EXPECT_THROW(Ref<Shape>()->Sides(), NullReferenceError);

    plain = New<Square>(&ended);  // Nobody owns it, yet it can be destroyed.
    MarkDestroyed(plain.GetCell());
    plain = nullptr;
    SweepDestroyed();
    // The count rises by just one, so losing the last reference and being swept do not destroy the
    // object twice.
    EXPECT_EQ(ended, 3);
}

TEST_F(RefTest, AnAsyncMemberKeepsItsObjectInMemory) {
    int ended = 0;
    auto square = New<Square>(&ended);
    auto task = square->Later();
    // The member function is suspended and reads the sum only in the next frame, so it returns
    // this 7 and not the earlier 0.
    square->sum = 7;
    square = nullptr;
    EXPECT_EQ(ended, 0);
    RunFrames(1);
    EXPECT_EQ(task.Result(), 7);
    EXPECT_EQ(ended, 1);
}

TEST_F(RefTest, DelegatesCompareByReceiverAndFunction) {
    auto a = New<Square>(), b = New<Square>();
    Actions<int> changed;
    changed.Add(a, &Square::Count);
    // The same pair may be added twice and is then called twice: 2 + 2 = 4. Removing it takes away
    // one entry, so the next call adds 1 and makes 5.
    changed.Add(a, &Square::Count);
    changed.Add(b, &Square::Count);
    changed(2);
    EXPECT_EQ(a->sum, 4);
    changed.Remove(a, &Square::Count);
    auto token = changed.Add([&](int n) { b->sum += 100 * n; });
    changed(1);
    EXPECT_EQ(a->sum, 5);
    // The sum is 2 from the first call, then 1 from Count and 100 from the lambda.
    EXPECT_EQ(b->sum, 103);
    token.Dispose();
    // Disposing a second time must do nothing, and above all not remove the other handler of b.
    token.Dispose();
    changed(1);
    EXPECT_EQ(b->sum, 104);
}

struct Moved {
    int steps = 0;
};

TEST_F(RefTest, SignalsRunDataHandlersFirstAndNeverSeeAChangedList) {
    auto square = New<Square>();
    std::string order;
    Signals::Connect<Moved>([&] { order += "n"; });
    Signals::Connect<Moved>([&](Moved& m) {
        order += "d";
        m.steps++;
        Signals::Connect<Moved>([&](Moved*) { order += "x"; });  // It receives the next signal.
    });
    Signals::Connect<Moved>(square.Ptr(), &Square::Once);
    Moved moved{1};
    Signals::Send(moved);
    // The handler that takes the data runs first although it was connected second. The one it
    // connects while the signal is being sent does not run yet, so there is no "x".
    EXPECT_EQ(order, "dn");
    EXPECT_EQ(moved.steps, 2);
    EXPECT_EQ(square->sum, 1);
    EXPECT_TRUE(Signals::CheckConnected<Moved>(square.Ptr(), &Square::Once));
    Signals::Disconnect<Moved>(square.Ptr(), &Square::Once);
    EXPECT_THROW(Signals::Send<Moved>(), NullReferenceError);  // A handler wants the data.
    EXPECT_EQ(square->sum, 1);
}

}  // namespace
}  // namespace game
