#include "journeys/Journey.h"
#include "shared/bases/GameLoaderBase.h"
#include "shared/bases/ShopPopupBase.h"

namespace game {
namespace {

struct BadConfiguration {
    const char *name, *asset, *members;
    const char* logLine;
    const char* absent;  // A popup that is never met, or a text that the shop does not show.
};

const BadConfiguration CASES[] = {
    {"EmptyShop", "ShopOrderConfig", R"({"visibleBundles":[],"highlightedBundles":[]})", "The shop is off", "$"},
    {"UnknownProduct", "ShopOrderConfig", R"({"visibleBundles":["nothing"]})", "ID nothing not found", "More offers"},
    {"NoOffers", "OfferConfig", R"({"Offers":[]})", "The offers are off", "OfferPopup"},
    {"OfferWithoutDuration", "OfferConfig",
     R"({"Offers":[{"OfferID":"brief","TriggerType":"LevelComplete","IapID":"offer_starter"}]})", "brief is off",
     "OfferPopup"},
    {"OfferOfUnknownProduct", "OfferConfig",
     R"({"Offers":[{"OfferID":"odd","TriggerType":"LevelComplete","IapID":"nothing","DurationSeconds":60}]})",
     "Could not find product", "OfferPopup"},
    {"NoLevelUpRewards", "RewardConfig", R"({"LevelUpRewardThresholds":[]})", "No level rewards", "ChestReceivedPopup"},
    {"UnusableLevelUpRewards", "RewardConfig",
     R"({"LevelUpRewardThresholds":[{"fromLevel":0,"rewards":[{"items":[
         {"type":"Currency","id":"HardCoin","amount":0},{"type":"Toy","id":"Kite","amount":1}]}]}]})",
     "0 HardCoin, 1 Kite", "ChestReceivedPopup"},
    {"NoDailyRewards", "RewardConfig", R"({"DailyRewardConfig":[]})", "daily rewards are off", "DailyRewardsPopup"},
    {"UnknownDailyReward", "RewardConfig",
     R"({"DailyRewardConfig":[{"days":[{"items":[{"type":"PowerUp","id":"Wand","amount":1}]}]}]})", "1 Wand",
     "DailyRewardsPopup"},
    {"NoMilestones", "MilestoneCelebrationConfig", R"({"Rewards":[]})", "The milestones are off",
     "MilestoneCelebrationRewardPopup"},
    {"UnknownMilestoneReward", "MilestoneCelebrationConfig",
     R"({"Rewards":[{"LevelNumber":5,"Rewards":[{"type":"PowerUp","id":"Wand","amount":1}]}]})", "1 Wand",
     "MilestoneCelebrationRewardPopup"},
};

class BadConfigurationJourney : public Journey, public testing::WithParamInterface<BadConfiguration> {};

// The next day has a daily reward, and the win brings a player level, a milestone and the offers' trigger.
TEST_P(BadConfigurationJourney, TheFeatureIsOffWithOneLineInTheLogAndTheGameGoesOn) {
    auto& bad = GetParam();
    Begin({.level = 5, .items = {{"PlayerXP", 549}}, .atHome = true});
    GoHome();
    std::vector<LogLevel> lines;
    LogListener listener([&](LogLevel level, const std::string& line) {
        if (line.find(bad.logLine) != std::string::npos) lines.push_back(level);
    });
    Command({"configure", "GameParameters",
             R"({"dailyRewardsSettings":{"dailyRewardSwitch":true,"dailyRewardsSagaLevel":4}})"});
    Command({"configure", bad.asset, bad.members});
    bases::GameLoaderBase::LoaderInstance()->ReLogin(/*delay=*/0);
    Wait(6);
    LetHoursPass(24);
    EnterLevel();
    WinLevel();
    EnterLevel();
    Tap("Pause");
    Tap("PausePopup/Leave");
    WaitForScene("DezeroRava");
    Wait(3);
    EnterLevel();
    bases::ShopPopupBase::Open("test", {});
    Wait(1);

    EXPECT_FALSE(PopupsMet().contains(bad.absent) || Shows(bad.absent));
    EXPECT_EQ(NextLevel(), 6);
    Audit();
    ASSERT_EQ(lines.size(), 1u);
    if (lines[0] == LogLevel::Error) ExpectFinding(bad.logLine);
}

INSTANTIATE_TEST_SUITE_P(Configurations, BadConfigurationJourney, testing::ValuesIn(CASES),
                         [](auto& info) { return std::string(info.param.name); });

}  // namespace
}  // namespace game
