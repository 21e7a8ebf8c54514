#include "engine/ui/Button.h"
#include "framework/ui/WidgetFixture.h"
#include "framework/ui/controls/Blockers.h"
#include "framework/ui/controls/ControlBase.h"

namespace game::ui {

namespace {

using ControlBaseTest = WidgetTest;

struct Score {
    std::string name;
};

class ScoreControl : public ModelControlBase<Score> {
public:
    void OnAwake() override {
        Watch(OnDestroyTokenSource, OnDestroyDisposables, "life");
        Watch(OnDisableTokenSource, OnDisableDisposables, "enabled");
    }

    void OnModelUpdate(const Ref<Score>& model) override {
        *log += " show " + model->name;
        Watch(OnModelTokenSource, OnModelDisposables, model->name);
    }

    std::shared_ptr<std::string> log = std::make_shared<std::string>();

private:
    void Watch(const CancelSource& source, signals::CompositeDisposable& disposables, const std::string& name) {
        source.Token().OnCancel([log = log, name] { *log += " cancel " + name; });
        disposables.Add(Token([log = log, name] { *log += " dispose " + name; }));
    }
};

TEST_F(ControlBaseTest, EachLifetimeEndsOnlyItsOwnWork) {
    auto control = Entity::Make("Score")->Add<ScoreControl>();
    auto take = [log = control->log] { return std::exchange(*log, ""); };
    control->SetModel(New<Score>(Score{"a"}));
    control->SetModel(New<Score>(Score{"b"}));
    EXPECT_EQ(take(), " show a cancel a dispose a show b");
    control->SetEnabled(false);
    control->SetEnabled(true);
    EXPECT_EQ(take(), " cancel enabled dispose enabled");
    DestroyNow(control->Owner());
    EXPECT_EQ(take(), " cancel life dispose life cancel b dispose b");
}

TEST_F(ControlBaseTest, AModelEndsWithAControlThatNeverAwoke) {
    auto hidden = Entity::Make("Hidden");
    hidden->SetActive(false);
    auto control = Entity::Make("Score", hidden)->Add<ScoreControl>();
    control->SetModel(New<Score>(Score{"a"}));
    DestroyNow(hidden);
    EXPECT_EQ(*control->log, " show a cancel a dispose a");
}

TEST_F(ControlBaseTest, UnblockingRestoresEveryRaycasterEvenAnInactiveOne) {
    int clicks = 0;
    Box("Button", {}, {200, 200})->Add<Button>()->OnClick().Add([&] { ++clicks; });
    auto switchedOff = Entity::Make("Off")->Add<Raycaster>();
    switchedOff->SetEnabled(false);

    InteractionBlocker blocker;
    blocker.BlockInteractions(true);
    blocker.BlockInteractions(true);
    Tap({});
    EXPECT_EQ(clicks, 0);
    canvas->Owner()->SetActive(false);
    blocker.BlockInteractions(false);
    canvas->Owner()->SetActive(true);
    Tap({});
    EXPECT_EQ(clicks, 1);
    EXPECT_FALSE(switchedOff->IsEnabled());

    Make<TouchBlocker>(R"({"rect": {"to": "fill"}, "TouchBlocker": {}})");
    Tap({});
    EXPECT_EQ(clicks, 1);
}

TEST_F(ControlBaseTest, SortingComponentsSetTheOrderOfTheirRenderer) {
    Make<Image>(R"({"children": [
        {"name": "Target", "Image": {"order": 10}},
        {"name": "Follower", "Image": {"order": 99}, "SortingOrderOffset": {"OffsetFromTarget": "#Target", "Offset": 2}},
        {"name": "Alone", "Image": {"order": 5}, "SortingOrderOffset": {"Offset": 2}},
        {"name": "Fixed", "Image": {}, "Sorting": {"m_layer": "Popup", "m_order": 4}}]})");
    RunFrames(1);
    EXPECT_EQ(Part<Image>("Follower")->Order(), 12);
    EXPECT_EQ(Part<Image>("Alone")->Order(), 7);
    EXPECT_EQ(Part<Image>("Fixed")->Order(), 4);
    EXPECT_NE(Part<Image>("Fixed")->SortingLayer(), Part<Image>("Alone")->SortingLayer());
}

}  // namespace
}  // namespace game::ui
