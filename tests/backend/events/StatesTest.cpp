#include "Kinds.h"
#include "backend/BackendTest.h"
#include "backend/core/Feature.h"

namespace game::backend {
namespace {

// A phone and a tablet of one player, which play an event whose score is in the game's own state.
class StatesOfTwoDevices : public BackendTest {
protected:
    void Begin(const std::string& kind, const std::string& list, const std::string& key, const std::string& record) {
        NeedKinds(kind);
        Command({"events", kind});
        Command({"schedule", kind, R"({"record":{"requiredSagaLevel":1,)" + record + "}}"});
        Command({"event", kind, "48"});
        m_phone = Register();
        m_list = list;
        m_key = key;
        m_id = TextIn(Apply(m_phone)[list][0], "id");
        m_tablet = m_phone;
        Apply(m_tablet);
        m_now += MINUTE;
    }

    std::string State(const std::string& members) const {
        Json state, operation;
        state.Set(m_key, "{" + members + "}");
        operation.Set("type", "EventState");
        operation.Set("eventId", m_id);
        operation.Set("state", state);
        return operation.Write();
    }

    std::string Claim(const std::string& type, const std::string& members) const {
        return R"({"type":")" + type + R"(","eventId":")" + m_id + "\"," + members + "}";
    }

    // The tablet sends what it did so long ago.
    Json SendLate(const std::vector<std::string>& operations, int64_t ago) {
        Json body;
        for (auto& text : operations) {
            auto operation = Json::Parse(text);
            operation.Set("id", ++m_tablet.lastOperationId);
            operation.Set("timestamp", m_now - ago);
            body.Set("operations", body["operations"]).Add(std::move(operation));
        }
        body.Set("deviceId", m_tablet.device.id);
        body.Set("stateTime", m_tablet.stateTime);
        return Post(m_tablet, "operation/apply", body.Write());
    }

    Json StateIn(const Json& answer) const { return Json::Parse(answer[m_list][0]["state"][m_key].AsText()); }

    Client m_phone, m_tablet;
    std::string m_list, m_key, m_id;
};

TEST_F(StatesOfTwoDevices, MilestonesThatWereReachedOfflineAreKeptAndPaidOnce) {
    Begin("milestone", "milestoneEvents", "MilestoneState",
          R"("milestones":[{"targetScore":10,"reward":[{"type":"Currency","id":"HardCoin","amount":7}]},
                           {"targetScore":20,"reward":[{"type":"Currency","id":"HardCoin","amount":9}]}])");
    m_now += 10 * MINUTE;
    auto coins = Count(Apply(m_phone, {State(R"("TotalScore":4)")}), "HardCoin");
    auto first = Claim("MilestoneClaim", R"("milestoneIndex":0)");
    m_now += MINUTE;
    auto state = SendLate({State(R"("TotalScore":11,"LastShownMilestone":1)"), first,
                           R"({"type":"ClaimBundle","bundleId":")" + m_id + "_0\"}"},
                          5 * MINUTE);
    EXPECT_EQ(Count(state, "HardCoin"), coins + 7);
    EXPECT_EQ(StateIn(state)["TotalScore"].AsInt(), 4 + 11);
    m_now += MINUTE;
    // The phone has not heard of it, goes on from its own score, and shows the same prize.
    state = Apply(m_phone, {State(R"("TotalScore":10)"), first});
    EXPECT_FALSE(BundleIn(state, m_id + "_0"));
    EXPECT_EQ(StateIn(state)["TotalScore"].AsInt(), 10 + 11);
    EXPECT_EQ(StateIn(state)["LastShownMilestone"].AsInt(), 1);
    m_now += MINUTE;
    EXPECT_EQ(StateIn(Apply(m_phone, {State(R"("TotalScore":3)")}))["TotalScore"].AsInt(), 3)
        << "Who knows all states may change them as before.";
}

