// The loader runs in the whole real game, with two more services at the end of the start-up list.
#include "Support.h"
#include "app/root/Application.h"
#include "engine/app/App.h"
#include "framework/runtime/StartUp.h"
#include "framework/ui/popups/PopupHost.h"
#include "server/errors/NetworkErrorPopup.h"
#include "shared/bases/ErrorHandlerBase.h"
#include "shared/bases/GameLoaderBase.h"
#include "shared/ui/popups/MessagePopups.h"

namespace game::startup {
namespace {

using bases::GameLoaderBase;
using ui::PopupHost;

// A service whose start succeeds at once, stays open until the test calls Finish, or throws. It
// notes when it was started and reset, from which the tests read the number and the spacing of the
// tries.
struct Probe : Object, runtime::IInitializableWithInitCallback {
    enum class Mode { Works, Waits, Throws };

    void Init(Action<Ref<runtime::IInitializable>> callback) override {
        // Noted before the throw below, so that failed tries count too.
        initTimes.push_back(Time::Real());
        onDone = callback;
        if (mode == Mode::Throws) throw Error("The probe cannot start.");
        if (mode == Mode::Works) Finish();
    }

    void Finish() {
        isInit = true;
        // The callback is taken out before it is called, so each Init is answered at most once,
        // and a new Init from inside the call could store its own callback. isInit is already true
        // by then.
        std::exchange(onDone, {})(Ref<Probe>(this));
    }

    bool IsInit() const override { return isInit; }

    void BeforeReset() override {}

    void Reset() override {
        isInit = false;
        resetTimes.push_back(Time::Real());
        // Clears the flag while reading it, so only one Reset fails. The state and the time above
        // are already updated when it throws.
        if (std::exchange(failsToReset, false)) throw Error("The probe cannot reset.");
    }

    Mode mode = Mode::Works;
    bool isInit = false, failsToReset = false;
    std::vector<double> initTimes, resetTimes;
    Action<Ref<runtime::IInitializable>> onDone;
};

class GameLoaderTest : public GameTest {
protected:
    // Both probes join the list before Play, first ahead of second. Only the first takes the given
    // mode, while the second keeps Works.
    void Start(Probe::Mode mode) {
        app.emplace();
        game.emplace(root::ApplicationOptions{.startsServices = false});
        first->mode = mode;
        for (auto& probe : {first, second})
            Scenes::Services()->Resolve<runtime::InitializableListProvider>()->Initializables.push_back(probe);
        game->Play();
    }

    void TearDown() override {
        // The application goes before the base class resets the statics. The App stays until the
        // fixture itself is destroyed.
        game.reset();
        GameTest::TearDown();
    }

    // Advances in steps of 0.1 s and checks before each of them. The final check gives the result.
    template <class F> bool Within(float seconds, F reached) {
        for (; seconds > 0 && !reached(); seconds -= 0.1f) app->Run(0.1f);
        return reached();
    }

    static Ref<GameLoaderBase> Loader() { return GameLoaderBase::LoaderInstance(); }

    // True while the splash scene can still be found but another scene is active. It is false
    // before the splash scene exists, so it cannot hold too early.
    static bool IsPastSplash() { return Scenes::Find("Splash") && Scenes::Active()->Name() != "Splash"; }

