/*
 * Plays the whole application and checks which level or scene follows a win, a restart and a level
 * that cannot be built. Start creates the application and fetches its services, and End takes both
 * down again, so that one test can start the game twice. The tests wait by running the app in
 * small steps until a condition holds. The service references are valid only between Start and
 * End.
 */
#include "app/root/Application.h"

#include "Support.h"
#include "core/level/facade/CoreManager.h"
#include "engine/app/App.h"
#include "engine/scene/Assets.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/IInventory.h"

namespace game::root {
namespace {

class ApplicationTest : public GameTest {
protected:
    void Start() {
        game.emplace();
        core = Scenes::Services()->Resolve<level::CoreManager>();
        progress = Scenes::Services()->Resolve<contracts::ICoreProgress>();
        game->PlayLevel();
    }

    void End() {  // This does what closing the window does.
        Frame::Quit();
        game.reset();
        core = nullptr;
        progress = nullptr;
        StaticReset::RunAll();
        Time::UseGivenClock();
    }

    // Checks before each step of 0.1 s, so a condition that already holds costs no game time. The
    // last check decides when the time has run out.
    template <class F> bool Within(float seconds, F reached) {
        for (; seconds > 0 && !reached(); seconds -= 0.1f) app.Run(0.1f);
        return reached();
    }

    bool PlaysLevel(int number) {
        return Within(10, [&] { return core->IsLevelRunning() && core->LastLoadedLevelNumber() == number; });
    }

    App app;
    std::optional<Application> game;
    Ref<level::CoreManager> core;
    Ref<contracts::ICoreProgress> progress;
};

TEST_F(ApplicationTest, LevelsFollowEachOtherAlsoAfterARestart) {
    Start();
    ASSERT_TRUE(PlaysLevel(1));
    core->TevikLevelInstance()->LevelCompleted(false);
    ASSERT_TRUE(PlaysLevel(2));
    End();
    Start();
    // A first start begins at level 1 because SetUp deletes the test's files, so reaching level 2
    // here shows that the progress survived the restart.
    EXPECT_TRUE(PlaysLevel(2));
}

TEST_F(ApplicationTest, ALevelThatCannotBeBuiltLeadsHome) {
    Start();
    ASSERT_TRUE(PlaysLevel(1));
    core->LoadEditorLevel(R"({ "levelVersion": "1" })");
    EXPECT_TRUE(Within(10, [] { return Scenes::Active()->Name() == "DezeroRava"; }));
    ExpectError("The level cannot be played");
    // Drops whatever else the failed level logged, since TearDown would report it.
    TakeErrors();
    // The play popup opens by itself at home. Its button would close it.
    app.Run(3);
    ui::PopupHost::CloseAll(/*closeImmediately=*/true);
    Signals::Send<contracts::LoadCoreLevelEvent>();
    EXPECT_TRUE(PlaysLevel(1));
}

}  // namespace
}  // namespace game::root