TEST_F(StatesOfTwoDevices, HammersAndChestsOfBothAreKept) {
    Begin("hideaway", "hideawayEvents", "HatchlingHideaway", R"("other":0)");
    m_now += 10 * MINUTE;
    Apply(m_phone, {State(R"("CurrentRound":1,"TotalScore":30,"CurrentScore":12)")});
    auto state = SendLate({State(R"("CurrentRound":2,"TotalScore":25,"CurrentScore":1,"ClaimedChests":[1])"),
                           Claim("HatchlingHideaway", R"("rewardIndex":1)")},
                          5 * MINUTE);
    EXPECT_TRUE(BundleIn(state, "hideaway_" + m_id + "_1"));
    auto merged = StateIn(state);
    EXPECT_EQ(merged["CurrentRound"].AsInt(), 2);
    EXPECT_EQ(merged["TotalScore"].AsInt(), 30 + 25);
    EXPECT_EQ(merged["CurrentScore"].AsInt(), 1 + 30);
    EXPECT_EQ(merged["ClaimedChests"].Write(), "[1]");
}

TEST_F(StatesOfTwoDevices, PointsOfBothAddUpAlsoIfAnAnswerIsLost) {
    constexpr const char* KINDS[][3] = {{"hideaway", "hideawayEvents", "HatchlingHideaway"},
                                        {"arena", "zodidozUvovoEvents", "ZodidozUvovo"}};
    for (auto& [kind, list, key] : KINDS) {
        Begin(kind, list, key, R"("other":0)");
        auto points = [&](int count) {
            auto all = std::to_string(count);
            return State(R"("TotalScore":)" + all + R"(,"CurrentScore":)" + all);
        };
        Apply(m_phone, {points(10)});
        Apply(m_tablet);
        m_now += HOUR;
        SendLate({points(14), points(18)}, MINUTE);  // The tablet never gets this answer.
        m_now += MINUTE;
        EXPECT_EQ(StateIn(Apply(m_phone, {points(15)}))["CurrentScore"].AsInt(), 10 + 8 + 5) << kind;
        m_now += MINUTE;
        EXPECT_EQ(StateIn(SendLate({points(20)}, 0))["CurrentScore"].AsInt(), 10 + 10 + 5);
        m_now += MINUTE;
        EXPECT_EQ(StateIn(Apply(m_phone, {points(24)}))["CurrentScore"].AsInt(), 10 + 10 + 6)
            << "The phone had heard of 23.";
    }
}

TEST_F(StatesOfTwoDevices, APileWaitsWhileTheOtherDeviceHandsInItsOwn) {
    Begin("wager", "collectionEvents", "WagerState", R"("other":0)");
    m_now += 10 * MINUTE;
    for (int level = 1; level <= 3; ++level) Win(m_phone, level);
    Apply(m_phone, {State(R"("TotalScore":50,"CurrentScore":50,"LevelsComplete":3)")});
    auto handIn = [&](int score) { return Claim("WagerScoreSubmit", R"("score":)" + std::to_string(score)); };
    auto state = SendLate({handIn(20), State(R"("TotalScore":60,"CurrentScore":0,"LevelsComplete":0)")}, 5 * MINUTE);
    EXPECT_EQ(state[m_list][0]["score"].AsInt(), 20);
    EXPECT_EQ(StateIn(state)["CurrentScore"].AsInt(), 50);
    m_now += MINUTE;
    state = Apply(m_phone, {handIn(50), State(R"("TotalScore":60,"CurrentScore":0,"LevelsComplete":0)")});
    EXPECT_EQ(state[m_list][0]["score"].AsInt(), 50);
    EXPECT_EQ(StateIn(state)["CurrentScore"].AsInt(), 0);
}

TEST_F(StatesOfTwoDevices, LaunchesOfBothCountAndTheWaitingFlightStays) {
    Begin("kite", "kiteEvents", "KiteFestivalState", R"("scorePerLevel":[10,25,45],"scoreAddition":25)");
    m_now += 10 * MINUTE;
    for (int level = 1; level <= 3; ++level) Win(m_phone, level);
    auto launch = [&](int score) { return Claim("KiteScoreSubmit", R"("score":)" + std::to_string(score)); };
    Apply(m_phone,
          {launch(10), State(R"("CurrentScore":10,"SubmitsDone":1,"UnsubmittedScore":25,"LevelsComplete":2)")});
    auto wonOffline = R"({"type":"SagaLevel","level":1,"hasRaisedLevel":true})";
    auto state = SendLate({wonOffline, wonOffline, wonOffline, launch(45),
                           State(R"("CurrentScore":45,"SubmitsDone":1,"UnsubmittedScore":0,"LevelsComplete":0)")},
                          5 * MINUTE);
    EXPECT_EQ(StateIn(state)["CurrentScore"].AsInt(), 55);
    EXPECT_EQ(StateIn(state)["UnsubmittedScore"].AsInt(), 25);
    EXPECT_EQ(StateIn(state)["LevelsComplete"].AsInt(), 2);
    EXPECT_EQ(Apply(m_phone, {launch(25)})[m_list][0]["score"].AsInt(), 80);
}

