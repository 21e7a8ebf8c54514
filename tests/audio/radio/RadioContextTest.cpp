/*
 * Checks which module sessions a radio context keeps connected, and in which order, by letting
 * them write to one shared trace. A session notes + when it connects, - when it disconnects, !
 * when a ping reaches it and ~ on a late tick, followed by its module's label. Trace returns and
 * empties those notes, while Listeners drops them, sends a ping and returns who answered. The last
 * two tests cover the light context and the rules of a send.
 */
#include "audio/radio/RadioContext.h"

#include "Support.h"
#include "audio/radio/ExampleConf.h"

namespace game::audio {
namespace {

struct OnPing {
    int Value = 0;
};

std::string s_trace;

class TraceModule : public RadioModule {
public:
    explicit TraceModule(std::string label) : Label(std::move(label)) {}

    Ref<IRadioSession> InstantiateSession() override;

    std::string Label;
};

// A separate type with the same sessions. Modules replace each other by type, so A and B can be
// connected side by side.
class OtherModule : public TraceModule {
public:
    using TraceModule::TraceModule;
};

class TraceSession : public RadioSession<TraceModule>, public ILateTickable {
public:
    using RadioSession::RadioSession;

    void LateTick() override { s_trace += "~" + m_label; }

private:
    void Connect() override {
        s_trace += "+" + m_label;
        Bind<OnPing>(this, &TraceSession::HandlePing);
    }

    void Disconnect() override { s_trace += "-" + m_label; }

    void HandlePing() { s_trace += "!" + m_label; }

    // Initialised after the base class, whose constructor takes the module, so Mod() can be used
    // here.
    std::string m_label = Mod()->Label;
};

// Defined down here because New needs the complete TraceSession.
Ref<IRadioSession> TraceModule::InstantiateSession() { return New<TraceSession>(Ref<TraceModule>(this)); }

class RadioContextTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        Assets::Put("A", New<TraceModule>("A"));
        Assets::Put("B", New<OtherModule>("B"));
        s_trace.clear();
        // The null entry and the second A add no session, so the trace starts as "+A+B". The
        // assets are put in place first because the JSON refers to them by name.
        m_context = Make(R"({ "RadioContext": { "_radioModules": [ "A", null, "B", "A" ] } })");
    }

    static Ref<Entity> Make(const char* json) { return Instantiate(Assets::Template("radio", Json::Parse(json))); }

    static std::string Trace() { return std::exchange(s_trace, ""); }

    static std::string Listeners() {
        s_trace.clear();
        RadioChannel<OnPing>::Send();
        return Trace();
    }

    Ref<Entity> m_context;
};

TEST_F(RadioContextTest, SessionsConnectInOrderAndTickNewestFirst) {
    EXPECT_EQ(Trace(), "+A+B");
    RunFrames(1);
    EXPECT_EQ(Trace(), "~B~A");
    DestroyNow(m_context);
    EXPECT_EQ(Trace(), "-A-B");
    EXPECT_EQ(Listeners(), "");
}

TEST_F(RadioContextTest, ALoadedModuleReplacesTheDefaultUntilItIsUnloadedItself) {
    auto first = New<TraceModule>("1"), second = New<TraceModule>("2");
    first->Load();
    EXPECT_EQ(Listeners(), "!B!1");
    second->Load();
    // The first module has already been replaced, so unloading it changes nothing. Only when the
    // second is unloaded does the default A return, now behind B in the order.
    first->Unload();
    EXPECT_EQ(Listeners(), "!B!2");
    second->Unload();
    EXPECT_EQ(Listeners(), "!B!A");
}

TEST_F(RadioContextTest, AModuleThatIsDestroyedWithItsContentGivesWayToTheDefault) {
    auto module = New<TraceModule>("1");
    module->Load();
    MarkDestroyed(module.GetCell());
    RunFrames(1);
    EXPECT_EQ(Listeners(), "!B!A");
}

TEST_F(RadioContextTest, AReloadRestoresLoadedModulesOnlyWhenAsked) {
    New<TraceModule>("1")->Load();
    RadioChannel<RadioContext::OnReload>::Send({.RestoreDynamicallyLoadedModules = true});
    EXPECT_EQ(Listeners(), "!B!1");
    RadioChannel<RadioContext::OnReload>::Send();
    EXPECT_EQ(Listeners(), "!A!B");
    // Listeners has just emptied the trace, so "-B+B" shows that this touches the session of B
    // alone.
    RadioContext::ReloadDefaultModuleOfType<OtherModule>();
    EXPECT_EQ(Trace(), "-B+B");
}

TEST_F(RadioContextTest, TheNewestContextWins) {
    Make(R"({ "RadioContext": { "_radioModules": [ "B" ] } })");
    RunFrames(1);
    EXPECT_EQ(Listeners(), "!B");
}

TEST_F(RadioContextTest, ALightContextResetsItsModulesAndLeavesTheSessionsListening) {
    std::vector<std::string> before;
    LogListener listener([&](game::LogLevel, const std::string& line) {
        if (line.starts_with("Before: ")) before.push_back(line.substr(8));
    });
    Assets::Put("Example", New<ExampleConf>());
    auto light = Make(R"({ "Context": { "_modules": [ "Example" ] } })");
    RadioChannel<ExampleConf::OnBar>::Send();
    RadioChannel<ExampleConf::OnBar>::Send();
    light->Find<Context>()->Initialize();
    RadioChannel<ExampleConf::OnBar>::Send();
    DestroyNow(light);
    RadioChannel<ExampleConf::OnBar>::Send();
    // Four pings give three lines: Foo and Bar, then Foo again because Initialize reset the
    // module, and none after the context is destroyed.
    EXPECT_EQ(before, (std::vector<std::string>{"Foo", "Bar", "Foo"}));
    EXPECT_EQ(Listeners(), "!A!B");
}

TEST_F(RadioContextTest, ASendReachesTheHandlersThatItFoundAtItsStart) {
    RadioBus::Clear();
    std::vector<int> heard;
    RadioHandler<OnPing> listen = [&](const OnPing& ping) { heard.push_back(ping.Value); };
    // The handler captures its own token by reference, which works because it runs only once the
    // token has been assigned. What it connects during the first send misses that send, so 1 is
    // not heard, and both registrations hear 2.
    Token once = RadioChannel<OnPing>::Connect([&](const OnPing&) {
        once.Dispose();
        RadioChannel<OnPing>::Connect(listen);
        RadioChannel<OnPing>::Connect(listen);
    });
    RadioChannel<OnPing>::Send({1});
    RadioChannel<OnPing>::Send({2});
    // Takes away one of the two registrations, so 3 is heard once.
    RadioChannel<OnPing>::Disconnect(listen);
    RadioChannel<OnPing>::Send({3});
    EXPECT_EQ(heard, (std::vector{2, 2, 3}));
}

}  // namespace
}  // namespace game::audio