    std::optional<App> app;
    std::optional<root::Application> game;
    Ref<Probe> first = New<Probe>(), second = New<Probe>();
};

TEST_F(GameLoaderTest, TheSplashScreenWaitsForTheLastService) {
    Start(Probe::Mode::Waits);
    app->Run(3);
    EXPECT_TRUE(second->isInit) << "A service that waits does not hold up the next one.";
    EXPECT_FALSE(Loader()->IsInitialized());
    EXPECT_EQ(Scenes::Active()->Name(), "Splash");
    first->Finish();
    ASSERT_TRUE(Within(1, &IsPastSplash));

    // The scene object is kept, not just its name, so that a second load of the same scene would
    // be noticed.
    auto levelScene = Scenes::Active();
    app->Run(3);
    EXPECT_EQ(Scenes::Active(), levelScene) << "The first level uses the scene that the splash screen loaded.";
    EXPECT_EQ(levelScene->Name(), "CoreLevel");
}

TEST_F(GameLoaderTest, AFailingServiceIsRetriedThreeTimesAndThenThePlayerDecides) {
    Start(Probe::Mode::Throws);
    ASSERT_TRUE(Within(60, [] { return PopupHost::IsOpen<errors::NetworkErrorPopup>(); }));
    // One first try and three retries make four. The second probe was never reached, because the
    // throw of the first ended each round.
    ASSERT_EQ(first->initTimes.size(), 4u);
    EXPECT_TRUE(second->initTimes.empty());
    // Measures from each reset to the next start. The expected waits are 6.5, 9.5 and 12.5 s, each
    // give or take 0.5 s, so the first retry must come 6 to 7 s after its reset.
    for (std::size_t i = 0; i < 3; ++i)  // The transition takes up to a second more.
        EXPECT_NEAR(first->initTimes[i + 1] - first->resetTimes[i], 6.5 + 3 * static_cast<double>(i), 0.5);
    ExpectError("Probe IS NOT INIT!");
    // ExpectError removed one line, but four failed tries can leave more.
    TakeErrors();

    first->mode = Probe::Mode::Works;
    // Closing the popup starts another try, which succeeds now that the probe works.
    PopupHost::CloseIfVisible<errors::NetworkErrorPopup>();
    EXPECT_TRUE(Within(5, &IsPastSplash));
    EXPECT_FALSE(Scenes::Find("CoreLevel") && Scenes::Find("DezeroRava"))
        << "A held scene of an earlier try has begun.";
}

TEST_F(GameLoaderTest, AReLoginRunsOnceSkipsCloseActionsAndSurvivesAFailingReset) {
    Start(Probe::Mode::Works);
    ASSERT_TRUE(Within(3, &IsPastSplash));
    app->Run(1);
    // The callbacks share this counter by reference count, so it stays valid for one that outlives
    // the test body.
    auto closeActions = New<int>(0);
    PopupHost::Show<ui::MessagePopup>()->OnCloseActions().push_back([closeActions] { ++*closeActions; });
    // Closing the message popup and retrying the network error would both raise the counter. It
    // must still be 0 after the login.
    Signals::Send(bases::ErrorHandlerBase::NetworkError([closeActions] { ++*closeActions; }));
    first->failsToReset = true;

    Loader()->ReLogin(/*delay=*/0);
    // This call comes while the first is still under way and must not lead to a second round.
    Loader()->ReLogin(/*delay=*/0);
    EXPECT_TRUE(Loader()->ReloggingWasIssuedObservable().Value());
    ASSERT_TRUE(Within(5, [] { return !Loader()->IsReloggingIn() && IsPastSplash(); }));
    app->Run(3);
    ExpectError("The probe cannot reset.");
    // One reset shows that the two calls led to one round, and that the failing reset of the first
    // probe did not keep the second from its own. Its two starts are the one at launch and the one
    // after the reset.
    EXPECT_EQ(second->resetTimes.size(), 1u);
    EXPECT_EQ(second->initTimes.size(), 2u);
    EXPECT_EQ(*closeActions, 0);
    // Inactive objects are included, so that a loader left over but switched off would be counted
    // too.
    EXPECT_EQ(Scenes::FindAll<GameLoaderBase>(Include::Inactive).size(), 1u);
}

TEST_F(GameLoaderTest, PopupsThatWaitedForOthersToCloseDoNotOutliveAReLogin) {
    Start(Probe::Mode::Works);
    ASSERT_TRUE(Within(3, &IsPastSplash));
    app->Run(1);
    // Shows a popup and then up to four more, each as soon as the one before it has closed. A
    // re-login that closed only the popups open at one moment would leave the next one standing.
    auto next = game::Run([popup = PopupHost::Show<ui::MessagePopup>()](Async) mutable -> Task<> {
        for (int i = 0; i < 4; ++i) {
            while (popup && !popup->IsClosed()) co_await NextFrame();
            popup = PopupHost::Show<ui::MessagePopup>();
        }
    });

    Loader()->ReLogin(/*delay=*/0);
    ASSERT_TRUE(Within(5, [] { return !Loader()->IsReloggingIn(); }));
    // The task can end only after all four later popups have been shown, so the re-login has
    // outlasted the whole chain.
    EXPECT_TRUE(next.IsDone());
    EXPECT_FALSE(PopupHost::IsOpen<ui::MessagePopup>());
}

TEST_F(GameLoaderTest, OfTwoNetworkErrorsInOnePopupOnlyTheFirstIsRetried) {
    Start(Probe::Mode::Works);
    ASSERT_TRUE(Within(3, &IsPastSplash));
    app->Run(1);
    auto retried = New<std::string>();
    for (char name : {'A', 'B'})
        Signals::Send(bases::ErrorHandlerBase::NetworkError([retried, name] { *retried += name; }));
    app->Run(1);
    // The count of 1 shows that both errors share one popup. Closing it runs the retry of A, and B
    // is dropped.
    EXPECT_EQ(PopupHost::CloseAllIfVisible<errors::NetworkErrorPopup>(), 1);
    app->Run(1);
    EXPECT_EQ(*retried, "A");
}

}  // namespace
}  // namespace game::startup
