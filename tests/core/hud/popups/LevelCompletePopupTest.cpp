#include "core/hud/popups/LevelCompletePopup.h"

#include "foundation/records/Tokens.h"
#include "shared/FakeEvents.h"
#include "shared/contracts/ICoreEvents.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/parameters/LossAversionPriority.h"
#include "shared/ui/popups/PopupFixture.h"

namespace game::events {
class ReverOzuzEvent;
}

namespace game::hud {
namespace {

using namespace contracts;

// The wager and the river rush both want to show a popup after the level.
template <class Hook> struct EventWithPopup : Object, Hook {
    Action<Action<bool>> show;

    bool NeedsLevelCompleteInteraction() override { return static_cast<bool>(show); }

    void ShowEventPopup(Action<bool> onComplete) override { show(onComplete); }

    Ref<events::CoreEventState> GetEventState(const std::string&) override { return nullptr; }
};

struct Wager : EventWithPopup<IWagerCoreEvent> {
    void SubmitScore(const std::string&) override {}

    void KeepGoing(const std::string&) override {}

    int GetCurrentPlayerLeaderboardScore(const Ref<IEvent>&) override { return 0; }

    bool IsCastleEvent() override { return false; }

    void SetWagerEventLevelScore(const std::vector<Ref<records::TokenInfo>>&) override {}

    bool NeedsLossAversionAnimation() override { return false; }
};

struct RiverRush : EventWithPopup<IReverOzuzCoreEvent> {
    bool ShouldShowPopupAfterFailure() override { return false; }

    void SendEventActionAnalytics(const std::string&, const std::string&, int) override {}

    void FailEventRound() override {}
};

struct Events : FakeEventQuery {
    std::map<std::string, double> hoursLeft;

    Events() { running[&KeyName<events::ReverOzuzEvent>] = New<FakeEvent>("river"); }

    Ref<IEvent> GetActiveEvent(std::optional<records::EventType>) override { return New<FakeEvent>("wager"); }

    double GetTimeLeft(const Ref<IEvent>& event) override { return hoursLeft[event->Id()] * 3600; }
};

class LevelCompletePopupTest : public PopupFixture {
protected:
    void BindFakes(Container& c) override {
        c.Instance<IWagerCoreEvent>(wager.As<IWagerCoreEvent>());
        c.Instance<IReverOzuzCoreEvent>(river.As<IReverOzuzCoreEvent>());
        c.Instance<IEventQuery>(events.As<IEventQuery>());
    }

    Action<Action<bool>> PopupNamed(const std::string& name) {
        return [this, name](Action<bool> onComplete) {
            log += name + " ";
            closeEventPopup = onComplete;
        };
    }

    Ref<LevelCompletePopup> Show() {
        auto popup = ui::PopupHost::Show<LevelCompletePopup>();
        popup->SetEventTokenBonus({}, /*firstTry=*/true);
        popup->CloseCallback().Add(Note("leave"));
        return popup;
    }

    Ref<Wager> wager = New<Wager>();
    Ref<RiverRush> river = New<RiverRush>();
    Ref<Events> events = New<Events>();
    Action<bool> closeEventPopup;
};

TEST_F(LevelCompletePopupTest, TheBackKeyAndTheEndOfTheShowLeaveOnlyOnce) {
    auto popup = Show();
    popup->RaiseEndOfSequence().Add(Note("end"));
    popup->BackButtonPress();
    app->Run(6);
    EXPECT_EQ(log, "leave end ");
}

TEST_F(LevelCompletePopupTest, WithoutTapToContinueAnEarlyTouchDoesNotSkip) {
    ChangeParameters()->tapToContinue = false;
    auto popup = Show();
    app->Run(0.2f);
    app->Tap({270, 480});
    EXPECT_FALSE(popup->Skip());
    app->Run(0.6f);
    app->Tap({270, 480});
    EXPECT_EQ(log, "leave ");
}

TEST_F(LevelCompletePopupTest, EventPopupsComeOneByOneAndAnEventThatEndsSoonComesFirst) {
    app->Run(0.1f);  // The platform reports its configuration first.
    Service<records::LossAversionPriorityConfig>()->Data().LossAversionPriorityData = {{"Wager"}, {"ReverOzuz"}};
    wager->show = PopupNamed("wager");
    river->show = PopupNamed("river");
    for (auto [riverHours, expected] : {std::pair(48.0, "wager river leave "), {0.5, "river wager leave "}}) {
        log.clear();
        events->hoursLeft = {{"wager", 72}, {"river", riverHours}};
        auto popup = Show();
        popup->BackButtonPress();
        app->Run(6);
        EXPECT_EQ(std::ranges::count(log, ' '), 1) << "The end of the show must not open a second popup.";
        std::exchange(closeEventPopup, {})(true);
        std::exchange(closeEventPopup, {})(true);
        EXPECT_EQ(log, expected);
        popup->CloseImmediate();
    }
}

TEST_F(LevelCompletePopupTest, TheWayOnResumesWhenABannerSequenceEnds) {
    wager->show = PopupNamed("wager");
    Show();
    Signals::Send(EventBannerRewardSequence{/*EventRewardSequenceOngoing=*/true});
    app->Run(6);
    EXPECT_EQ(log, "");
    Signals::Send(EventBannerRewardSequence{/*EventRewardSequenceOngoing=*/false});
    EXPECT_EQ(log, "wager ");
}

}  // namespace
}  // namespace game::hud
