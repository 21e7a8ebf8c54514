#include "Support.h"
#include "engine/net/TestServer.h"
#include "engine/render/Camera.h"
#include "engine/render/ImageFile.h"
#include "engine/scene/Entity.h"
#include "framework/data/InputBridge.h"
#include "framework/data/ParticleUtils.h"
#include "framework/data/PathUtils.h"
#include "framework/data/ScreenUtils.h"
#include "framework/data/ThreadSleeper.h"
#include "framework/data/WWWUtils.h"

namespace game::data {
namespace {

class AdaptersTest : public GameTest {};

TEST_F(AdaptersTest, PathsHaveForwardSlashes) {
    EXPECT_EQ(PathUtils::Combine("a\\b", "c"), "a/b/c");
    EXPECT_EQ(PathUtils::Combine("a", "/b"), "/b");
    EXPECT_EQ(PathUtils::Combine({"a", "b/"}), "a/b/");
    EXPECT_EQ(PathUtils::GetRelativePath("C:\\game\\Assets\\x\\Assets\\y"), "Assets/x/Assets/y");
    EXPECT_EQ(PathUtils::GetRelativePath("Assets/x"), "Assets/x");
    EXPECT_EQ(PathUtils::GetFullPath("/a/b\\../c"), "/a/c");
}

TEST_F(AdaptersTest, AnswersAboutInputHoldForTheFrame) {
    auto state = [] {
        std::string text;
        if (InputBridge::PointerPressedThisFrame()) text += "pressed ";
        if (InputBridge::PointerHeld()) text += "held ";
        if (InputBridge::PointerReleasedThisFrame()) text += "released ";
        if (InputBridge::AnyKeyOrTouchHeld()) text += "any ";
        if (InputBridge::EscapeKeyUp()) text += "back ";
        if (InputBridge::LegacyKeyPressedThisFrame(50)) text += "two ";
        return text;
    };
    RunFrames(1);
    EXPECT_EQ(state(), "");
    EXPECT_EQ(InputBridge::PointerScreenPosition(), Vec2());
    Input::Press(1, {5, 6});
    Input::PressKey("Back");
    RunFrames(1);
    EXPECT_EQ(state(), "pressed held any ");
    EXPECT_EQ(InputBridge::PointerScreenPosition(), Vec2(5, 6));
    Input::Release(1);
    Input::ReleaseKey("Back");
    RunFrames(1);
    EXPECT_EQ(state(), "released back ");
    Input::PressKey("2");
    RunFrames(1);
    EXPECT_EQ(state(), "any two ");
    EXPECT_FALSE(InputBridge::LegacyKeyPressedThisFrame(51) || InputBridge::LegacyKeyPressedThisFrame(52));
}

TEST_F(AdaptersTest, EmissionStopsAndGoesOn) {
    auto ps = Entity::Make("sparkles")->Add<ParticleSystem>();
    ps->Settings().loop = true;
    ps->Settings().rate = 100;
    ps->Settings().life = 0.5f;
    ps->Settings().bursts = {{.time = 0.1f, .count = 5}};
    ps->Play();
    RunFrames(20);
    int living = ps->Count();
    EXPECT_GT(living, 30);
    auto settings = ParticleUtils::StopEmission({ps});
    RunFrames(1);
    EXPECT_GT(ps->Count(), 30);  // They are still alive.
    RunFrames(50);
    EXPECT_EQ(ps->Count(), 0);
    ParticleUtils::RestoreEmission({ps}, settings);
    RunFrames(50);
    EXPECT_GT(ps->Count(), 30);
}

TEST_F(AdaptersTest, ASleeperMakesFramesLate) {
    auto sleeper = Entity::Make("slow")->Add<ThreadSleeper>();
    sleeper->SetSleepTimeout(20, 0.1f);
    auto start = std::chrono::steady_clock::now();
    RunFrames(3);
    EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(3 * 18));
}

TEST_F(AdaptersTest, RequestsReachTheServerAsTheyWereMade) {
    TestServer server;
    server.On("/", [](const TestRequest& r) {
        return TestAnswer{.body = r.method + " " + r.Header("Content-Type") + " " + r.body};
    });
    server.On("/slow", [](const TestRequest&) { return TestAnswer{.delay = 30}; });
    auto url = server.Url();
    const std::map<std::string, int> record = {{"a", 1}};

    struct {
        HttpRequest request;
        const char* answer;
    } cases[] = {{WWWUtils::Get(url), "GET  "},
                 {WWWUtils::Post(url, "x"), "POST application/octet-stream x"},
                 {WWWUtils::Put(url, "x"), "PUT application/octet-stream x"},
                 {WWWUtils::PostJson(url, record), "POST application/json {\"a\":1}"},
                 {WWWUtils::DeleteJson(url, record), "DELETE application/json {\"a\":1}"}};

    for (auto& c : cases) {
        EXPECT_EQ(WaitFor(WWWUtils::SendAsync(c.request)).body, c.answer);
        EXPECT_EQ(WWWUtils::SendSync(c.request).body, c.answer);
    }
    CancelSource cancel;
    auto slow = WWWUtils::SendAsync(WWWUtils::Get(server.Url("/slow")), cancel.Token());
    cancel.Cancel();
    EXPECT_EQ(slow.Status(), TaskStatus::Cancelled);
}

TEST_F(AdaptersTest, PicturesComeFromServers) {
    TestServer server;
    server.On("/face", [](const TestRequest&) { return TestAnswer{.body = WritePng(Texture(3, 2))}; });
    server.On("/text", [](const TestRequest&) { return TestAnswer{.body = "no picture"}; });
    EXPECT_EQ(WaitFor(WWWUtils::GetTexture(server.Url("/face")))->Width(), 3);
    EXPECT_FALSE(WaitFor(WWWUtils::GetTexture(server.Url("/text"))));
    EXPECT_FALSE(WaitFor(WWWUtils::GetTexture(server.Url("/nothing"))));
}

TEST_F(AdaptersTest, LayoutsFitTheScreen) {
    struct {
        Vec2 screen;
        int height;
        float expand;
    } cases[] = {{{1024, 768}, 1001, 1}, {{1950, 900}, 750, 1.2181409f}, {{1334, 750}, 750, 1}};

    for (auto& c : cases) {
        Screen::SetSize(c.screen);
        EXPECT_EQ(ScreenUtils::CorrectedHeight(), c.height);
        EXPECT_FLOAT_EQ(ScreenUtils::ExpandAspectRatioCorrectionX(), c.expand);
    }
    Screen::SetSize({540, 960});
}

}  // namespace
}  // namespace game::data
