#include "core/hud/widgets/PauseButton.h"

#include "Support.h"
#include "core/boosters/BoosterManager.h"
#include "core/boosters/ball/BoosterBall.h"
#include "core/level/root/TevikLevel.h"
#include "core/rules/goals/LevelGoals.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Assets.h"

namespace game::hud {
namespace {

class PauseButtonTest : public GameTest {};

TEST_F(PauseButtonTest, TheLastMoveIsPlayedToItsEnd) {
    Physics::SetRunning(false);
    auto root = Instantiate(Assets::Template("Level", Json::Parse(R"({
        "TevikLevel": {"matchManager": "#Level", "spawner": "#Level", "levelCamera": "#Camera", "levelGoals": "#Level",
            "templateManager": "core/Templates", "boosters": "#Boosters", "m_boosterExplosion": "#Boosters"},
        "SpawnableSpawner": {}, "MatchManager": {}, "LevelGoals": {"tevikLevel": "#Level"}, "PauseButton": {"m_tevikLevel": "#Level"},
        "children": [{"name": "Camera", "LevelCamera": {"cam": "#Camera"}, "Camera": {}},
            {"name": "Boosters", "use": "core/boosters/Boosters"}]})")));
    auto pause = root->Find<PauseButton>();
    auto level = root->Find<level::TevikLevel>();
    EXPECT_FALSE(pause->CanPause()) << "it has not started";
    level->Boosters()->Init(level);
    level->LevelGoals()->Init();
    auto canPauseWith = [&](int moves) {
        level->LevelGoals()->Progress()->SetMovesAmount(moves);
        return pause->CanPause();
    };
    EXPECT_TRUE(canPauseWith(1));
    EXPECT_FALSE(canPauseWith(0));

    auto bird = level->Boosters()->CreateBooster(records::BlastFlag::Circle, 4, {}, records::BoosterFormType::Matched,
                                                 false, true);
    level->Boosters()->AddActivatedBoostersToQueue({bird->Find<boosters::Booster>()});
    ASSERT_TRUE(level->Boosters()->HasActiveBoosters());
    EXPECT_FALSE(canPauseWith(1));
    EXPECT_TRUE(canPauseWith(2));
}

}  // namespace
}  // namespace game::hud
