/*
 * Plays levels by sending signals for matches, destroyed objects, rewards and boosters, and checks
 * how goals, moves, victory and defeat follow. Start builds a level with the goals asked for and
 * brings it to the running state, and the helpers then send events and read the progress. Victory
 * shows in the level no longer running, defeat in the cancelled power-ups of a level that still
 * runs. The last test loads the real scene instead, because there goals wait for their flyers.
 */
#include "core/rules/goals/LevelGoals.h"

#include "Support.h"
#include "core/boosters/powerups/PowerUpManager.h"
#include "core/rules/Board.h"
#include "core/rules/stability/LevelStability.h"

namespace game::rules {
namespace {

using contracts::MoveCountEvent;
using records::GoalType;
using records::MoveEventType;
using Target = records::LevelGoalsData::GoalTarget;

// The level cancels the power-ups when it is won or out of moves.
class Tools : public boosters::PowerUpManager {
public:
    void OnAwake() override {}

    void OnEnabled() override {}

    void OnFrame() override {}

    void CancelAll() override { ++cancelled; }

    int cancelled = 0;
};

COMPONENT(Tools);

class LevelGoalsTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        Signals::Connect<MoveCountEvent>([this](MoveCountEvent& e) { moves.push_back(e); });
        Signals::Connect<contracts::FiveMovesLeftSignal>([this] { ++warnings; });
    }

