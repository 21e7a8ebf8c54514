#include "shared/FakeEvents.h"
#include "shared/Fakes.h"
#include "shared/contracts/IEventServices.h"
#include "shared/services/AnalyticsActionsMetadataRegister.h"
#include "shared/services/PlayerSkillAnalyticsLogic.h"
#include "shared/services/TutorialStepAnalytics.h"

namespace game::events {
class RollingOfferEvent;
class SpecialEvent;
}  // namespace game::events

namespace game::services {
namespace {

using namespace contracts;
using Source = records::InventoryItemBundleSourceType;

struct Progress : Object, IPlayerProgress {
    int GetSagaLevel() override { return 42; }

    int GetPlayerLevel() override { return 1; }
};

class AnalyticsHelpersTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        auto query = New<FakeEventQuery>();
        query->running[&KeyName<events::RollingOfferEvent>] = New<FakeEvent>("rolling");
        query->running[&KeyName<events::SpecialEvent>] = New<FakeEvent>("spring", "SpringFair");
        services->Instance<FakeEventQuery, IEventQuery>(query);
        services->Single<Progress, IPlayerProgress>();
        services->Single<RecordingAnalytics, IAnalyticsManager>();
        services->Single<MemoryPrefs, IUserPrefs>();
    }

    Ref<Container> services = New<Container>();
};

TEST_F(AnalyticsHelpersTest, BundlesTellWhereTheyCameFrom) {
    auto all = services->Create<AnalyticsActionsMetadataRegister>();
    all->Initialize();
    const std::string guid = "01234567-89ab-cdef-0123-456789abcdef";

    struct {
        Source source;
        std::string id, sourceData, message, metadata;  // The metadata is: action | sub-actions | source id.
    } cases[] = {
        {Source::KiteEvent, guid + "_2", "", "", "reward_event|kite_festival_event||" + guid},
        {Source::HatchlingHideaway, "x", "", "", "event_reward|Duridarev Iravuduv||x"},
        {Source::Gift, "g", "", R"({"messageType": "WelcomeBack"})", "gift|welcome_back_gift||g"},
        {Source::Gift, "g", "", "Hello!", "gift|gift||g"},
        {Source::IAP, guid, "coins_3", "", "purchase|coins_3||" + guid},
        {Source::OneTimeReward, "o", "CorvaneAccountLogin", "", "halvex|signup||o"},
        {Source::OneTimeReward, "o", "FacebookLike", "", "facebook_like|FacebookLike||o"},
        {Source::DailyReward, "d", R"({"rewardNumber": 5})", "", "daily_reward|day_5||d"},
        {Source::DailyReward, "d", "?", "", "daily_reward|day_unknown||d"},
        {Source::RaceEvent, "r", "ad_reward", "", "reward_event|race_event_ad||r"},
        {Source::RankedLeague, "l", R"({"eventId": "e"})", "", "league_reward|league_same_rank||l"},
        {Source::RankedLeague, "l", R"({"rankProgress": 2})", "", "league_reward|||l"},
        {Source::RankedLeague, "l", "", "", "|||"},
        {Source::SagaProgress, "s", "", "", "reward_chest|s||saga_level_42"},
        {Source::SagaProgress, "s", R"({"chapterId": "c"})", "", "chapter_complete|||saga_level_42"},
        {Source::SagaProgress, "s", R"({"surpriseChest": true, "chapterId": "c"})", "",
         "surprise_chest|||saga_level_42"},
        {Source::NimbraAlbum, "a_3", "", "", "reward_event|nimbra_album_event|complete_set|a_3"},
        {Source::NimbraAlbum, "a_final", "", "", "reward_event|nimbra_album_event|complete_album|a_final"},
        {Source::NimbraAlbum, "a_purchase_chest_3", "", "",
         "reward_event|nimbra_album_event|open_big_reward_chest|a_purchase_chest_3"},
        {Source::SpecialEvent, "spring_final", "", "", "reward_event|SpringFair||spring_final"},
        {Source::SinglePlayerEventProgress, "autumn_1", "", "", "reward_event|event_progress||autumn_1"},
        {Source::RollingOfferEvent, "b", "", "", "rolling_offer|b||rolling"},
        {Source::QuestOfferEvent, "b", "", "", "quest_offer|b||b"},
        {Source::FlockRush, "b", "", "", "event_reward|FlockRush||"},
    };

    for (auto& c : cases) {
        auto provider = all->GetProvider(c.source);
        ASSERT_TRUE(provider) << c.metadata;
        auto m = provider->GetMetadata({c.id, c.source, c.sourceData, c.message, {}});
        EXPECT_EQ(m.Action + '|' + m.ActionSub1 + '|' + m.ActionSub2 + '|' + m.SourceId, c.metadata);
    }
    int without = 0;
    for (auto source : EnumOf(Source()).values) without += !all->GetProvider(static_cast<Source>(source));
    EXPECT_EQ(without, 5);  // Nobody grants their bundles.
    EXPECT_FALSE(all->GetProvider(Source::SuperBomb));

    all->GetProvider(Source::SpecialEvent)->GetMetadata({"", Source::SpecialEvent, "", "", {}});
    ExpectError("bundle from SpecialEvent has no id, using default sub action 'special_event'");
}

