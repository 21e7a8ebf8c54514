#include "framework/ui/widgets/ToolTip.h"

#include "Support.h"
#include "engine/input/Input.h"
#include "engine/scene/Assets.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "framework/ui/popups/PopupHost.h"
#include "framework/ui/widgets/FloatingTextManager.h"
#include "framework/ui/widgets/IPhoneDuoInset.h"

namespace game::ui {
namespace {

class HintToolTip : public ToolTip {};

class OtherToolTip : public ToolTip {};

class SparkEffect : public TimedUIEffect {};

COMPONENT(HintToolTip);
COMPONENT(OtherToolTip);
COMPONENT(SparkEffect);

class ToolTipTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        Entity::Make("Camera")->Add<Camera>();
        for (std::string name : {"HintToolTip", "OtherToolTip"})
            Assets::Template("ui/tooltips/" + name, Json::Parse(R"({"rect": {"size": [300, 100]}, ")" + name +
                                                                R"(": {"m_tip": "#Tip"}, "children": [
                                        {"name": "Tip", "rect": {"to": "bottom", "size": [40, 20]}}]})"));
        auto canvas = Entity::Make("Hud");
        canvas->Add<Canvas>();
        canvas->Add<Raycaster>();
        for (float x : {-300.0f, 300.0f}) {  // Each of the two buttons opens a tooltip.
            auto object = Entity::Make(x < 0 ? "Left" : "Right", canvas);
            object->Rect().SetAnchoredPosition({x, 0});
            object->Add<Image>();
            object->Add<Button>()->OnClick().Add(
                [name = object->Name()] { PopupHost::ShowToolTip<HintToolTip>(name); });
        }
    }

    static void Tap(Vec2 design) {
        Input::Press(1, Screen::Size() * 0.5f + design * (Screen::Size().x / 1080));
        RunFrames(1);
        Input::Release(1);
        RunFrames(2);
    }

    static std::string Open() {
        std::string all;
        for (auto& tip : Scenes::FindAll<ToolTip>()) all += tip->Context() + " ";
        return all;
    }
};

TEST_F(ToolTipTest, TheClosingTapAlsoPressesWhatLiesBeneath) {
    Tap({-300, 0});
    EXPECT_EQ(Open(), "Left ");
    Tap({-300, 0});  // The same button only closes it.
    EXPECT_EQ(Open(), "");
    Tap({-300, 0});
    Tap({300, 0});
    EXPECT_EQ(Open(), "Right ");
    Tap({0, 500});
    EXPECT_EQ(Open(), "");
}

TEST_F(ToolTipTest, ATapOnAnotherRowOfTheSameContextOpensItsOwn) {
    for (auto& button : Scenes::FindAll<Button>()) {
        button->OnClick().Clear();
        button->OnClick().Add([] { PopupHost::ShowToolTip<HintToolTip>("Row"); });
    }
    Tap({-300, 0});
    Tap({300, 0});
    EXPECT_EQ(Open(), "Row ");
    Tap({300, 0});
    EXPECT_EQ(Open(), "");
}

TEST_F(ToolTipTest, StaysOnTheScreenAndAimsAtTheFinger) {
    Tap({500, 0});
    auto tip = PopupHost::ShowToolTip<HintToolTip>("x");
    RunFrames(2);
    auto canvas = Canvas::RootOf(*tip->OwnerPtr())->OwnerPtr()->Rect().World();
    EXPECT_LE(tip->OwnerPtr()->Rect().World().max.x, canvas.max.x + 1e-3f);
    auto& pointer = tip->OwnerPtr()->FindChild("Tip")->Rect();
    EXPECT_NEAR(pointer.AnchoredPosition().x, 90, 1e-3);  // 110 to the right, but not nearer to the edge than allowed
}

TEST_F(ToolTipTest, PopupsCloseThemButForPersistentOnes) {
    PopupHost::ShowToolTip<HintToolTip>("plain");
    auto kept = PopupHost::ShowToolTip<OtherToolTip>("kept", true);
    EXPECT_EQ(PopupHost::ShowToolTip<HintToolTip>("kept", true), nullptr);
    kept->SetSurvivesPopupClose(true);
    PopupHost::CloseToolTipsAndEffects();
    RunFrames(1);
    EXPECT_EQ(Open(), "kept ");
    Assets::Template("ui/popups/Popup", Json::Parse(R"({"rect": {}, "Popup": {}})"));
    PopupHost::Show<Popup>();
    RunFrames(1);
    EXPECT_EQ(Open(), "");
}

TEST_F(ToolTipTest, EffectsAndFloatingTextsGoByThemselves) {
    Assets::Template("ui/timedEffects/SparkEffect",
                     Json::Parse(R"({"rect": {}, "SparkEffect": {"m_timeBeforeDestroy": 0.5}})"));
    auto spark = PopupHost::ShowTimedEffect<SparkEffect>(), cleared = PopupHost::ShowTimedEffect<SparkEffect>();
    RunFrames(20);
    EXPECT_TRUE(spark);
    RunFrames(10);
    EXPECT_FALSE(spark);

    auto texts = [] {
        std::string all;
        for (auto& label : PopupHost::Instance()->OwnerPtr()->FindAllInChildren<RichText>()) all += label->Text() + " ";
        return all;
    };
    PopupHost::ShowFloatingText("GENERIC/hours", {{"hours", 3}});
    Signals::Send(FloatingTextEvent{.messageKey = "GENERIC/hours"});
    EXPECT_EQ(texts(), "3h {hours}h ");
    RunFrames(80);
    EXPECT_EQ(texts(), "");
}

TEST_F(ToolTipTest, TheFoldablePhoneKeepsItsEdgesFree) {
    auto area = Entity::Make("Area", Scenes::FindPath("Hud"));
    area->Rect().Stretch();
    IPhoneDuoInset::Add(area, 0.9f);
    auto expect = [&](float left, float right) {
        EXPECT_FLOAT_EQ(area->Rect().AnchorMin().x, left);
        EXPECT_FLOAT_EQ(area->Rect().AnchorMax().x, right);
    };
    expect(0.02f, 0.9f);
    Screen::SetSize({2000, 2400});
    RunFrames(2);
    expect(0.02f, 0.98f);
    Screen::SetSize({2400, 2000});
    RunFrames(2);
    expect(0.04f, 0.96f);
    Screen::SetSize({540, 960});
}

}  // namespace
}  // namespace game::ui
