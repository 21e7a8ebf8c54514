// A made-up kind of event that uses what the calendar offers to kinds.
#include "Kinds.h"
#include "backend/BackendTest.h"
#include "backend/events/TierEvents.h"
#include "backend/profile/Profile.h"
#include "engine/files/ScratchFolder.h"
#include "engine/scene/Content.h"
#include "foundation/records/EventRewardSourceData.h"

namespace game::backend {
namespace {

// Tiers to climb, a golden track to buy, and after the last tier a contest among players of one rank.
class Fair : public TierEventKind {
    void OnRequest(PlayerEvent& event) const override {
        if (event.call.now >= event.end && event.record["lateGift"] && event.score == 0) event.score = 1;
    }

    std::string GroupKey(const PlayerEvent& event) const override { return TextIn(event.notes, "rank"); }

    bool JoinsWithPoints(const PlayerEvent& event) const override { return event.score >= 30; }

    void OnTier(PlayerEvent& event, int tier) const override {
        TierEventKind::OnTier(event, tier);
        if (event.notes["bought"]) AddGolden(event, tier);
    }

    bool OnPurchase(PlayerEvent& event, StorePurchase& purchase) const override {
        if (purchase.productId != "coins_100" || event.notes["bought"]) return false;
        event.notes.Set("bought", true);
        purchase.bundle.Items.clear();
        for (int tier = 0; tier < ReachedTiers(event, event.score); ++tier) AddGolden(event, tier);
        return true;
    }

    int MaxLives(const PlayerEvent& event) const override { return event.notes["bought"] ? 8 : 0; }

    bool StaysAfterClaim(const PlayerEvent& event) const override { return event.round < 1; }

    static void AddGolden(PlayerEvent& event, int tier) {
        event.AddBundle("_" + std::to_string(tier) + "_premium", Bundle{.Items = {{"PowerUp", "Hammer", 1}}});
    }
};

BACKEND_EVENT(Fair, .name = "fair", .schedule = "backend/Fair", .list = "fairs", .item = "CoopToken");
BACKEND_EVENT(Fair, .name = "oddfair", .schedule = "backend/Fair", .list = "fairs", .offsetHours = 24);

void Submit(Call& call, const Json& operation) {
    WithCurrentEvent(call, "fair", [&](PlayerEvent& event) {
        if (operation["newRound"]) event.StartRound();
        if (operation["rank"]) event.notes.Set("rank", operation["rank"]);
        if (operation["crown"]) Distinguish(call.Me(), "crown", operation["crown"]);
        event.SetScore(CountIn(operation, "score"));
        event.JoinGroup();
    });
}

void WinPeakLevel(Call& call, const Json& operation) { RewardLevel(call, operation, /*level=*/0); }

BACKEND_OPERATION("FairSubmit", Submit);
BACKEND_OPERATION("FairPeakLevel", WinPeakLevel);

class EventKinds : public BackendTest {
protected:
    void SetUp() override {
        BackendTest::SetUp();
        m_now = MONDAY + HOUR;
        Prepare();
    }

    void Prepare() {
        Command({"events", "fair"});
        Command({"schedule", "fair", R"({"periodHours":48, "lengthHours":24, "offsetHours":24, "shownFromLevel":1,
            "rivals":{"groupSize":6, "firstScore":2, "lowestScore":10, "highestScore":20, "startScore":30,
                      "paceHours":3, "joinHours":2},
            "record":{"requiredSagaLevel":2, "completionReward":[{"type":"Currency","id":"HardCoin","amount":50}],
                      "rewards":[{"price":10,"items":[{"type":"Currency","id":"HardCoin","amount":5}]},
                                 {"price":30,"items":[{"type":"Progress","id":"CoopToken","amount":4}]}]}})"});
        for (auto* client : {&m_me, &m_other}) *client = Register();
    }

    static Json Fair(const Json& state) { return state["fairs"][0]; }

    Json Score(Client& who, int points, const std::string& type = R"("SagaLevel","level":2)") {
        return Apply(who, {R"({"type":)" + type + R"(,"eventScores":[{"eventId":")" + ID + R"(","score":)" +
                           std::to_string(points) + "}]}"});
    }

    Json Claim(const std::string& suffix) { return ClaimBundle(m_me, ID + suffix); }