TEST_F(AnalyticsHelpersTest, SkilledPlayersAreToldByTheirFirstLevels) {
    struct {
        int levels, moves;
        bool retried;
        PlayerSkillResult result;
    } cases[] = {{20, 225, false, PlayerSkillResult::P90}, {20, 226, false, PlayerSkillResult::P75},
                 {20, 240, false, PlayerSkillResult::P75}, {20, 241, false, PlayerSkillResult::None},
                 {20, 100, true, PlayerSkillResult::None}, {19, 100, false, PlayerSkillResult::None}};

    for (auto& c : cases) {
        PlayerSkillAnalyticsLogic logic;
        EXPECT_EQ(logic.ProcessLevelCompleted(21, 1, true), PlayerSkillResult::None);
        auto result = PlayerSkillResult::None;
        for (int level = 1; level <= c.levels; ++level)
            result =
                logic.ProcessLevelCompleted(level, level == 1 ? c.moves - c.levels + 1 : 1, !c.retried || level > 1);
        EXPECT_EQ(result, c.result) << c.moves;
        EXPECT_EQ(logic.TotalMovesUsed, c.moves);
    }
}

TEST_F(AnalyticsHelpersTest, TutorialStepsAreToldOnce) {
    auto prefs = services->Resolve<IUserPrefs>();
    auto& events = services->Resolve<IAnalyticsManager>().As<RecordingAnalytics>()->events;
    prefs->SetInt(TutorialStepAnalytics::StepKey, 4);
    prefs->SetString(TutorialStepAnalytics::SavedDataKey, "[{");
    auto steps = services->Create<TutorialStepAnalytics>();
    steps->Init();
    ExpectError("tutorial steps");
    EXPECT_TRUE(steps->IsInit());
    for (int number : {1, 1, 2}) Signals::Send(TutorialStepEvent{"Core", "Rusk", number});
    EXPECT_EQ(events, (std::vector<std::string>{
                          "tutorial_step_start tutorial_type=Core tutorial_step_id=Rusk tutorial_step_number=5",
                          "tutorial_step_start tutorial_type=Core tutorial_step_id=Rusk tutorial_step_number=6"}));

    steps->Reset();
    steps->Init();  // This happens after a restart.
    for (int number : {2, 3}) Signals::Send(TutorialStepEvent{"Core", "Rusk", number});
    ASSERT_EQ(events.size(), 3u);
    EXPECT_TRUE(events[2].ends_with("number=7"));
    steps->Reset();
    Signals::Send(TutorialStepEvent{"Core", "Rusk", 9});
    EXPECT_EQ(events.size(), 3u);
}

}  // namespace
}  // namespace game::services
