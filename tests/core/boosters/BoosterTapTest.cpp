#include "Support.h"
#include "core/boosters/BoosterManager.h"
#include "core/boosters/ball/BoosterBall.h"
#include "core/level/format/CoreLevelLoader.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/TouchableObject.h"
#include "core/objects/presentation/LevelCamera.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "shared/contracts/LoadedLevelInfo.h"

namespace game::boosters {
namespace {

class BoosterTapTest : public GameTest {};

TEST_F(BoosterTapTest, AShortTapSetsABirdOffWhileMovesAreAllowed) {
    auto loader = New<level::CoreLevelLoader>(nullptr, nullptr);
    loader
        ->AddNewContentPathAsync(records::LevelContentType::BuiltIn, level::CoreLevelLoader::BuiltInContentPath(), {},
                                 false)
        .Result();
    auto document = loader->LoadLevelInfoByNumberAsync(1, {}).Result()->LevelJson;
    Scenes::Load("CoreLevel");
    RunFrames(1);
    auto level = Scenes::Find<level::TevikLevel>();
    ASSERT_TRUE(level->CreateLevelFromJson(document));
    RunFrames(500);
    auto bird =
        level->Boosters()
            ->CreateBooster(records::BlastFlag::Horizontal, 4, {0, 0}, records::BoosterFormType::Matched, false, true)
            ->Find<BoosterBall>();
    RunFrames(100);
    auto press = [&](int frames) {
        Input::Press(1, level->LevelCamera()->Camera()->ToScreen(bird->Owner()->Position()));
        RunFrames(frames);
        Input::Release(1);
        RunFrames(3);
        return bird->Activated();
    };
    EXPECT_FALSE(press(40)) << "a long one shows what it would hit";

    auto startsToMerge =
        bird->Owner()->Find<objects::TouchableObject>()->OnTouchEnded.Add([&](bool) { bird->SetMergingFlag(true); });
    EXPECT_FALSE(press(3));
    EXPECT_FALSE(bird->ManuallyTriggered()) << "another booster that sets it off later would use a move";
    startsToMerge.Dispose();
    bird->SetMergingFlag(false);

    EXPECT_TRUE(press(3));
    EXPECT_FALSE(level->CanMakeMove());
    RunFrames(100);
    EXPECT_FALSE(bird->Owner()->IsActive());
    EXPECT_TRUE(level->CanMakeMove());
}

}  // namespace
}  // namespace game::boosters
