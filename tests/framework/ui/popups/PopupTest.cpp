#include "framework/ui/popups/Popup.h"

#include "Support.h"
#include "engine/input/Input.h"
#include "engine/scene/Assets.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "framework/ui/popups/CallbackPopups.h"
#include "framework/ui/popups/PopupHost.h"

namespace game::ui {
namespace {

// The popup that ships with the game, with its frame and its animations.
class PopupTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        Entity::Make("Camera")->Add<Camera>();
        m_popup = PopupHost::Show<TwoButtonCallbackPopup>({{"title", "Leave?"}, {"message", "You lose a life."}});
        m_popup->RaiseAppeared().Add([this] { m_log += "appeared "; });
        m_popup->RaiseDisappeared().Add([this] { m_log += "disappears "; });
        m_popup->Callback1().Add([this] { m_log += "yes "; });
    }

    Ref<Entity> Panel() { return m_popup->OwnerPtr()->FindChild("Panel"); }

    Ref<Button> Yes() { return Panel()->FindChild("Button1")->Find<Button>(); }

    std::string Log() { return std::exchange(m_log, {}); }

    static void TapAt(Vec2 design) {
        Vec2 at = Screen::Size() * 0.5f + design * (Screen::Size().x / 1080);
        Input::Press(1, at);
        RunFrames(1);
        Input::Release(1);
        RunFrames(1);
    }

    Ref<TwoButtonCallbackPopup> m_popup;
    std::string m_log;
};

TEST_F(PopupTest, ComesInWithItsButtonsLockedForAMoment) {
    EXPECT_EQ(Panel()->FindChild("Ribbon/Title")->Find<RichText>()->Text(), "Leave?");
    EXPECT_LT(Panel()->LocalScale().x, 0.8f);  // It must not show a single frame at full size.
    Time::SetScale(0);
    RunFrames(9);
    EXPECT_FALSE(Yes()->IsInteractable());
    RunFrames(2);
    EXPECT_TRUE(Yes()->IsInteractable());
    EXPECT_TRUE(m_popup->IsAppearing());
    Time::SetScale(1);
    RunFrames(17);
    EXPECT_EQ(Log(), "appeared ");
    EXPECT_EQ(Panel()->LocalScale(), Vec2(1, 1));
}

TEST_F(PopupTest, GoesAndRunsItsCloseActionsInOrder) {
    RunFrames(30);
    Log();
    auto closed = m_popup->OnClosed();
    m_popup->OnCloseActions().push_back([&] {
        m_log += closed.IsDone() && !PopupHost::AnyPopupVisible() ? "first " : "too early ";
        m_popup->OnCloseActions().push_back([this] { m_log += "added "; });
        m_popup->Close();
    });
    m_popup->OnCloseActions().push_back([] { throw Error("oops"); });
    m_popup->OnCloseActions().push_back([this] { m_log += "last "; });
    TapAt({200, -346});
    EXPECT_EQ(Log(), "yes disappears ");
    m_popup->Close();
    EXPECT_FALSE(Yes()->IsInteractable());
    EXPECT_FALSE(Pointers::HitsAt({0, 0}).empty());
    while (m_popup) RunFrames(1);
    EXPECT_EQ(Log(), "first last added ");
    EXPECT_TRUE(Pointers::HitsAt({0, 0}).empty());  // This holds although the shade is still visible.
    ExpectError("oops");
}

TEST_F(PopupTest, ClosedWhileItComesInItStaysLocked) {
    RunFrames(2);
    m_popup->Close();
    for (int i = 0; i < 30 && m_popup; ++i) {
        RunFrames(1);
        if (m_popup) EXPECT_FALSE(Yes()->IsInteractable());
    }
    EXPECT_FALSE(m_popup);
    EXPECT_EQ(Log(), "disappears ");
}

TEST_F(PopupTest, ATapOutsideClosesItWhenItShould) {
    RunFrames(30);
    TapAt({0, 900});
    EXPECT_FALSE(m_popup->IsDissappearing());
    m_popup->SetOutsideTapClose(true);
    TapAt({0, 100});  // The tap is on the panel.
    EXPECT_FALSE(m_popup->IsDissappearing());
    TapAt({0, 900});
    EXPECT_TRUE(m_popup->IsDissappearing());
}

TEST_F(PopupTest, DestroyedFromOutsideItLeavesTheStack) {
    auto closed = m_popup->OnClosed();
    DestroyNow(m_popup->Owner());
    EXPECT_EQ(closed.Status(), TaskStatus::Cancelled);
    EXPECT_FALSE(PopupHost::AnyPopupVisible());
}

class OncePopup : public GenericCallbackPopup {};

COMPONENT(OncePopup);

TEST_F(PopupTest, ItsContentMayLiftItAboveOthersAndItTellsOnceThatItCloses) {
    Assets::Template("ui/popups/OncePopup", Json::Parse(R"({"rect": {"to": "fill"}, "OncePopup": {}})"));
    auto popup = PopupHost::Show<OncePopup>({{"overrideSortingLayer", "Debug"}, {"sortingOrder", 4}});
    EXPECT_EQ(popup->Find<Canvas>()->Order(), 4);
    EXPECT_EQ(popup->Find<Canvas>()->SortingLayer(), Layers::FindSorting("Debug"));
    int told = 0;
    popup->Callback().Add([&] { ++told; });
    popup->Close();
    popup->Close();
    EXPECT_EQ(told, 1);
}

}  // namespace
}  // namespace game::ui
