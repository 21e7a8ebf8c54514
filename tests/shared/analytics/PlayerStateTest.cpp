// The parts of the player's state that depend on live events.
#include "shared/analytics/PlayerState.h"

#include "../Fakes.h"
#include "Support.h"
#include "app/root/Application.h"
#include "shared/analytics/NimbraPassAnalytics.h"
#include "shared/bases/CoreManagerBase.h"
#include "shared/contracts/IAnalyticsSources.h"
#include "shared/contracts/IGameMode.h"

namespace game::analytics {
namespace {

struct BusyDay : contracts::IEventHubAnalyticsSource,
                 contracts::IPhotoshootAnalytics,
                 contracts::IExpertModeAnalytics,
                 contracts::ILeagueAnalytics,
                 contracts::IChargedBoosterAnalytics,
                 contracts::IRollingOfferAnalytics,
                 contracts::IPiggyBankAnalytics {
    std::optional<WinStreak> GetWinStreak() override { return WinStreak{.Id = "streak-7", .TiersCount = 3}; }

    int GetWinStreakLevel() override { return 3; }

    std::optional<Photoshoot> GetPhotoshoot() override { return {}; }

    ExpertModeRun GetExpertModeRun() override { return {{12, 40, 77}, 2}; }

    LeagueRank GetLeagueRank() override { return {"Gold", 4}; }

    bool IsChargedBoosterEnabled() override { return true; }

    std::vector<std::string> GetRollingOfferProductIds() override { return {"roll"}; }

    std::string GetPiggyBankProductId() override { return "piggy"; }

    std::vector<NameAndId> GetEligibleEvents() override { return {{"kite", "k1"}, {"heist", "h2"}}; }
};

class PlayerStateTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        game.emplace();
        services = New<Container>(Scenes::Services());
        services->Instance<BusyDay, contracts::IEventHubAnalyticsSource, contracts::IPhotoshootAnalytics,
                           contracts::IExpertModeAnalytics, contracts::ILeagueAnalytics,
                           contracts::IChargedBoosterAnalytics, contracts::IRollingOfferAnalytics,
                           contracts::IPiggyBankAnalytics>(New<BusyDay>());
    }

    void TearDown() override {
        services = nullptr;
        game.reset();
        GameTest::TearDown();
    }

    std::optional<root::Application> game;
    Ref<Container> services;
};

TEST_F(PlayerStateTest, RunningEventsAreReported) {
    auto state = services->Create<PlayerState>()->Build({});
    contracts::Parameters expected{{"streak_event", "1"},
                                   {"streak_event_type", "WinStreakClassic"},
                                   {"streak_full", "1"},
                                   {"photoshoot_multiplier", "1"},
                                   {"chargeable_booster", "1"},
                                   {"league_rank_name", "Gold"},
                                   {"active_offers", "roll,piggy"},
                                   {"active_events", "kite,heist"},
                                   {"active_event_ids", "k1,h2"},
                                   {"event_level_name", "empty"},
                                   {"team_id", "(absent)"},
                                   {"level_tag", "(absent)"}};
    for (auto& [key, value] : expected) EXPECT_EQ(state.Get(key, "(absent)"), value) << key;
}

TEST_F(PlayerStateTest, TheExpertRunReportsTheLevelThatIsPlayedOrWasJustWon) {
    auto state = services->Create<PlayerState>();
    EXPECT_EQ(state->GetExpertModeRunPosition().level, 77);
    services->Resolve<contracts::IGameModeWriter>()->SetActiveMode(records::LevelType::ExpertMode);
    for (auto [playing, position] : {std::pair{77, "3"}, {40, "2"}, {5, "3"}}) {
        services->Resolve<bases::CoreManagerBase>()->ExpertModeLevelNumber = playing;
        EXPECT_EQ(state->Build({}).At("event_level_index"), position) << playing;
    }
}

TEST_F(PlayerStateTest, BeforeThePreferencesAreReadOnlyTheBuildIsReported) {
    struct UnreadPrefs : MemoryPrefs {
        bool IsInit() const override { return false; }
    };

    services->Instance<UnreadPrefs, contracts::IUserPrefs>(New<UnreadPrefs>());
    auto state = services->Create<PlayerState>()->Build({});
    ExpectError("UserPrefs is not init");
    EXPECT_EQ(ToJson(state), R"({"cheat_build":"0"})");
}

TEST(NimbraPassAnalyticsTest, OptionalKeysAppearOnlyWithTheirValues) {
    using Pass = NimbraPassEventAnalyticsExtensions;
    NimbraPassSnapshot pass{.groupId = "g", .rewardPrices = {10, 20}, .position = 4, .score = 90, .currentTier = 1};
    EXPECT_EQ(ToJson(Pass::GetEndAnalyticsParameters(pass, nullptr)), R"({"pass_purchased":"0"})");
    EXPECT_EQ(Pass::GetProgressAnalyticsParameters(pass, nullptr, -1).At("reward_level_amount"), "20");
    EXPECT_FALSE(Pass::GetProgressAnalyticsParameters(pass, nullptr, 2).Contains("reward_level_amount"));
    pass.maxScore = 60;
    pass.isEocActive = true;
    EXPECT_EQ(
        ToJson(Pass::GetEndAnalyticsParameters(pass, nullptr)),
        R"({"event_complete_status":"1.000","pass_purchased":"0","leaderboard_id":"g","leaderboard_position":"4"})");
}

}  // namespace
}  // namespace game::analytics
