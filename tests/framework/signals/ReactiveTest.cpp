#include "framework/signals/Reactive.h"

#include "Support.h"

namespace game::signals {
namespace {

class ReactiveTest : public GameTest {};

TEST_F(ReactiveTest, APropertyTellsOnlyRealChanges) {
    ReactiveActionProperty<int> coins(5);
    std::vector<int> heard;
    coins.Subscribe([&](int n) {
        heard.push_back(n);
        heard.push_back(coins.Value());
    });
    coins.SetValue(5);
    coins.SetValue(7);
    coins.Invoke(9);
    EXPECT_EQ(heard, (std::vector{7, 7, 9, 7}));
    ReactiveActionProperty<int> tens(10, [](const int& a, const int& b) { return a / 10 == b / 10; });
    tens.SetValue(12);
    EXPECT_EQ(tens.Value(), 10);
}

TEST_F(ReactiveTest, AnAdapterServesItsLastObserverAndTasks) {
    ReactiveActionEvent<int> event;
    std::string log;
    auto adapter = event.AsObservable();
    adapter->Subscribe([&](int) { log += 'a'; });
    adapter->Subscribe([&](int) { log += 'b'; })->Dispose();
    event.Invoke(1);
    EXPECT_EQ(log, "a");

    auto second = event.AsObservable();
    CancelSource source;
    auto task = second->AsTask(source.Token());
    event.Invoke(1);
    EXPECT_FALSE(task.IsDone());
    RunFrames(4);
    EXPECT_EQ(task.Status(), TaskStatus::Succeeded);
    auto cancelled = second->AsTask(source.Token());
    source.Cancel();
    RunFrames(1);
    EXPECT_EQ(cancelled.Status(), TaskStatus::Cancelled);
    EXPECT_EQ(second->AsTask(source.Token()).Status(), TaskStatus::Succeeded);
}

TEST_F(ReactiveTest, DisposablesEndTogetherInOrder) {
    struct Item : Object, IDisposable {
        Item(std::string& l, char n) : log(l), name(n) {}

        void Dispose() override { log += name; }

        std::string& log;
        char name;
    };

    std::string log;
    CompositeDisposable all;
    auto a = New<Item>(log, 'a'), b = New<Item>(log, 'b'), c = New<Item>(log, 'c');
    all.Add(a);
    all.Add(b);
    all.Add(c);
    EXPECT_TRUE(all.Remove(b));
    EXPECT_FALSE(all.Remove(b));
    all.Dispose();
    all.Dispose();
    all.Add(b);
    EXPECT_EQ(log, "bacb");
    EXPECT_EQ(all.Count(), 0);
    EXPECT_THROW(all.Add(Ref<IDisposable>()), ArgumentError);
}

TEST_F(ReactiveTest, ATimedWaitReportsItsProgressToTheEnd) {
    std::vector<float> told;

    struct Host : Component {
        Routine Fade(std::vector<float>* told) {
            co_await WaitUntilTime0_1(0.1f, [told](float t) { told->push_back(t); });
            co_await WaitUntilTime1_0(0.05f, Curve::Linear(0, 0, 1, 10), [told](float t) { told->push_back(t); });
        }
    };

    auto host = Entity::Make("Host")->Add<Host>();
    host->StartRoutine(host->Fade(&told));
    RunFrames(12);
    ASSERT_GE(told.size(), 8u);
    EXPECT_NEAR(told[0], 0.2f, 1e-4);
    EXPECT_GE(told[5], 1);
    EXPECT_NEAR(told[6], 6, 1e-3);
    EXPECT_EQ(told.back(), 0);
    EXPECT_THROW(WaitUntilTime0_1(Action<float>()), ArgumentError);
}

}  // namespace
}  // namespace game::signals
