/*
 * Drives buttons, toggles, sliders, bars and input fields through simulated touches and keys, and
 * checks their values, looks and notifications. Make places a control of 200 by 100 design pixels,
 * reads its settings from JSON and runs one frame, so that it is ready for input when a test gets
 * it. Most tests then compare what listeners were told with the state of the control, since a
 * silent or refused change must not reach them.
 */
#include "UiFixture.h"
#include "engine/scene/Assets.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Slider.h"
#include "engine/ui/SmoothBar.h"
#include "engine/ui/Toggle.h"

namespace game {
namespace {

class ControlTest : public UiTest {
protected:
    // The settings go through the component's own Describe after it was added, so C needs defaults
    // that work for whatever the JSON leaves out.
    template <class C> Ref<C> Make(Vec2 at, const char* settings = "{}") {
        auto control = Box("Control", at, {200, 100})->Add<C>();
        const Json json = Json::Parse(settings);
        Fields f(json);
        control->Describe(f);
        RunFrames(1);
        return control;
    }
};

TEST_F(ControlTest, AButtonTellsItsListenersWhileAllowed) {
    auto button = Make<Button>({});
    auto group = canvas->Owner()->Add<CanvasGroup>();
    int clicks = 0;
    button->OnClick().Add([&] { ++clicks; });
    Tap({});
    EXPECT_EQ(clicks, 1);
    button->SetInteractable(false);
    Tap({});
    button->SetInteractable(true);
    group->SetInteractable(false);
    // The button itself is allowed again, but the group above it is not, and both must agree. The
    // lock holds for Click from code as well as for touches.
    EXPECT_EQ(button->State(), ControlState::Disabled);
    Tap({});
    button->Click();
    EXPECT_EQ(clicks, 1);
    group->SetInteractable(true);
    button->Click();
    EXPECT_EQ(clicks, 2);
}

TEST_F(ControlTest, APressIsFeltWhileTheGameStandsStill) {
    auto button = Make<Button>({}, R"({"pressedScale": 0.5, "colors": {"pressed": "#808080", "seconds": 0.1}})");
    auto& e = *button->OwnerPtr();
    e.SetLocalScale(2);
    Time::SetScale(0);
    // At scale 2 the button reaches 200 to each side, so 190 is inside. Pressed, it shrinks to
    // half of its own scale and reaches only 100, yet the press must last.
    Press({190, 0});  // It is near the edge. The shrinking button must not slip from under the finger.
    RunFrames(10);
    EXPECT_EQ(e.LocalScale(), Vec2(1, 1));
    EXPECT_NEAR(button->Target()->Shade().r, 0.5f, 0.01f);
    EXPECT_TRUE(button->IsPressed());
    Release();
    RunFrames(30);
    EXPECT_EQ(e.LocalScale(), Vec2(2, 2));
    EXPECT_EQ(button->Target()->Shade().r, 1);
    Press({});
    RunFrames(2);
    // Switching off in the middle of a press must restore the scale at once, as no frame runs
    // before the check. Otherwise the shrunken scale could be taken for the button's own one
    // later.
    e.SetActive(false);
    EXPECT_EQ(e.LocalScale(), Vec2(2, 2));
    e.SetActive(true);
    EXPECT_FALSE(button->IsPressed());
    Time::SetScale(1);
}

TEST_F(ControlTest, OnlyALockThatLastsIsShown) {
    auto button = Make<Button>({}, R"({"colors": {"disabled": "#000000"}})");
    button->SetInteractable(false);
    // The colour waits before it changes, so a short lock causes no flicker.
    RunFrames(10);  // A popup that opens locks its buttons for this time.
    EXPECT_EQ(button->Target()->Shade(), Color());
    button->SetInteractable(true);
    RunFrames(30);
    EXPECT_EQ(button->Target()->Shade(), Color());
    button->SetInteractable(false);
    RunFrames(30);
    EXPECT_EQ(button->Target()->Shade(), Color(0, 0, 0, 1));
}

TEST_F(ControlTest, AuthoredClicksStayWhenListenersGo) {
    struct Counter : Component {
        void Describe(Fields& f) override { f.Operation("Count", this, &Counter::Count); }

        void Count(int by) { count += by; }

        int count = 0;
    };

    COMPONENT(Counter);
    // The delimiter ~ is needed because the operation with its argument contains )" and would end
    // a plain raw string. The Counter sits on the parent, and the operations of both children
    // reach it there.
    auto made = Instantiate(Assets::Template("test/button", Json::Parse(R"~({
        "Counter": {}, "rect": {"size": [10, 10]}, "children": [
            { "name": "Play", "rect": {"size": [10, 10]}, "Button": { "onClick": ["Counter.Count(3)"] } },
            { "name": "Volume", "Slider": { "most": 9, "onChanged": ["Counter.Count"] } }]})~")),
                            canvas->Owner());
    auto button = made->FindInChildren<Button>();
    button->OnClick().Add([&] { made->Find<Counter>()->count += 100; });
    // Clear drops only listeners added in code. The click then adds 3 from the template, but not
    // the 100.
    button->OnClick().Clear();
    button->Click();
    EXPECT_EQ(made->Find<Counter>()->count, 3);
    made->FindInChildren<Slider>()->SetValue(4);  // Its operation gets the value.
    EXPECT_EQ(made->Find<Counter>()->count, 7);
}

TEST_F(ControlTest, OneToggleOfAGroupIsOn) {
    auto group = canvas->Owner()->Add<ToggleGroup>();
    std::vector<Ref<Toggle>> toggles;
    std::string log;
    for (float y : {-200.0f, 0.0f, 200.0f}) {
        auto e = Box("Toggle", {0, y}, {200, 100});
        // The entity is off while the toggle is set up, so the toggle already knows its group when
        // it first becomes active.
        e->SetActive(false);
        auto toggle = e->Add<Toggle>();
        toggle->SetGroup(group);
        e->SetActive(true);
        auto name = std::to_string(toggles.size());
        toggle->OnChanged().Add([&log, name](bool on) { log += name + (on ? "+ " : "- "); });
        toggles.push_back(toggle);
    }
    RunFrames(1);
    Tap({0, 0});
    Tap({0, 200});
    Tap({0, 200});  // One stays on.
    EXPECT_EQ(log, "1+ 1- 2+ ");
    EXPECT_EQ(group->Chosen(), toggles[2]);
    // The choice moves to the first toggle, and neither it nor the one that goes off tells its
    // listeners.
    toggles[0]->SetSilently(true);
    EXPECT_EQ(log, "1+ 1- 2+ ");
    EXPECT_EQ(group->Chosen(), toggles[0]);
}

TEST_F(ControlTest, ASliderFollowsTheFingerWithinItsRange) {
    auto slider = Make<Slider>({}, R"({"least": 10, "most": 20, "whole": true})");
    std::vector<float> told;
    slider->OnChanged().Add([&](float v) { told.push_back(v); });
    Press({-50, 0});
    EXPECT_EQ(slider->Value(), 13);  // This is a quarter of the way, rounded.
    // This is 28 percent of the way, or 12.8, which rounds to 13 again, so listeners hear nothing
    // new. The next move goes past the end and is held at 20.
    Move({-44, 0});                  // A drag elsewhere would need a longer way.
    Move({500, 0});
    Release();
    slider->SetSilently(11);
    // The value is already 11, so even the call that is not silent tells nobody.
    slider->SetValue(11);
    EXPECT_EQ(told, (std::vector<float>{13, 20}));
    slider->SetRange(15, 30);
    EXPECT_EQ(slider->Value(), 15);
}

TEST_F(ControlTest, ASmoothBarRunsToItsValue) {
    auto bar = Make<SmoothBar>({}, R"({"value": 0.2, "seconds": 0.1})");
    auto fill = Box("Fill", {}, {}, bar->Owner());
    fill->Rect().Stretch();
    bar->SetFill(fill);
    bar->SetValue(0.6f);
    RunFrames(2);
    EXPECT_GT(fill->Rect().Size().x, 40);
    EXPECT_LT(fill->Rect().Size().x, 120);
    RunFrames(5);
    EXPECT_NEAR(fill->Rect().Size().x, 120, 0.01);
    bar->SetValue(7);
    // This has to end the run that SetValue has just begun. The eight frames after it would show a
    // bar that still moves.
    bar->SetAtOnce(0.5f);
    RunFrames(8);
    EXPECT_NEAR(fill->Rect().Size().x, 100, 0.01);
}

TEST_F(ControlTest, QuickTypingKeepsUpWithSlowFramesAndKeepsItsOrder) {
    auto field = Make<InputField>({}, R"({"most": 20})");
    field->SetLabel(Box("Label", {0, 300}, {400, 50})->Add<RichText>());
    Tap({});
    auto strike = [](const std::string& key) {
        Input::PressKey(key);
        // Named keys such as Backspace produce no text, so only keys of one letter are typed as
        // well.
        if (key.size() == 1) Input::TypeText(key);
        Input::ReleaseKey(key);
    };
    for (auto* key : {"H", "E", "L", "L", "O"}) strike(key);
    RunFrames(1);
    EXPECT_EQ(field->Text(), "HELLO");
    // In order this gives HELLOW, HELLO, HELL, HELLP. If all text were taken before the keys,
    // HELLOWP would lose its last two letters and leave HELLO.
    for (auto* key : {"W", "Backspace", "Backspace", "P"}) strike(key);
    RunFrames(3);
    EXPECT_EQ(field->Text(), "HELLP");
}

TEST_F(ControlTest, AnInputFieldTakesWhatIsTypedWhileSelected) {
    auto label = Box("Label", {0, 300}, {400, 50})->Add<RichText>();
    auto field = Make<InputField>({}, R"({"most": 5})");
    field->SetLabel(label);
    std::string submitted;
    field->OnSubmit().Add([&](std::string text) { submitted = text; });
    auto key = [](const char* name) {
        Input::PressKey(name);
        RunFrames(1);
        Input::ReleaseKey(name);
        RunFrames(1);
    };
    // Nothing is selected yet. The text must be dropped and not kept for later, or it would show
    // up after the tap.
    Input::TypeText("no");
    RunFrames(1);
    EXPECT_EQ(field->Text(), "");
    Tap({});
    Input::TypeText("Zoë\n<b>!");  // It is cut to its length and is no markup.
    RunFrames(1);
    EXPECT_EQ(field->Text(), "Zoë<b");
    EXPECT_EQ(label->Characters().size(), 5u);
    // The caret goes from the end to just behind the ë, which Backspace removes as one character
    // although it takes two bytes in UTF-8.
    for (auto* name : {"Left", "Left", "Backspace"}) key(name);
    EXPECT_EQ(field->Text(), "Zo<b");
    Input::PressKey("Delete");
    // One press would delete only the "<". Held this long, the key repeats and takes the "b" too.
    RunFrames(30);  // The key is held.
    Input::ReleaseKey("Delete");
    RunFrames(1);
    EXPECT_EQ(field->Text(), "Zo");
    key("Return");
    EXPECT_EQ(submitted, "Zo");
    EXPECT_FALSE(field->IsSelected());
    Tap({});
    EXPECT_TRUE(field->IsSelected());
    Tap({0, 300});
    EXPECT_FALSE(field->IsSelected());
}

}  // namespace
}  // namespace game
