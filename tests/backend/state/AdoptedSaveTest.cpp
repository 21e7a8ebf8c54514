#include "Kinds.h"
#include "backend/BackendTest.h"
#include "backend/core/Feature.h"

namespace game::backend {
namespace {

// A player whose server loses its database. The game then gives a new account all that it still has.
class AdoptedSave : public BackendTest {
protected:
    void Begin(const char* kinds) {
        NeedKinds("seasonpass,arena,album");
        Command({"events", kinds});
        for (auto kind : {"seasonpass", "arena", "album"})
            Command({"schedule", kind,
                     R"({"periodHours":168,"lengthHours":160,"offsetHours":0,"record":{"requiredSagaLevel":3}})"});
    }

    Json LoseDatabase(const char* kinds, const Json& state) {
        Json save = state["inventory"];
        save.Set("type", "AdoptSave");
        save.Set("backup", state["backup"]);
        m_backend = std::make_unique<Backend>("");
        Begin(kinds);
        m_me = Register();
        Apply(m_me);
        return Apply(m_me, {save.Write()});
    }

    Json Win(int level, const std::string& id = "", int score = 0) {
        return Apply(m_me, {R"({"type":"SagaLevel","level":)" + std::to_string(level) +
                            R"(,"eventScores":[{"eventId":")" + id + R"(","score":)" + std::to_string(score) + "}]}"});
    }

    Client m_me;
};

TEST_F(AdoptedSave, KeepsPassesScoresAndTheAlbum) {
    constexpr auto ALL = "seasonpass,arena,album";
    Begin(ALL);
    m_me = Register();
    auto state = Win(20);
    auto pass = TextIn(state["seasonPassEvents"][0], "id"), arena = TextIn(state["zodidozUvovoEvents"][0], "id");
    auto album = TextIn(state["nimbraAlbumEvents"][0], "id");
    Post(m_me, "store/purchase",
         R"({"purchaseId":"a","product":"season_event_pass","properties":{"event_id":")" + pass + "\"}}");
    Win(21, pass, 30);
    Win(22, arena, 9);
    Command({"set", m_me.tag, "Envelope", "EnvelopeCommon", "1"});
    state = Apply(m_me, {R"({"type":"EnvelopeOpen","eventId":")" + album +
                         R"(","envelopeRarity":"EnvelopeCommon","spendsInventory":true,"snapsFound":[)" +
                         R"({"tier":"regular","chapter":0,"snap":1}]})"});
    ASSERT_TRUE(state["seasonPassEvents"][0]["seasonPassPurchased"].AsBool());
    ASSERT_GT(state["nimbraAlbumEvents"][0]["ownedSnapCounts"].Size(), 0u);

    m_now += MINUTE;
    auto after = LoseDatabase(ALL, state);
    EXPECT_EQ(TextIn(after["seasonPassEvents"][0], "id"), pass);
    EXPECT_TRUE(after["seasonPassEvents"][0]["seasonPassPurchased"].AsBool());
    EXPECT_EQ(after["seasonPassEvents"][0]["score"], state["seasonPassEvents"][0]["score"]);
    EXPECT_EQ(after["seasonPassEvents"][0]["rewards"], state["seasonPassEvents"][0]["rewards"]);
    EXPECT_EQ(after["zodidozUvovoEvents"][0]["score"].AsInt(), 9);
    EXPECT_GT(after["zodidozUvovoEvents"][0]["position"].AsInt(), 0) << "The player meets new rivals.";
    EXPECT_EQ(after["nimbraAlbumEvents"][0]["ownedSnapCounts"], state["nimbraAlbumEvents"][0]["ownedSnapCounts"]);
    EXPECT_EQ(after["inventory"]["itemBundles"].Size(), state["inventory"]["itemBundles"].Size());
}