TEST_F(StatesOfTwoDevices, PropsThatBothBuyAtTheSameTimeAreAllThere) {
    Begin("photoshoot", "photoshoots", "PhotoshootState", R"("other":0)");
    auto props = [&](const std::string& backdrops, const std::string& order) {
        auto grid = R"({"Items":[[)" + backdrops + "]]}";
        return State(R"("BoughtItems":)" + grid + R"(,"ActivatedItems":)" + grid + R"(,"PurchaseOrder":[)" + order +
                     "]");
    };
    m_now += 10 * MINUTE;
    Apply(m_phone, {props("1,1,0", "0,1")});
    auto merged = StateIn(SendLate({props("0,0,1", "2")}, 5 * MINUTE));
    EXPECT_EQ(merged["BoughtItems"]["Items"][0].Write(), "[1,1,1]");
    EXPECT_EQ(merged["ActivatedItems"]["Items"][0].Write(), "[1,1,0]") << "The phone has chosen later.";
    EXPECT_EQ(merged["PurchaseOrder"].Size(), 3u);
}

// All others wait while the server merges them.
TEST_F(StatesOfTwoDevices, LongMadeUpListsAreMergedInAMoment) {
    Begin("hideaway", "hideawayEvents", "HatchlingHideaway", R"("other":0)");
    auto chests = [&](int first, int count, const char* device) {
        Json list;
        for (int i = 0; i < count; ++i) list.Add(first + i);
        auto operation = Json::Parse(State(R"("ClaimedChests":)" + list.Write()));
        operation.Set("deviceId", device);
        return operation.Write();
    };
    std::vector<std::string> states{chests(0, 5000, "a"), chests(5000, 4000, "b")};
    EXPECT_EQ(StateIn(Apply(m_phone, states))["ClaimedChests"].Size(), 9000);
    auto start = std::chrono::steady_clock::now();
    Apply(m_phone, std::vector(300, chests(7, 1, "c")));
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
}

TEST_F(StatesOfTwoDevices, AHeistPaysTheNodesOfBothWays) {
    auto node = [](int level, int coins) {
        return R"({"nodeType":"RewardInstant","level":)" + std::to_string(level) +
               R"(,"rewards":[{"type":"Currency","id":"HardCoin","amount":)" + std::to_string(coins) + "}]}";
    };
    for (std::string kind : {"heist", "dive"}) {
        Begin(kind, "heistEvents", "NimbraHeist",
              R"("rounds":[{"roundEndType":"Recycle","paths":[{"nodes":[)" + node(2, 5) + "," + node(6, 8) + "]}]}]");
        auto claim = [&](int index) {
            return Claim("HeistClaim", R"("roundIndex":0,"pathIndex":0,"nodeIndex":)" + std::to_string(index));
        };
        m_now += 10 * MINUTE;
        // The phone has finished the way, and begins it again.
        Apply(m_phone, {State(R"("TotalScore":7,"CurrentScore":1,"RecycleCount":1)")});
        auto state = SendLate({State(R"("TotalScore":9,"CurrentScore":6)"), claim(1)}, 5 * MINUTE);
        EXPECT_EQ(BundleIn(state, m_id + "_0-0-1")["items"][0]["amount"].AsInt(), 8) << kind;
        EXPECT_EQ(StateIn(state)["TotalScore"].AsInt(), 9);
        EXPECT_EQ(StateIn(state)["RecycleCount"].AsInt(), 1);
        ClaimBundle(m_phone, m_id + "_0-0-1");
        EXPECT_FALSE(BundleIn(SendLate({claim(1)}, 5 * MINUTE), m_id + "_0-0-1"));
    }
}

