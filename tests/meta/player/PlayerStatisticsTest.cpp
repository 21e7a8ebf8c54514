#include "Support.h"
#include "meta/player/LevelActionsStatistics.h"
#include "shared/bases/AttemptsHistory.h"
#include "shared/contracts/IProtectedAttempts.h"

namespace game::player {
namespace {

using namespace contracts;
using namespace records;

class PlayerStatisticsTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        Installer::Run("App", *Scenes::Services());
        stats = Scenes::Services()->Resolve<IPlayerStatistics>();
        stats.As<IInitialize>()->Initialize();
    }

    Ref<IPlayerStatistics> stats;
};

TEST_F(PlayerStatisticsTest, EachHappeningCountsUnderItsOwnNameAndNoOther) {
    using enum StatType;
    using Type = MoveEventType;
    auto moves = [](Type type, int count, MoveEventSource source = MoveEventSource::None) {
        return [=] { Signals::Send(MoveCountEvent{.Moves = count, .Type = type, .Source = source}); };
    };
    auto send = [](auto signal) { return [=] { Signals::Send(decltype(signal)(signal)); }; };
    const std::pair<std::function<void()>, std::map<StatType, int>> cases[] = {
        {send(MatchablesMatchedEvent{.MatchIndex = 2, .Amount = 1}), {{BallCollected3, 1}, {Match2Count, 1}}},
        {send(MatchablesMatchedEvent{.Amount = 9}), {{BallCollected1, 9}, {Match9Count, 1}}},
        {send(MatchablesMatchedEvent{.Amount = 14}), {{BallCollected1, 14}, {Match10Count, 1}}},
        {send(MatchablesBlastedEvent{.matchableAmounts = {0, 4}}), {{BallCollected2, 4}}},
        {send(BoosterFormedEvent{.Type = 1, .Level = 2}), {{Booster2SpawnedL, 1}}},
        {send(BoosterFormedEvent{.Type = 0, .Level = 3}), {}},
        {send(BoosterActivatedEvent{.BirdType = BirdType{0}, .Level = 1, .BlastFlags = BlastFlag::Circle}),
         {{Booster3BlownM, 1}}},
        {send(BoosterActivatedEvent{.BirdType = BirdType{0}, .BlastFlags = BlastFlag::Vertical}), {}},
        {send(PowerUpUsedEvent{.itemID = InventoryEnums::PowerUpItemID::ColourRemoval, .amount = 1}), {}},
        {send(PowerUpUsedEvent{.itemID = InventoryEnums::PowerUpItemID::ChargedBooster, .amount = 1}),
         {{PowerUp4Used, 1}}},
        {moves(Type::Add, 5, MoveEventSource::Purchase),
         {{MovesAcquired, 5}, {MovesAddedCoins, 5}, {Plus5MovesAcquired, 1}}},
        {moves(Type::Add, 3, MoveEventSource::VideoAd),
         {{MovesAcquired, 3}, {MovesAddedAds, 3}, {Plus3MovesAcquired, 1}}},
        {moves(Type::PlusMovesBlock, 3), {{MovesAcquired, 3}, {MovesAddedMedallion, 3}}},
        {moves(Type::DynamicMoves, -2), {{DynamicMovesAdded, -2}}},
        {moves(Type::Total, 20), {}},
    };
    for (auto& c : cases) {
        c.first();
        std::map<StatType, int> counted;
        for (int type = 0; type <= Bits(CoinNuggetSpawned); ++type)
            if (int count = stats->GetStatCount(StatType{type}, /*isTotalStat=*/false)) counted[StatType{type}] = count;
        EXPECT_EQ(counted, c.second) << &c - cases;
        stats->ProcessSessionStats(/*applyToTotalStats=*/false);
    }
    EXPECT_EQ(stats->GetStatCount(MovesAcquired, /*isTotalStat=*/true), 0);
}

TEST_F(PlayerStatisticsTest, ALossEndsTheFirstTryUnlessAProtectionForgaveIt) {
    struct Protection : Object, IProtectedAttempts {
        std::optional<LevelAttemptData> attempt;

        std::optional<LevelAttemptData> LastProtectedAttempt() override { return attempt; }
    };

    auto protection = New<Protection>();
    Scenes::Services()->Instance<IProtectedAttempts>(protection);
    auto play = [&](int level, bool wins) {
        Signals::Send(BeforeStartLevelEvent{.CurrentLevel = level});
        for (int move = 0; move < 3; ++move)
            Scenes::Services()->Resolve<ILevelCompletionStatistics>()->RegisterMovesSpent(
                level, /*isRewardLevel=*/false, LevelType::Saga, /*movesLeft=*/20);
        stats->ProcessLevelEndStats({.CurrentLevel = level, .IsCompleted = wins, .CollectedCoins = 40});
        stats->ProcessSessionStats(wins);
        return stats->GetStatCount(StatType::FirstTryWins, /*isTotalStat=*/true);
    };
    EXPECT_EQ(play(1, /*wins=*/true), 1);
    EXPECT_EQ(play(2, /*wins=*/false), 1);
    EXPECT_EQ(play(2, /*wins=*/true), 1);
    EXPECT_EQ(play(3, /*wins=*/false), 1);
    protection->attempt = *stats->GetAttemptsHistory()->Last();
    EXPECT_EQ(play(3, /*wins=*/true), 2);
    EXPECT_EQ(stats->GetStatCount(StatType::RewardCoins, /*isTotalStat=*/true), 120);
}

}  // namespace
}  // namespace game::player