TEST_F(AdoptedSave, KeepsTheGardensFlowersAndPartners) {
    auto begin = [&] {
        Begin("flowercoop");
        Command({"schedule", "flowercoop",
                 R"({"periodHours":168,"lengthHours":160,"offsetHours":0,"record":{"requiredSagaLevel":0}})"});
        Command({"configure", "GameParameters", R"({"TeamCreateCost":0})"});
    };
    begin();
    m_me = Register();
    auto mate = Register();
    Post(mate, "player/profile", R"({"nickname":"Gardener","avatar":3})");
    auto team = TextIn(Post(m_me, "teams", R"({"name":"Gardeners","type":"open"})")["team"], "teamId");
    Post(mate, "teams/" + team + "/join");
    auto id = TextIn(Apply(m_me)["flowerCoopEvents"][0], "id"), path = "coop/flower/" + id + "/";
    Apply(mate);
    auto spin = [&](Client& who, const std::string& partner, int points) {
        return Apply(who, {R"({"type":"FlowerSpin","eventId":")" + id + R"(","pairedPlayerId":")" + partner +
                           R"(","scoreIncrement":)" + std::to_string(points) + "}"});
    };
    std::string rival;
    auto invites = Get(m_me, path + "invites");
    for (auto& invite : invites.Items())
        if (invite["bot"].AsBool()) rival = TextIn(invite, "playerTag");
    ASSERT_TRUE(Post(m_me, path + "invite/accept?partnerTag=" + rival).AsBool());
    Post(m_me, path + "invite?invitee=" + mate.tag);
    ASSERT_TRUE(Post(mate, path + "invite/accept?partnerTag=" + m_me.tag).AsBool());
    spin(m_me, rival, 111);
    spin(mate, m_me.tag, 222);
    auto state = spin(m_me, mate.tag, 333);

    m_now += MINUTE;
    Json before = state["flowerCoopEvents"][0], save = state["inventory"];
    save.Set("type", "AdoptSave");
    save.Set("backup", state["backup"]);
    m_backend = std::make_unique<Backend>("");
    begin();
    m_me = Register();
    Apply(m_me);
    auto after = Apply(m_me, {save.Write()});
    EXPECT_EQ(after["flowerCoopEvents"][0]["slots"], before["slots"]);
    EXPECT_EQ(after["inventory"]["itemBundles"].Size(), state["inventory"]["itemBundles"].Size());
    EXPECT_EQ(spin(m_me, mate.tag, 10)["flowerCoopEvents"][0]["slots"][1]["score"].AsInt(), 343);
}

TEST_F(AdoptedSave, KeepsThePointsOfALevelThatWasWonBeforeItArrived) {
    Begin("arena");
    m_me = Register();
    auto arena = TextIn(Win(20)["zodidozUvovoEvents"][0], "id");
    auto state = Win(21, arena, 9);
    m_now += MINUTE;
    m_backend = std::make_unique<Backend>("");
    Begin("arena");
    auto device = std::move(m_me.device);
    m_me = Register();
    auto answer = Post(m_me, "operation/apply",
                       R"({"acknowledgedOperationId":50,"deviceId":")" + device.id +
                           R"(","operations":[{"id":51,"type":"SagaLevel","level":22,"timestamp":)" +
                           std::to_string(m_now) + R"(,"eventScores":[{"eventId":")" + arena + R"(","score":3}]}]})");
    ASSERT_TRUE(answer["hasLostOperations"].AsBool());
    Json save = state["inventory"];
    save.Set("type", "AdoptSave");
    save.Set("backup", state["backup"]);
    EXPECT_EQ(Apply(m_me, {save.Write()})["zodidozUvovoEvents"][0]["score"].AsInt(), 12);
    EXPECT_EQ(Apply(m_me)["zodidozUvovoEvents"][0]["score"].AsInt(), 12);
}

TEST_F(AdoptedSave, BringsNoGiftTwice) {
    Begin("none");
    m_me = Register();
    auto state = Win(30);
    auto day = state["dailyRewards"]["previousRewardNumber"].AsInt();
    ASSERT_EQ(day, 1);
    auto claim = R"({"type":"ClaimBundle","bundleId":"dailyreward-1"})";
    auto coins = Count(state = Apply(m_me, {claim}), "HardCoin");
    m_now += MINUTE;
    state = LoseDatabase("none", state);
    EXPECT_FALSE(BundleIn(state, "dailyreward-1"));
    EXPECT_EQ(Count(Apply(m_me, {claim}), "HardCoin"), coins);
    m_now += DAY;
    Renew(m_me);
    EXPECT_TRUE(BundleIn(Apply(m_me), "dailyreward-2"));
}

TEST_F(AdoptedSave, TakesOverNothingThatCannotBe) {
    Begin("arena");
    m_me = Register();
    auto state = Win(20);
    auto arena = TextIn(state["zodidozUvovoEvents"][0], "id");
    state = Win(21, arena, 9);
    Json backup = state["backup"], events = backup["events"], entry = events["arena"];
    entry.Set("score", 2'000'000'000);
    events.Set("arena", entry);
    events.Set("nokind", entry);
    events.Set("album", 7);
    for (auto& broken : {Json(), Json("text"), Json(-3)}) backup.Set("league", broken);
    backup.Set("events", events);
    state.Set("backup", backup);
    auto after = LoseDatabase("arena", state);
    EXPECT_LE(after["zodidozUvovoEvents"][0]["score"].AsInt(), 9 * 7 * DAY / 30'000);
    EXPECT_EQ(Count(after, "SagaLevel"), 22);
}

}  // namespace
}  // namespace game::backend