// The tablet has won more without a network before the end, and comes back when the phone has already seen that end.
struct LateProgress {
    std::string kind, list, key, record, onPhone, onTablet;
    int coinsOfPhone, coinsOfTablet;
};

class LateProgressOfTwoDevices : public StatesOfTwoDevices, public testing::WithParamInterface<LateProgress> {
protected:
    std::string Progress(const std::string& progress) const {
        if (!GetParam().key.empty()) return State(progress);
        return R"({"type":"EventScores","eventScores":[{"eventId":")" + m_id + R"(","score":)" + progress + "}]}";
    }

    std::string ClaimOfEnd() const { return R"({"type":"ClaimBundle","bundleId":")" + m_id + "_final\"}"; }
};

TEST_P(LateProgressOfTwoDevices, IsPaidOnceByAnotherEnd) {
    auto& late = GetParam();
    Begin(late.kind, late.list, late.key, late.record);
    int64_t coins = Count(Apply(m_phone, {Progress(late.onPhone)}), "HardCoin");
    m_now += 3 * DAY;
    for (auto* device : {&m_phone, &m_tablet}) Renew(*device);
    Apply(m_phone);
    coins += late.coinsOfPhone;
    EXPECT_EQ(Count(ClaimBundle(m_phone, m_id + "_final"), "HardCoin"), coins);

    EXPECT_TRUE(BundleIn(SendLate({Progress(late.onTablet)}, 2 * DAY + HOUR), m_id + "_final"));
    coins += late.coinsOfTablet;
    EXPECT_EQ(Count(SendLate({ClaimOfEnd()}, 0), "HardCoin"), coins);
    if (!late.key.empty())  // A state is sent again with each change.
        EXPECT_FALSE(BundleIn(SendLate({Progress(late.onTablet)}, 2 * DAY), m_id + "_final"));
    EXPECT_EQ(Count(Apply(m_phone), "HardCoin"), coins);
}

constexpr auto SEVEN_AND_NINE_COINS =
    R"("milestones":[{"targetScore":10,"reward":[{"type":"Currency","id":"HardCoin","amount":7}]},
                     {"targetScore":20,"reward":[{"type":"Currency","id":"HardCoin","amount":9}]}])";
constexpr auto TWO_NODES = R"("rounds":[{"roundEndType":"End","paths":[{"nodes":[
    {"nodeType":"RewardChoice","level":1,"rewards":[{"type":"Currency","id":"HardCoin","amount":7}]},
    {"nodeType":"Final","level":3,"rewards":[{"type":"Currency","id":"HardCoin","amount":9}]}]}]}])";
constexpr auto RACE = R"("targetScore":3,"roundRewards":[],"rewards":[[{"type":"Currency","id":"HardCoin","amount":9}],
    [{"type":"Currency","id":"HardCoin","amount":9}],[{"type":"Currency","id":"HardCoin","amount":9}],
    [{"type":"Currency","id":"HardCoin","amount":9}],[{"type":"Currency","id":"HardCoin","amount":9}],
    [{"type":"Currency","id":"HardCoin","amount":9}],[{"type":"Currency","id":"HardCoin","amount":9}]])";

INSTANTIATE_TEST_SUITE_P(
    Kinds, LateProgressOfTwoDevices,
    testing::Values(LateProgress{"milestone", "milestoneEvents", "MilestoneState", SEVEN_AND_NINE_COINS,
                                 R"("TotalScore":11)", R"("TotalScore":31)", 7, 9},
                    LateProgress{"heist", "heistEvents", "NimbraHeist", TWO_NODES, R"("TotalScore":1,"CurrentScore":1)",
                                 R"("TotalScore":3,"CurrentScore":3)", 7, 9},
                    LateProgress{"eventshop", "shopEvents", "", R"("rewards":[{"price":2,"items":[]}])", "1", "1", 0,
                                 0},
                    LateProgress{"flashrace", "flashRaceEvents", "", RACE, "1", "2", 0, 9}),
    [](auto& info) { return info.param.kind; });

}  // namespace
}  // namespace game::backend
