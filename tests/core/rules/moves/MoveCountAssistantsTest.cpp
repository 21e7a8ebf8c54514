#include "Support.h"
#include "core/level/format/LevelGoalsDataRuntime.h"
#include "core/rules/moves/MoveCountAssistants.h"
#include "engine/scene/Scene.h"
#include "foundation/records/Levels.h"
#include "journeys/Journey.h"
#include "shared/bases/ClientOperationManagerBase.h"
#include "shared/bases/UserDataBase.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/parameters/ParameterRecords.h"

namespace game::rules {
namespace {

using level::LevelGoalsDataRuntime;

class MoveCountAssistantsTest : public Journey {
protected:
    void SetUp() override {
        Begin({.level = 4});
        EnterLevel();
    }

    template <class Assistant, class... A> static int MovesWith(const Ref<Assistant>& assistant, A... arguments) {
        records::LevelGoalsData authored;
        authored.MovesAmount = 25;
        authored.SuperBombMovesAmount = 18;
        auto goals = New<LevelGoalsDataRuntime>(authored);
        assistant->OnLevelGoalsInit(goals, arguments...);
        return goals->MovesAmount();
    }

    void BeginNextSession() {
        auto platform = Service<contracts::IOsprinServices>();
        platform->SetSessionCount(platform->SessionCount() + 1);
    }

    void BackdateAttempt(const char* key, int minutes) {
        Service<bases::UserDataBase>()->Set(key, bases::ClientOperationManagerBase::ServerUtcTime() - minutes * 60'000);
    }
};

TEST_F(MoveCountAssistantsTest, ARetryKeepsTheSuperBombsMovesForTheSessionOrTheCooldown) {
    auto assistant = Scenes::Services()->Create<LevelGoalsSuperBombMoveCountAssistant>();
    EXPECT_EQ(MovesWith(assistant, /*superBombActive=*/false), 25);
    EXPECT_EQ(MovesWith(assistant, /*superBombActive=*/true), 18);
    for (auto [minutes, isNewSession, moves] :
         {std::tuple(11, false, 18), {9, true, 18}, {11, false, 18}, {11, true, 25}}) {
        BackdateAttempt("Last_Time_With_Super_Bomb", minutes);
        if (isNewSession) BeginNextSession();
        EXPECT_EQ(MovesWith(assistant, /*superBombActive=*/false), moves) << minutes;
    }
}

TEST_F(MoveCountAssistantsTest, ARetryUsesTheLargestEntryThatItsRememberedStreakReaches) {
    auto config = New<parameters::StreakBasedDifficulty>();
    *config = {.Enabled = true,
               .MinMoves = 21,
               .MaxMoveCountDecrease = 9,
               .MaxMoveCountIncrease = 4,
               .MoveCountCooldownSeconds = 600};
    auto& setup = config->RangeSetups.emplace_back();
    setup.Enabled = true;
    setup.DefaultMoveCountChanges = {{3, 0.1f}, {5, 0.2f}, {-2, -0.2f}, {-4, -0.9f}};
    setup.DifficultyBasedDecreaseMultipliers["veryEasy"] = 0.5f;
    auto data = New<parameters::GameParameterData>(*Service<parameters::GameParametersBase>()->Data());
    data->WinStreakBasedDifficulty = config;
    Service<parameters::GameParametersBase>()->SetData(data);
    auto assistant = Scenes::Services()->Create<LevelGoalsWinStreakMoveCountAssistant>();
    auto userData = Service<bases::UserDataBase>();
    userData->Set("Last_Level_With_WinStreak_Moves", 4);
    BackdateAttempt("Last_Time_With_WinStreak_Moves", 1);
    for (auto [streak, moves] : {std::pair(1, 25), {4, 27}, {7, 29}, {-2, 23}, {-4, 21}}) {
        userData->Set(LevelGoalsWinStreakMoveCountAssistant::LastStreakKey, streak);
        EXPECT_EQ(MovesWith(assistant), moves) << streak;
    }
}

}  // namespace
}  // namespace game::rules
