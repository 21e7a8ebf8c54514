// The races with a leaderboard, for the boosters of one bird or for won levels. The bird races run side by side here,
// which they never do by their dates. So each must keep to its own bird.
#include "Kinds.h"
#include "events/hub/EventManager.h"
#include "journeys/TwoDevices.h"
#include "server/operations/LevelCompleteOperations.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game {
namespace {

class BirdRaces : public Journey {
protected:
    void BeginRaces(const std::string& kinds, const std::string& changes) {
        NeedKinds(kinds);
        Settings().events = kinds;
        Settings().mixesSound = false;
        Begin({.level = 10, .atHome = true});
        for (auto kind : Split(kinds, ','))
            for (auto& change : {std::string(R"({"record":{"requiredSagaLevel":4}})"), changes})
                Command({"schedule", std::string(kind), change});
        Restart();
    }

    Json OnServer(std::string_view configuration) {
        auto races = StateOnServer()["collectionEvents"];
        for (auto& race : races.Items())
            if (race["configuration"].AsText() == configuration) return race;
        return {};
    }
};

using RaceOnTwoDevices = OnTwoDevices<BirdRaces>;

TEST_F(RaceOnTwoDevices, LevelsThatBothHaveWonCountOnEither) {
    BeginRaces("levelrace", R"({"periodHours":168,"lengthHours":168,"offsetHours":0})");
    auto win = [&](int levels) {
        for (int i = 0; i < levels; ++i) {
            GoHome();
            EnterLevel();
            WinLevel();
        }
        GoHome();
    };
    win(1);
    Sync();
    auto score = OnServer("LevelRace")["score"].AsInt();
    ASSERT_GT(score, 0);
    TakeUp("tablet");
    TakeUp("phone");
    TakeUp("tablet");
    SetOnline(false);
    win(1);
    TakeUp("phone");
    SetOnline(true);
    win(2);
    Sync();
    auto onPhone = OnServer("LevelRace")["score"].AsInt();
    ASSERT_GT(onPhone, score);
    TakeUp("tablet");
    Sync();
    EXPECT_GT(OnServer("LevelRace")["score"].AsInt(), onPhone);
    EXPECT_EQ(NextLevel(), 13);
}

TEST_F(BirdRaces, EachRaceCountsOnlyItsOwnBird) {
    BeginRaces("rusk,quillo,gusk", "{}");
    std::array<int, 3> formed{};
    auto listening =
        Signals::Connect<contracts::BoosterFormedEvent>([&](contracts::BoosterFormedEvent& e) { ++formed.at(e.Type); });
    WinAndGoHome();
    Sync();
    ASSERT_GT(formed[0], formed[1]) << "The level must tell the birds apart.";
    EXPECT_EQ(OnServer("Rusk")["score"].AsInt(), formed[0]);
    EXPECT_EQ(OnServer("Quillo")["score"].AsInt(), formed[1]);
    EXPECT_EQ(OnServer("Gusk")["score"].AsInt(), formed[2]);

    auto hub = Service<events::EventManager>();
    server::CollectableStats counted{.stats = {{"ruskBoostersCreated", 1},
                                               {"quilloBoostersCreated", 2},
                                               {"guskBoostersCreated", 3},
                                               {"ruskBoosters", 10},
                                               {"quilloBoosters", 20},
                                               {"guskBoosters", 30}}};
    int number = 0;
    for (auto bird : {"Rusk", "Quillo", "Gusk"}) {
        auto race = hub->GetEventById(std::string(OnServer(bird)["id"].AsText()));
        ++number;
        EXPECT_EQ(hub->ScoreForLevel(race, counted, true), number) << bird;
        race->countCreatedBoosters = false;
        EXPECT_EQ(hub->ScoreForLevel(race, counted, true), 10 * number) << bird;
    }
}

struct Race {
    std::string kind, configuration, joinPopup, popup;
    int wins;  // Each rival has one point.
};

class Races : public BirdRaces, public testing::WithParamInterface<Race> {};

TEST_P(Races, AreJoinedByAWinAndPayTheirPrizeOnce) {
    auto& [kind, configuration, joinPopup, popup, wins] = GetParam();
    BeginRaces(kind, R"({"rivals":{"firstScore":0,"lowestScore":0,"highestScore":0}})");
    Meet(joinPopup);
    Tap(joinPopup + "/Confirm");
    WinAndGoHome(wins);
    Tap(configuration + "_EventBadge/Badge");
    WaitForPopup(popup);
    EXPECT_EQ(OnServer(configuration)["leaderboard"]["players"].Size(), 20u);
    Tap(popup + "/Close");
    Command({"event", kind, "0"});
    Sync();
    Restart();
    int coins = ItemCount("HardCoin");
    Meet(popup);
    WaitForText("You finished #1!");
    Tap(popup + "/Claim");
    WaitUntil("the prize", [&] { return ItemCount("HardCoin") == coins + 80; });
    GoHome();
    EXPECT_FALSE(CanTap(configuration + "_EventBadge/Badge"));
    Restart();
    GoHome();
    Audit();
}

INSTANTIATE_TEST_SUITE_P(Kinds, Races,
                         testing::Values(Race{"rusk", "Rusk", "BirdRaceJoinPopup", "BirdRacePopup", 1},
                                         Race{"levelrace", "LevelRace", "LevelRaceJoinPopup", "LevelRacePopup", 2}),
                         [](auto& info) { return info.param.configuration; });

}  // namespace
}  // namespace game