    Json Buy(const std::string& product, const std::string& id, const std::string& properties = "{}") {
        Post(m_me, "store/purchase",
             R"({"purchaseId":")" + id + R"(","product":")" + product + R"(","properties":)" + properties + "}");
        return Apply(m_me);
    }

    const std::string ID = "fair-20270104";
    Client m_me, m_other;
};

TEST_F(EventKinds, ALockedEventIsShownAndTakesNoPart) {
    auto state = Score(m_me, 40, R"("FairPeakLevel")");
    EXPECT_EQ(TextIn(Fair(state), "id"), ID);
    Apply(m_me, {R"({"type":"JoinEventLeaderboard","eventId":")" + ID + "\"}"});
    EXPECT_EQ(Fair(Apply(m_me))["score"].AsInt(), 0);
    EXPECT_FALSE(Fair(Apply(m_me))["leaderboard"]);
    EXPECT_EQ(Fair(Score(m_me, 5))["score"].AsInt(), 5);
}

TEST_F(EventKinds, AnOperationOfOneKindLeavesTheEventsOfOthersAlone) {
    Win(m_me, 1);
    auto marks = Fair(Score(m_me, 12))["rewards"];
    ASSERT_GT(marks[0]["claimTime"].AsInt(), 0);
    auto state = Apply(
        m_me,
        {R"({"type":"EventState","eventId":")" + ID + R"(","state":{"NimbraHeist":"{\"RecycleCount\":1}"}})",
         R"({"type":"HeistClaim","eventId":")" + ID + "\"}", R"({"type":"TowerStartRun","eventId":")" + ID + "\"}"});
    EXPECT_EQ(Fair(state)["rewards"], marks);
}

TEST_F(EventKinds, EachTierPaysOnceAndTheLastOneBringsTheEndBundle) {
    Win(m_me, 1);
    auto state = Score(m_me, 12);
    EXPECT_TRUE(BundleIn(state, ID + "_0"));
    EXPECT_GT(Fair(state)["rewards"][0]["claimTime"].AsInt(), 0);
    EXPECT_FALSE(Fair(state)["rewards"][1]["claimTime"].AsBool());
    EXPECT_FALSE(Fair(state)["leaderboard"]);
    Claim("_0");

    state = Score(m_me, 18, R"("SagaLevel","level":3)");
    EXPECT_FALSE(BundleIn(state, ID + "_0"));
    EXPECT_EQ(BundleIn(state, ID + "_final")["items"][0]["amount"].AsInt(), 50);
    auto board = Fair(state)["leaderboard"]["players"];
    ASSERT_EQ(board.Size(), 6u);
    for (auto& row : board.Items()) EXPECT_GE(row["score"].AsInt(), 30);
    auto boardAfter = [&](int hours) {
        m_now += hours * HOUR;
        Renew(m_me);
        return Json(Fair(Apply(m_me))["leaderboard"]["players"]);
    };
    auto boardAtTheGoal = boardAfter(3);
    EXPECT_NE(boardAtTheGoal, board);
    EXPECT_EQ(boardAfter(9), boardAtTheGoal);
}

TEST_F(EventKinds, ALadderThatWasNotFinishedEndsWithoutAPrizeForThePlace) {
    Command({"schedule", "fair", R"({"record":{"rewards":[{"price":10,"items":[]},{"price":90,"items":[]}]}})"});
    Win(m_me, 1);
    ASSERT_TRUE(Fair(Score(m_me, 30))["leaderboard"]);
    m_now += 2 * DAY;
    Renew(m_me);
    auto end = BundleIn(Apply(m_me), ID + "_final");
    EXPECT_TRUE(end);
    EXPECT_EQ(end["items"].Size(), 0u);
}

TEST_F(EventKinds, ALadderThatIsFinishedRightAfterTheClockWasAheadPaysItsLastPrize) {
    Win(m_me, 1);
    Score(m_me, 12);
    m_now += 2 * DAY;
    Renew(m_me);
    EXPECT_EQ(BundleIn(Apply(m_me), ID + "_final")["items"].Size(), 0u);
    m_now -= 2 * DAY;
    auto end = BundleIn(Score(m_me, 18, R"("SagaLevel","level":3)"), ID + "_final");
    EXPECT_EQ(end["items"][0]["amount"].AsInt(), 50);
}