    void Start(int movesAmount, std::vector<LevelGoals::SingleGoal> asked) {
        // The former level must go first, or it would go on answering the same signals.
        if (goals) DestroyNow(goals->Owner());
        level = Instantiate(Assets::Template("Level", Json::Parse(R"({
            "TevikLevel": {"levelGoals": "#Level", "powerUps": "#Level", "spawner": "#Level", "levelCamera": "#Camera"},
            "LevelGoals": {"tevikLevel": "#Level"}, "Tools": {}, "SpawnableSpawner": {},
            "children": [{"name": "Camera", "LevelCamera": {"cam": "#Camera"}, "Camera": {}}]})")))
                    ->Find<level::TevikLevel>();
        goals = level->LevelGoals();
        auto data = New<records::LevelGoalsData>();
        data->MovesAmount = movesAmount;
        data->Goals = std::move(asked);
        // The goals are set before the level starts, since starting puts them to use.
        goals->SetData(data);
        Board::Start(level);
        // Events from the start itself are dropped, so moves[0] is the first one a test causes.
        moves.clear();
    }

    int Left(std::size_t goal) { return goals->Progress()->Goals().at(goal)->Amount; }

    // The list has the right length but no real bubbles in it, so a goal falls at once and not
    // after a flight.
    static void Match(int color, int amount) {
        contracts::Matchables matched(static_cast<std::size_t>(amount));
        Signals::Send(contracts::MatchablesMatchedEvent{.MatchIndex = color, .Amount = amount, .Matched = matched});
    }

    static void Destroyed(const std::string& guid, int color = -1) {
        Signals::Send(contracts::DestroyedEvent{.TemplateGuid = guid, .MatchIndex = color});
    }

    bool IsWon() { return !level->IsLevelRunning(); }

    // Winning cancels the power-ups as well, so the count alone would not tell defeat from
    // victory.
    bool IsLost() { return level->IsLevelRunning() && level->Owner()->Find<Tools>()->cancelled > 0; }

    Ref<LevelGoals> goals;
    Ref<level::TevikLevel> level;
    std::vector<MoveCountEvent> moves;
    int warnings = 0;
};

TEST_F(LevelGoalsTest, AMatchBringsWhatIsAskedForAndCostsAMove) {
    Start(20, {{.TargetId = 1, .Amount = 10}, {.TargetId = 2, .Amount = 3}});
    Match(1, 4);
    EXPECT_EQ(Left(0), 6);
    EXPECT_EQ(Left(1), 3);
    // The Remove event comes before the move is taken off and still says 20; the Total after it
    // says 19.
    ASSERT_EQ(moves.size(), 2u);
    EXPECT_EQ(moves[0].Type, MoveEventType::Remove);
    EXPECT_EQ(moves[0].MovesLeft, 20);
    EXPECT_EQ(moves[1].Type, MoveEventType::Total);
    EXPECT_EQ(moves[1].Moves, 19);
    Match(2, 5);
    // Five against the three asked for stops at 0 and does not go below.
    EXPECT_EQ(Left(1), 0);
    EXPECT_FALSE(IsWon());
    Match(1, 6);
    EXPECT_TRUE(IsWon());
}

TEST_F(LevelGoalsTest, GoalsTakeWhatTheyName) {
    struct Case {
        LevelGoals::SingleGoal goal;
        const char* guid;
        int id, taken;
    };

    // A goal with id -1 takes any colour of its guid, and one with id 2 refuses colour 3 but
    // accepts an object without a colour. A rescue goal takes nothing from things destroyed.
    for (auto& c :
         std::vector<Case>{{{.TargetId = 1}, "", 1, 1},
                           {{.TargetId = 1}, "", 2, 0},
                           {{.TargetId = 1}, "rock", 1, 0},  // A rock of that colour is no bubble.
                           {{.Target = Target::LevelObject, .TargetId = -1, .TargetGuid = "rock"}, "rock", 3, 1},
                           {{.Target = Target::LevelObject, .TargetId = 2, .TargetGuid = "rock"}, "rock", 3, 0},
                           {{.Target = Target::LevelObject, .TargetId = 2, .TargetGuid = "rock"}, "rock", -1, 1},
                           {{.Target = Target::LevelObject, .TargetGuid = "rock"}, "egg", -1, 0},
                           {{.Type = GoalType::Rescue, .TargetId = 1}, "", 1, 0}}) {
        c.goal.Amount = 5;
        Start(20, {c.goal});
        Destroyed(c.guid, c.id);
        EXPECT_EQ(Left(0), 5 - c.taken) << c.goal.TargetGuid << c.goal.TargetId << " " << c.guid << c.id;
    }
}

TEST_F(LevelGoalsTest, RescuedOnesCountAndRewardsAddUpToTheLastMove) {
    Start(2, {{.Type = GoalType::Reward, .Target = Target::LevelObject, .TargetGuid = "coin"},
              {.Type = GoalType::Rescue, .Target = Target::Spawnable, .Amount = 1, .TargetGuid = "egg"}});
    Signals::Send(RewardCollectedEvent{"coin", 7, nullptr});
    // A reward goal counts upwards from 0, unlike the others, so it cannot end the level before
    // the moves are used up.
    EXPECT_EQ(Left(0), 7);
    Signals::Send(contracts::RescueAreaReachedEvent{});
    EXPECT_EQ(Left(1), 0);
    EXPECT_FALSE(IsWon());
    Match(0, 2);
    Match(0, 2);
    // The two matches spend both moves, but victory waits: it is not there after 0.8 s and is
    // there after 1.2 s.
    RunFrames(40);
    EXPECT_FALSE(IsWon());
    RunFrames(20);
    EXPECT_TRUE(IsWon());
    EXPECT_FALSE(IsLost());
}

TEST_F(LevelGoalsTest, TheLastMoveLosesTheLevelUnlessItsWorkIsStillToBeDone) {
    // Each round spends its only move on the wrong colour and then waits 2.8 s, just short of the
    // defeat at 3 s.
    auto start = [&] {
        Start(1, {{.TargetId = 1, .Amount = 3}});
        Match(0, 2);
        RunFrames(140);
        EXPECT_FALSE(IsLost());  // 3 s are not over
    };
    start();
    RunFrames(20);
    EXPECT_TRUE(IsLost());

    start();  // Late ones are awaited.
    // The event starts the 3 s anew, so 2.8 s more are not enough to lose. It also takes one of
    // the three asked for, and the match of two below brings the rest.
    Signals::Send(contracts::DestroyedEvent{.MatchIndex = 1, .RestartLevelFailCounter = true});
    RunFrames(140);
    EXPECT_FALSE(IsLost());
    Match(1, 2);
    EXPECT_TRUE(IsWon());
    RunFrames(200);
    EXPECT_FALSE(IsLost());
    // The winning match was made with no move left, which took the count to -1 and logged this
    // error.
    ExpectError("below zero: -1");

    start();  // A duck still swims.
    auto tracker = level->Find<LevelStabilityTracker>();
    tracker->Hold();
    RunFrames(200);
    EXPECT_FALSE(IsLost());
    tracker->Release();
    // These 1.2 s are enough because the wait does not begin again with a full 3 s after the
    // release.
    RunFrames(60);
    EXPECT_TRUE(IsLost());

    start();  // It leaves in time.
    Signals::Send<contracts::LoadMetaSceneEvent>();
    Signals::Send(contracts::BoosterActivatedEvent{.ActivationType = records::BoosterActivationType::ChainReaction});
    RunFrames(200);
    EXPECT_FALSE(IsLost());
}

TEST_F(LevelGoalsTest, FiveMovesLeftAreToldOnceAndExtraMovesShown) {
    Start(6, {{.TargetId = 1, .Amount = 3}});
    auto booster = [](auto by) { Signals::Send(contracts::BoosterActivatedEvent{.ActivationType = by}); };
    // A chain reaction costs no move, so 6 remain; the booster set off by the user costs one and
    // brings the count to 5.
    booster(records::BoosterActivationType::ChainReaction);
    EXPECT_EQ(warnings, 0);
    booster(records::BoosterActivationType::UserActivated);
    EXPECT_EQ(warnings, 1);
    Signals::Send(MoveCountEvent{.Moves = 1, .Type = MoveEventType::Add});
    // The last event is the answer to the one just sent and holds the new total: 5 + 1 = 6, then 6
    // + 3 = 9.
    EXPECT_EQ(moves.back().Moves, 6);
    EXPECT_FALSE(moves.back().InstantUpdateUI);
    Signals::Send(MoveCountEvent{.Moves = 3, .Type = MoveEventType::PlusMovesBlock});
    EXPECT_EQ(moves.back().Moves, 9);
    EXPECT_TRUE(moves.back().InstantUpdateUI);
    // Four matches lead from 9 to 5 for the second time, and the warning must not be repeated.
    for (int i = 0; i < 4; ++i) Match(0, 2);
    EXPECT_EQ(goals->Progress()->MovesLeft(), 5);
    EXPECT_EQ(warnings, 1);
}

TEST_F(LevelGoalsTest, AGoalFallsWhenItsFlyersLand) {
    Scenes::Load("CoreLevel");
    RunFrames(1);
    level = Scenes::Find<level::TevikLevel>();
    goals = level->LevelGoals();
    // The scene brings its own goals, which are replaced here before the level starts and reads
    // them.
    goals->Data()->MovesAmount = 9;
    goals->Data()->Goals = {{.TargetId = 1, .Amount = 3}, {.TargetId = 2, .Amount = 1}};
    Board::Start(level);
    int met = 0;
    Signals::Connect<contracts::GoalCollectionComplete>([&] { ++met; });
    auto bubble = Instantiate(Assets::Get<Entity>("core/bubbles/Bubble"), level->Owner())->Find<objects::Matchable>();
    for (int i = 0; i < 2; ++i)  // The second one sends more than are missing.
        Signals::Send(contracts::MatchablesMatchedEvent{.MatchIndex = 1, .Amount = 2, .Matched = {bubble, bubble}});
    // All four icons are in the air and nothing has been taken off yet. When they have landed the
    // goal stops at 0, not -1, and its completion is told once.
    EXPECT_EQ(Left(0), 3);
    EXPECT_EQ(goals->ActiveGoalFlierCount(*goals->Progress()->Goals()[0]), 4);
    RunFrames(150);
    EXPECT_EQ(Left(0), 0);
    EXPECT_EQ(goals->ActiveGoalFlierCount(*goals->Progress()->Goals()[0]), 0);
    EXPECT_EQ(met, 1);
    // The second goal still lacks one, so the level goes on.
    EXPECT_FALSE(IsWon());
}

}  // namespace
}  // namespace game::rules
