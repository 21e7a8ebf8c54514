/*
 * Checks small helpers for scenes, layouts, scrolling, clicks, pictures, logging and other
 * programs. Most work on boxes that the UI fixture places on its canvas, where coordinates count
 * from the middle. Several helpers exist in an immediate and a delayed form, so it matters whether
 * a frame runs between a call and its check. Failures of other programs come back as false
 * together with a logged error.
 */
#include "engine/puppet/Puppet.h"
#include "engine/ui/Button.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiFixture.h"
#include "framework/runtime/AsyncTaskExtensions.h"
#include "framework/runtime/Debug.h"
#include "framework/runtime/DeviceInfo.h"
#include "framework/runtime/ProcessRunner.h"
#include "framework/runtime/SceneObjectExtensions.h"
#include "framework/runtime/ScrollViewExt.h"
#include "framework/runtime/TextureExtensions.h"
#include "framework/runtime/TransformExtensions.h"
#include "framework/runtime/ValueExtensions.h"
#include "framework/signals/Disposables.h"

namespace game::runtime {
namespace {

using Transforms = TransformExtensions;

class SceneHelpersTest : public UiTest {};

TEST_F(SceneHelpersTest, ChildrenAreFoundNamedAndRemoved) {
    auto root = Entity::Make("Root"), a = Entity::Make("A", root), c = Entity::Make("C", a), b = Entity::Make("B", a);
    auto near = Entity::Make("B", root);
    EXPECT_EQ(Transforms::FindChildRecursively(root, "Root"), root);
    // A is the first child and has a B as well, but the nearer one wins, so the search goes level
    // by level.
    EXPECT_EQ(Transforms::FindChildRecursively(root, "B"), near);
    EXPECT_EQ(Transforms::FindChildRecursively(root, "C"), c);
    // The path leaves out the name of the root and is therefore empty for the root itself. An
    // object outside the branch has none.
    EXPECT_EQ(Transforms::FindPathToChild(root, b), "A/B");
    EXPECT_EQ(Transforms::FindPathToChild(root, root), "");
    EXPECT_EQ(Transforms::FindPathToChild(a, near), std::nullopt);
    Transforms::DestroyChildren(a);
    // The children are still there until the frame ends. DestroyChildrenImmediate below needs no
    // frame.
    EXPECT_EQ(a->ChildCount(), 2u);
    RunFrames(1);
    EXPECT_EQ(a->ChildCount(), 0u);
    Transforms::DestroyChildrenImmediate(root);
    EXPECT_FALSE(near);
    int calls = 0;
    auto callback = NullCheckedSceneObjectCallbackExtension::Callback(root, [&](int by) { calls += by; });
    callback(2);
    DestroyNow(root);
    // The callback is bound to the object, so after its end the call does nothing and the sum
    // stays at 2.
    callback(2);
    EXPECT_EQ(calls, 2);
}

TEST_F(SceneHelpersTest, ARectangleIsPutIntoAnother) {
    auto panel = Box("Panel", {100, 0}, {300, 400}), rect = Box("Rect", {0, 0}, {50, 50});
    rect->SetLocalScale(3);
    Transforms::SetUIParent(rect, panel);
    // Without the third argument the rectangle keeps its place on the screen, though its new
    // parent lies 100 to the side. Its scale goes back to 1.
    EXPECT_LT(Distance(rect->Position(), canvas->Owner()->Position()), 1e-4f);
    EXPECT_EQ(rect->LocalScale(), Vec2(1, 1));
    rect->Rect().SetPivot({0, 0});
    // With true it fills the parent, and for that its pivot returns to the middle.
    Transforms::SetUIParent(rect, panel, true);
    EXPECT_EQ(rect->Rect().Size(), Vec2(300, 400));
    EXPECT_EQ(rect->Rect().Pivot(), Vec2(0.5f, 0.5f));

    panel->Add<VerticalLayout>()->SetControl(true, true);
    auto row = Box("Row", {}, {1, 1}, rect);
    rect->Add<HorizontalLayout>()->SetControl(true, true);
    row->Add<LayoutElement>()->SetPreferred({80, 20});
    // The row sits two layouts deep, and its size must be right at once, without a frame in
    // between.
    Transforms::ForceRefreshLayout(panel);
    EXPECT_EQ(row->Rect().Size(), Vec2(80, 20));
}

TEST_F(SceneHelpersTest, AScrollViewMovesItsItemIntoTheMiddle) {
    auto box = Box("View", {}, {400, 500}), content = Box("Content", {}, {400, 1500}, box);
    auto view = box->Add<ScrollView>();
    view->SetContent(content);
    content->SetLocalScale(2);                               // 800 x 3000
    auto item = Box("Item", {0, 250}, {400, 100}, content);  // Its middle is 2000 above the lower end.
    RunFrames(1);
    view->SetDirections(false, true);
    // The view is 500 high. To have the item in its middle, its lower end must be at 2000 - 250 =
    // 1750 of the 3000 - 500 = 2500 it can move, which is 0.7.
    EXPECT_FLOAT_EQ(ScrollViewExt::CalculateFocusedScrollPosition(view, item).y, 0.7f);
    EXPECT_EQ(ScrollViewExt::CalculateFocusedScrollPosition(view, Vec2(0, 1500)).y, 1);
    ScrollViewExt::FocusOnItem(view, item);
    EXPECT_NEAR(item->Position().y, box->Position().y, 0.001f);
    view->SetNormalizedPosition({0, 0});
    // The game stands still, but scrolling goes by real time and has to work in a paused game.
    Time::SetScale(0);
    view->StartRoutine(ScrollViewExt::FocusOnItemRoutine(view, item, 2));
    RunFrames(1, 0.05);
    // At speed 2 a frame of 0.05 seconds is a tenth of the way. It starts gently: 3 x 0.1² - 2 x
    // 0.1³ is 0.028 of the distance. After ten frames the way is complete.
    EXPECT_NEAR(view->NormalizedPosition().y, 0.7f * 0.028f, 0.001f);
    RunFrames(9, 0.05);
    EXPECT_FLOAT_EQ(view->NormalizedPosition().y, 0.7f);
}

TEST_F(SceneHelpersTest, AClickOrTheEndOfItsScreenIsAwaited) {
    auto button = Box("Button", {}, {100, 100})->Add<Button>();

    struct {
        const char* ending;
        // The end of the screen counts as a normal end of the wait, and only the caller's own
        // token cancels it.
        TaskStatus status;
    } cases[] = {{"click", TaskStatus::Succeeded}, {"screen", TaskStatus::Succeeded}, {"token", TaskStatus::Cancelled}};

    for (auto& c : cases) {
        CancelSource screen;
        std::optional<CancelSource> own(std::in_place);
        auto wait = AsyncTaskExtensions::WaitForClickOrDestroyAsync(button, screen.Token(), own->Token());
        EXPECT_FALSE(wait.IsDone());
        // Both sides are char pointers, so one is made a string to compare the letters and not the
        // addresses.
        if (c.ending == std::string("click")) Tap({});
        if (c.ending == std::string("screen")) screen.Cancel();
        if (c.ending == std::string("token")) AsyncTaskExtensions::CancelAndDispose(own);
        EXPECT_EQ(wait.Status(), c.status) << c.ending;
        // However the wait ends, its handler must be off the button, or handlers would pile up
        // there.
        EXPECT_TRUE(button->OnClick().Empty());
        // In the last case the source is already gone, so a second call on an empty one has to do
        // no harm.
        AsyncTaskExtensions::CancelAndDispose(own);
        EXPECT_FALSE(own);
    }
}

TEST_F(SceneHelpersTest, TheMiddleOfAPictureBecomesASquare) {
    Texture::Bytes pixels;  // 8 x 4: the middle four columns are 100, 101, 102, 103, the others white
    // White is far from the values in the middle, so a column too many in the crop would show in
    // the result.
    for (int i = 0; i < 32; ++i)
        for (int c = 0; c < 4; ++c) pixels.push_back(i % 8 < 2 || i % 8 > 5 ? 255 : static_cast<uint8_t>(98 + i % 8));
    auto square = TextureExtensions::CropToSquareAndResample(New<Texture>(8, 4, pixels), 2);
    ASSERT_EQ(square->Pixels().size(), 16u);
    // Index 4 is the red of the second pixel. Halfway between 101 and 102 is 101.5, which is
    // rounded up.
    EXPECT_EQ(square->Pixels()[4], 102);  // It is between the second and the third.
    EXPECT_EQ(TextureExtensions::CropToSquareAndResample(New<Texture>(4, 4, Texture::Bytes(64, 7)), 9)->Width(), 9);
}

TEST_F(SceneHelpersTest, ValuesAndTexts) {
    Area rect({0, 0}, {2, 1});
    // The circle just touches the right side at a distance of 1, and touching is no overlap. The
    // next one is about 0.99 away from the corner (2, 1).
    EXPECT_FALSE(RectExt::OverlapsCircle(rect, {3, 0.5f}, 1));
    EXPECT_TRUE(RectExt::OverlapsCircle(rect, {2.7f, 1.7f}, 1));
    // The distance is the largest difference of a single channel, here red, and not the length
    // over all of them.
    EXPECT_EQ(ColorExtensions::Distance({1, 0, 0, 1}, {0.5f, 0.25f, 0, 1}), 0.5f);
    EXPECT_EQ(StringExt::Join(",", std::vector<std::string>{"a", "", "b"}), "a,,b");
    EXPECT_EQ(Debug::FormatMessage("Hello", "Run", "/a/b/Player.cs", 42), "[Player.cs:42 Run()] Hello");
    // The last two parts of the path are cut off, and Documents lies beside the app.
    EXPECT_EQ(DeviceInfo::GetiPhoneDocumentsPath("/a/b/App.app/Data"), "/a/b/Documents");
}

TEST_F(SceneHelpersTest, TheDevelopersLogTellsWhereAndHowLong) {
    std::string log;
    LogListener listener([&](LogLevel, const std::string& line) { log += line + "\n"; });
    // The timer starts although logging is still off, so the 80 ms, four frames of 20, count from
    // here.
    Debug::StartTimer("load");
    Debug::Log("unheard");
    Debug::EnableLogging = true;
    RunFrames(4);
    Debug::LogTiming("load", "reading");
    Debug::LogTiming("unknown", "reading");
    Debug::Log("here", canvas->Owner());
    EXPECT_EQ(log.find("unheard"), log.npos);
    EXPECT_NE(log.find("SceneHelpersTest.cpp:"), log.npos);
    // The place is that of the caller; GoogleTest puts the body of a test into a method called
    // TestBody.
    EXPECT_NE(log.find(" TestBody()] reading - took 80ms\n"), log.npos) << log;
    EXPECT_NE(log.find("here (Canvas)"), log.npos);
}

TEST_F(SceneHelpersTest, AnotherProgramIsRun) {
    // The path is relative, so it is found only if the program really starts in the given folder.
    EXPECT_TRUE(ProcessRunner::RunProcess("/", "test", "-d \"usr/lib\""));
    // The quotes hold the script together as one argument. The two spaces and $HOME must arrive
    // unchanged, which shows that no shell reads the line. Leaving with a text makes Python write
    // it to stderr and return a failure.
    EXPECT_FALSE(ProcessRunner::RunPythonProcess("/", "-c", "\"import sys; print('a  b'); sys.exit('$HOME')\""));
    ExpectError("Error running command: python3\nstdout:\na  b\nstderr:\n$HOME");
    EXPECT_FALSE(ProcessRunner::RunProcess("/", "no-such-program", ""));
    ExpectError("no-such-program");
}

}  // namespace
}  // namespace game::runtime