TEST_F(EventKinds, AClaimedItemOfTheEventBecomesPoints) {
    Win(m_me, 1);
    Score(m_me, 30);
    auto state = Claim("_1");
    EXPECT_EQ(Fair(state)["score"].AsInt(), 34);
    EXPECT_EQ(Count(state, "CoopToken"), 0);
    EXPECT_EQ(Fair(Apply(m_me))["score"].AsInt(), 34);
}

TEST_F(EventKinds, APurchaseChangesItsEventOnce) {
    Win(m_me, 1);
    Score(m_me, 12);
    auto named = R"({"event_id":")" + ID + "\"}";
    for (bool isRepeat : {false, true}) {
        auto state = Buy("coins_100", "a", named);
        EXPECT_EQ(BundleIn(state, "iap-a")["items"].Size(), 0u);
        EXPECT_EQ(static_cast<bool>(BundleIn(state, ID + "_0_premium")), !isRepeat);
        EXPECT_EQ(state["maxLivesOverride"]["maxLives"].AsInt(), 8);
        Claim("_0_premium");
    }
    EXPECT_EQ(BundleIn(Buy("coins_100", "b", named), "iap-b")["items"][0]["amount"].AsInt(), 100)
        << "The event cannot take a second one, so it pays the product's own items.";
    EXPECT_EQ(BundleIn(Buy("coins_260", "c", named), "iap-c")["items"][0]["amount"].AsInt(), 260);
}

TEST_F(EventKinds, APurchaseThatArrivesAfterItsEventStillReachesIt) {
    Win(m_me, 1);
    Score(m_me, 12);
    m_now += 2 * DAY;
    for (auto* client : {&m_me, &m_other}) Renew(*client);
    Apply(m_me);
    Claim("_0");
    ASSERT_EQ(TextIn(Fair(Claim("_final")), "id"), "fair-20270106");
    EXPECT_TRUE(BundleIn(Buy("coins_100", "a", R"({"event_id":")" + ID + "\"}"), ID + "_0_premium"));
    EXPECT_FALSE(Apply(m_me)["maxLivesOverride"]);
}

TEST_F(EventKinds, APassThatNoEventTakesIsWorthTheCoinsOfItsPrice) {
    ScratchFolder folder;
    m_backend = std::make_unique<Backend>(folder.Path());
    Prepare();
    auto mapping = Content::ReadShared("config/ShopSpriteMapping").value();
    Json rows = mapping["m_itemSprites"];
    rows.Add(Json::Parse(R"({"type":"Progress","id":"SeasonPass"})"));
    mapping.Set("m_itemSprites", rows);
    Database(folder.Path() + "/backend.db")
        .Run("INSERT INTO changes VALUES ('config/ShopSpriteMapping', ?, 9)", {mapping.Write()});
    Command({"configure", "ShopConfig", R"({"Products":[
        {"productId":"coins_550","bundleItems":[{"type":"Currency","itemID":"HardCoin","amount":550}]},
        {"productId":"bundle_2","bundleItems":[{"type":"Progress","itemID":"SeasonPass","amount":1}]}]})"});
    auto item = BundleIn(Buy("bundle_2", "a"), "iap-a")["items"][0];
    EXPECT_EQ(item["id"].AsText(), "HardCoin");
    EXPECT_EQ(item["amount"].AsInt(), 550 * 1499 / 999);
    m_backend.reset();
}

TEST_F(EventKinds, PlayersMeetOthersOfTheirRankAndSeeTheirNewNamesAndScores) {
    for (auto* player : {&m_me, &m_other}) Win(*player, 1);
    auto submit = [&](Client& who, const std::string& members) {
        return Fair(Apply(who, {R"({"type":"FairSubmit",)" + members + "}"}))["leaderboard"]["players"];
    };
    auto rowOfOther = [&](const Json& rows) {
        for (auto& row : rows.Items())
            if (row["tag"].AsText() == m_other.tag) return row;
        return Json();
    };
    submit(m_other, R"("score":500,"rank":"gold")");
    EXPECT_FALSE(rowOfOther(submit(m_me, R"("score":1,"rank":"silver")")));
    EXPECT_EQ(rowOfOther(submit(m_me, R"("score":1,"rank":"gold","newRound":true)")), Json()) << "It is another round.";
    submit(m_other, R"("score":500,"newRound":true,"crown":7)");
    Post(m_other, "player/profile", R"({"nickname":"Robin","avatar":3})");
    auto row = rowOfOther(Fair(Apply(m_me))["leaderboard"]["players"]);
    EXPECT_EQ(row["name"].AsText(), "Robin");
    EXPECT_EQ(row["crown"].AsInt(), 7);
    EXPECT_EQ(Apply(m_other)["profile"]["crown"].AsInt(), 7);
    EXPECT_EQ(row["score"].AsInt(), 500);

    m_now += 3 * HOUR;
    auto late = Register();
    Win(late, 1);
    EXPECT_FALSE(rowOfOther(submit(late, R"("score":1,"rank":"gold","newRound":true)")));
}

