/*
 * Checks the version rule of the splash screen, and the life of a preloaded scene from being held
 * to being activated, cancelled or refused. The scene loading runs as tasks, so each result is
 * fetched through WaitFor, which keeps running frames until the task ends.
 */
#include "app/startup/SplashScreen.h"

#include "Support.h"
#include "app/startup/SceneLoadingManager.h"

namespace game::startup {
namespace {

using SplashScreenTest = GameTest;

TEST_F(SplashScreenTest, VersionsAreComparedByTheNumbersThatBothHave) {
    const struct {
        const char *build, *minimum;
        bool needsUpdate;
    } CASES[] = {{"2.10.0", "2.9.5", false}, {"2.9.0", "2.10", true}, {"3", "3.0.1", false},
                 {"3.0.0", "3.0.0", false},  {"3.1x", "3.1", true},   {"3.0.0", "", false},
                 {"3.0.0", "3.0.1", true}};

    // The table lists the build first, but NeedsUpdate takes the minimum first. Parts compare as
    // numbers, so 2.9.0 is below 2.10 because 9 is less than 10. For 3 and 3.0.1 only the 3 is
    // compared, and no update is needed.
    for (auto& c : CASES)
        EXPECT_EQ(SplashScreen::NeedsUpdate(c.minimum, c.build), c.needsUpdate) << c.build << " " << c.minimum;
}

TEST_F(SplashScreenTest, APreloadedSceneIsHeldUntilItIsActivatedOrDropped) {
    auto scenes = New<SceneLoadingManager>();
    EXPECT_TRUE(WaitFor(scenes->PreloadSceneAsync("Demo", LoadMode::Additive)));
    // Asking again for a held scene succeeds too, and the count below shows that only one copy
    // comes of it.
    EXPECT_TRUE(WaitFor(scenes->PreloadSceneAsync("Demo", LoadMode::Additive)));
    RunFrames(3);
    EXPECT_FALSE(Scenes::Find("Demo"));
    EXPECT_FLOAT_EQ(scenes->GetLoadProgress("Demo"), 0.9f);
    EXPECT_TRUE(WaitFor(scenes->WaitAndActivatePreloadedSceneAsync("Demo")));
    EXPECT_EQ(Scenes::Active()->Name(), "Demo");
    EXPECT_EQ(std::ranges::count(Scenes::All(), "Demo", [](auto& scene) { return scene->Name(); }), 1);
    // Activation used up the preload, so a second one fails and logs an error.
    EXPECT_FALSE(WaitFor(scenes->ActivatePreloadedSceneAsync("Demo")));
    ExpectError("was not preloaded");

    CancelSource cancel;
    auto preload = scenes->PreloadSceneAsync("Effects", LoadMode::Additive, cancel.Token());
    // Cancelled before the test has run another frame. The task gives false and logs no error, or
    // TearDown would report it.
    cancel.Cancel();
    EXPECT_FALSE(WaitFor(preload));
    EXPECT_FALSE(scenes->IsScenePreloading("Effects"));
    EXPECT_FALSE(WaitFor(scenes->PreloadSceneAsync("Nowhere", LoadMode::Additive)));
    ExpectError("Failed to start loading scene 'Nowhere'");
}

}  // namespace
}  // namespace game::startup
