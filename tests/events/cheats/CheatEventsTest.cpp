// Events that a developer starts on the own device.
#include "devtools/cheats/menu/CheatPopups.h"
#include "events/cheats/CheatEventStrategy.h"
#include "events/framework/CheatEvents.h"
#include "events/framework/EventManagerMapping.h"
#include "events/framework/SinglePlayerEvent.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRules.h"
#include "events/kinds/seasonpass/SeasonPassInfo.h"
#include "journeys/Journey.h"
#include "shared/bases/UserDataBase.h"
#include "shared/contracts/IEventServices.h"
#include "shared/contracts/IUserPrefs.h"

namespace game::events {
namespace {

using Source = records::InventoryItemBundleSourceType;

class CheatEvents : public Journey {
protected:
    void BeginWithCheats(int level) {
        Settings().cheats = true;
        Settings().mixesSound = false;
        Begin({.level = level, .atHome = true});
        GoHome();
    }

    Ref<Event> Start(IAddCheatEventStrategyBase& strategy) {
        return strategy.AddEvent(Service<EventConfigurationProvider>()->BuiltInConfigurations(), "", {});
    }

    Ref<Event> Start(Source source) { return Start(*Service<AddEventStrategyFactoryCheats>()->Create(source)); }

    Ref<Event> Find(const std::string& id) { return Service<EventManager>()->GetEventById(id); }

    void OpenDebugger() {
        Service<contracts::IUserPrefs>()->SetBool(devtools::CheatBasePopup::CheatEventsPrefsKey, true);
        Scenes::Find<devtools::CheatBasePopup>()->ToggleEventDebugTool(true);
        Tap("Events");
    }
};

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
    BeginWithCheats(12);
    auto id = Start(Source::MilestoneEvent)->Id();
    auto arena = Start(Source::ZodidozUvovo)->Id();
    EnterLevel();
    WinLevel();
    Sync();
    int score = Find(arena)->Score();
    EXPECT_GT(score, 0);
    GoHome();
    Sync();
    EXPECT_EQ(Find(arena)->Score(), score) << "The server's answers do not add the level again.";
    EXPECT_TRUE(Find(id));
    Audit();
}

TEST_F(CheatEvents, ARaceIsFilledEndedAndPaysItsPrizeOnce) {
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

TEST_F(CheatEvents, ALadderThatNobodyBoughtEndsByItself) {
    BeginWithCheats(41);
    auto id = Start(Source::ProgressOffer)->Id();
    GoHome();
    EnterLevel();
    WinLevel();
    GoHome();
    OpenDebugger();
    Tap("Panel/End");
    Tap("EventDebugTool/Events");
    Wait(8);
    GoHome();
    EXPECT_FALSE(Find(id));
}

TEST_F(CheatEvents, ADeveloperAddsHammersInTheTreasuresPopup) {
    BeginWithCheats(40);
    auto id = Start(Source::HatchlingHideaway)->Id();
    GoHome();
    Tap("HatchlingHideaway_EventBadge/Badge");
    Tap("JoinPopup/Go");
    Tap("Controls/Show");
    Tap("Controls/Add100");
    WaitForText("110");
    Tap("HideawayPopup/Close");
    GoHome();
    EXPECT_EQ(Find(id)->Score(), 110);
}

TEST_F(CheatEvents, AnIntroductionPlaysAgainWhenADeveloperAsksForIt) {
    BeginWithCheats(28);
    auto id = Start(Source::SeasonPassEvent)->Id();
    auto isTutorialOver = [&] { return seasonpass::SeasonPassInfo::GetTutorial(*Service<bases::UserDataBase>(), id); };
    Restart();
    GoHome();
    EXPECT_TRUE(isTutorialOver());
    Service<EventManager>()->ResetStartShownPrefsKey(Find(id));
    EXPECT_FALSE(isTutorialOver());
    Restart();
    GoHome();
    EXPECT_TRUE(isTutorialOver());
}

TEST_F(CheatEvents, AnEventOfTheServerGetsPointsAsFromALevel) {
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