TEST_F(EventKinds, AClaimedEventStaysWhileAnotherRoundIsPossible) {
    Win(m_me, 1);
    Score(m_me, 30);
    for (auto suffix : {"_0", "_1"}) Claim(suffix);
    auto event = Fair(Claim("_final"));
    EXPECT_TRUE(event["rewardsClaimed"].AsBool());
    auto rivalOf = [](const Json& event) { return event["leaderboard"]["players"][0]["tag"]; };
    auto next = Fair(Apply(m_me, {R"({"type":"FairSubmit","score":0,"newRound":true})"}));
    EXPECT_FALSE(next["rewardsClaimed"].AsBool());
    EXPECT_NE(rivalOf(next), rivalOf(event));
}

TEST_F(EventKinds, ARequestReachesTheEventBeforeItsEndIsChecked) {
    Command({"schedule", "fair", R"({"record":{"lateGift":true}})"});
    Win(m_me, 1);
    m_now += 2 * DAY;
    Renew(m_me);
    EXPECT_TRUE(BundleIn(Apply(m_me), ID + "_final"));
}

TEST_F(EventKinds, TheNextEventIsShownBesideThePresentOne) {
    Command({"events", "fair,oddfair"});
    auto fairs = Win(m_me, 1)["fairs"];
    ASSERT_EQ(fairs.Size(), 2u);
    EXPECT_EQ(fairs[0]["end"], fairs[1]["start"]);
}

TEST_F(EventKinds, AWinOnThePeakPaysNoChestOfTheMainRoad) {
    Win(m_me, 19);
    auto before = Apply(m_me);
    auto after = Score(m_me, 3, R"("FairPeakLevel","stats":{"rewardCoins":7})");
    EXPECT_EQ(Count(after, "HardCoin"), Count(before, "HardCoin") + 7);
    EXPECT_EQ(Fair(after)["score"].AsInt(), 3);
    EXPECT_EQ(Count(after, "SagaLevel"), 20);
    EXPECT_NE(Count(after, "PlayerXP"), Count(before, "PlayerXP"));
}

TEST(EventRegistry, ANameBelongsToOneFeature) {
    NeedKinds("arena,milestone");
    auto refused = [](auto registerAgain) {
        try {
            registerAgain();
        } catch (const Error& problem) { return std::string(problem.what()); }
        return std::string();
    };
    auto kind = refused([] { Registered<RegisteredKind> again(RegisteredKind::Of<Fair>({.name = "arena"})); });
    auto tables = refused([] { Registered<Tables> again(Tables{"teams", {}}); });
    auto owner = refused([] { Registered<OperationHandler> again(OperationHandler{0, "MilestoneClaim", nullptr}); });
    EXPECT_NE(kind.find("Arena.cpp"), kind.npos) << kind;
    EXPECT_NE(owner.find("Milestone.cpp"), owner.npos) << owner;
    EXPECT_NE(tables.find("Teams.cpp"), tables.npos) << tables;
    for (auto& problem : {kind, tables, owner}) EXPECT_NE(problem.find("EventKindsTest.cpp"), problem.npos) << problem;
}

TEST(EventBundles, AnIdInsideOfALongerOneDoesNotCount) {
    for (auto& [bundle, isOf] : {std::pair{"arena-1", true},
                                 {"arena-1_final", true},
                                 {"gift_arena-1_2", true},
                                 {"arena-12", false},
                                 {"barena-1_0", false},
                                 {"", false}})
        EXPECT_EQ(records::NamesEvent(bundle, "arena-1"), isOf) << bundle;
    EXPECT_TRUE(records::BelongsToEvent({.Id = "gift", .SourceData = R"({"eventId":"arena-1"})"}, "arena-1"));
    EXPECT_FALSE(records::BelongsToEvent({.Id = "gift", .SourceData = R"({"eventId":"arena-12"})"}, "arena-1"));
}

}  // namespace
}  // namespace game::backend
