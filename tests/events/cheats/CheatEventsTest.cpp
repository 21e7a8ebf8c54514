#include "events/cheats/CheatJourney.h"

#include "Kinds.h"
#include "events/framework/CheatEvents.h"
#include "events/framework/EventManagerMapping.h"
#include "events/framework/SinglePlayerEvent.h"
#include "events/hub/EventRules.h"
#include "shared/contracts/IEventServices.h"

namespace game::events {
namespace {

TEST_F(CheatEvents, EveryKindStartsAtOnceShowsItsPopupsAndSurvivesARestartOrIsDeleted) {
    BeginWithCheats(12);
    std::vector<std::string> names;
    for (auto& strategy : Service<AddEventStrategyFactoryCheats>()->Strategies()) names.push_back(strategy->Name());
    EXPECT_GE(names.size(), 9u);
    for (auto& name : names) {
        SCOPED_TRACE(name);
        auto& all = Service<AddEventStrategyFactoryCheats>()->Strategies();
        auto ev = Start(**std::ranges::find_if(all, [&](auto& each) { return each->Name() == name; }));
        ASSERT_TRUE(ev);
        auto id = ev->Id();
        auto hub = Service<EventManager>();
        EXPECT_TRUE(hub->IsParticipatingInEvent(Find(id), /*onlyEligible=*/true) || hub->RulesOf(*ev).NeedsTeam());
        Sync();
        GoHome();
        Restart();
        GoHome();
        ASSERT_TRUE(Find(id)) << "It is stored on the device.";
        Service<ICheatEvents>()->RemoveCheatEvent(id);
        EXPECT_FALSE(Find(id));
    }
}

TEST_F(CheatEvents, AWonLevelScoresOnceAndThePrizesStayAfterASync) {
    NeedKinds("milestone,arena");
    BeginWithCheats(12);
    auto id = Start(Source::MilestoneEvent)->Id();
    auto arena = Start(Source::ZodidozUvovo)->Id();
    EnterLevel();
    WinLevel();
    Sync();
    int score = Find(arena)->Score();
    EXPECT_GT(score, 0);
    auto& rows = Find(arena).As<LeaderboardEvent>()->leaderboard->players;
    EXPECT_TRUE(std::ranges::any_of(rows, [=](auto& row) { return row.score == score; }));
    GoHome();
    Sync();
    EXPECT_EQ(Find(arena)->Score(), score) << "The server's answers do not add the level again.";
    EXPECT_TRUE(Find(id));
    Audit();
}

TEST_F(CheatEvents, ARaceIsFilledEndedAndPaysItsPrizeOnce) {
    NeedKinds("rusk");
    BeginWithCheats(28);
    auto id = Start(Source::RuskEvent)->Id();
    GoHome();
    OpenDebugger();
    Tap("Panel/AddPlayer");
    Tap("Panel/AddScore");
    Wait(1);
    EXPECT_EQ(Find(id).As<LeaderboardEvent>()->leaderboard->players.size(), 2u);
    EXPECT_EQ(Find(id)->Position(), 1);
    int coins = ItemCount("HardCoin");
    Tap("Panel/End");
    Tap("EventDebugTool/Events");
    Wait(6);
    Meet("BirdRacePopup");
    GoHome();
    int prize = ItemCount("HardCoin") - coins;
    EXPECT_GT(prize, 0);
    EXPECT_FALSE(Find(id));
    Sync();
    Restart();
    GoHome();
    Sync();
    EXPECT_EQ(ItemCount("HardCoin"), coins + prize) << "The server keeps it.";
    EXPECT_FALSE(Find(id));
}

TEST_F(CheatEvents, EachTapBringsTheNextPrizeOfAPassAlsoWhileItIsExplained) {
    NeedKinds("seasonpass");
    BeginWithCheats(28);
    auto id = Start(Source::SeasonPassEvent)->Id();
    GoHome();
    OpenDebugger();
    int tier = Find(id).As<SinglePlayerEvent>()->GetCurrentTier();
    for (int tap = 0; tap < 3; ++tap) {
        Tap("Panel/ToReward");
        Wait(1.5);
    }
    Tap("EventDebugTool/Events");
    GoHome();
    EXPECT_EQ(Find(id).As<SinglePlayerEvent>()->GetCurrentTier(), tier + 3);
}

TEST_F(CheatEvents, ALadderThatNobodyBoughtEndsByItself) {
    NeedKinds("progress");
    BeginWithCheats(41);
    auto id = Start(Source::ProgressOffer)->Id();
    GoHome();
    WinAndGoHome();
    OpenDebugger();
    Tap("Panel/End");
    Tap("EventDebugTool/Events");
    Settle();
    EXPECT_FALSE(Find(id));
}

TEST_F(CheatEvents, AnEventOfTheServerGetsPointsAsFromALevel) {
    NeedKinds("arena");
    Settings().events = "arena";
    Settings().cheats = true;
    Begin({.level = 30, .atHome = true});
    Command({"event", "arena", "48"});
    Sync();
    auto arena = StateOnServer()["zodidozUvovoEvents"][0];
    auto id = std::string(arena["id"].AsText());
    Service<EventManager>()->CheatAddEventScore(Find(id), 7);
    EXPECT_EQ(Find(id)->Score(), 7);
    Sync();
    EXPECT_EQ(StateOnServer()["zodidozUvovoEvents"][0]["score"].AsInt(), 7);
}

TEST_F(CheatEvents, WithoutTheOptionNothingOfThemIsThere) {
    NeedKinds("arena");
    Settings().events = "none";
    Begin({.level = 12, .atHome = true});
    GoHome();
    EXPECT_FALSE(CanTap("Cheats"));
    EXPECT_FALSE(Scenes::Services()->IsBound<ICheatEvents>());
    auto ev = Start(Source::ZodidozUvovo);
    EXPECT_FALSE(Find(ev->Id()));
}

TEST(CheatTemplates, ItemsAreConvertedFromTheirShortForm) {
    auto items = EventsCheatHelper::ConvertToInventoryItemStacked(
        {{"Pre-Quillo", 2}, {"UnlimitedLives", 30}, {"UnlimitedBooster1", 5}, {"Avatar1294", 1}, {"HardCoin", 7}});
    const records::InventoryItemStacked EXPECTED[] = {{"PreLevelBooster", "Booster2", 2},
                                                      {"Progress", "UnlimitedLives", 30},
                                                      {"Timed", "UnlimitedBooster1", 5},
                                                      {"Avatar", "1294", 1},
                                                      {"Currency", "HardCoin", 7}};
    ASSERT_EQ(items.size(), std::size(EXPECTED));
    for (std::size_t i = 0; i < items.size(); ++i) EXPECT_EQ(items[i], EXPECTED[i]) << i;
}

}  // namespace
}  // namespace game::events
