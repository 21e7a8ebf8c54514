#include "backend/BackendTest.h"
#include "backend/core/Feature.h"

namespace game::backend {
namespace {

// Two tiers, at 20 and 50 points. The free ones pay 1 and 2 coins, and the golden ones 10 and 20. The best of the
// challenge wins 100 coins.
constexpr const char* RECORD = R"({"rivals":{"groupSize":5,"firstScore":0,"lowestScore":10,"highestScore":30},
    "stories":[{"orb":"Star","assetBundle":"star"}],"record":{
    "eventType":"NimbraPass","configuration":"NimbraPass","requiredSagaLevel":1,"nimbraPassProduct":"nimbra_pass",
    "backgroundUnlockTiers":[0,1],
    "rewards":[{"price":20,"items":[{"type":"Currency","id":"HardCoin","amount":1}]},
               {"price":50,"items":[{"type":"Currency","id":"HardCoin","amount":2}]}],
    "paidRewards":[{"price":20,"items":[{"type":"Currency","id":"HardCoin","amount":10}]},
                   {"price":50,"items":[{"type":"Currency","id":"HardCoin","amount":20}]}],
    "eoc":{"enabled":true,"rewards":[[{"type":"Currency","id":"HardCoin","amount":100}]]}}})";

class NimbraPassKind : public BackendTest {
protected:
    void SetUp() override {
        BackendTest::SetUp();
        Command({"events", "nimbrapass"});
        Command({"schedule", "nimbrapass", RECORD});
        Command({"event", "nimbrapass", "48"});
        m_me = Register();
        m_id = TextIn(Pass(Apply(m_me)), "id");
    }

    static Json Pass(const Json& state) { return state["nimbraPassEvents"][0]; }

    Json Earn(int points) {
        return Apply(
            m_me, {R"({"type":"SagaLevel","level":)" + std::to_string(++m_level) + R"(,"eventScores":[{"eventId":")" +
                   m_id + R"(","score":)" + std::to_string(points) + "}]}"});
    }

    Json Buy() {
        Post(m_me, "store/purchase",
             R"({"purchaseId":"a","product":"nimbra_pass","properties":{"event_id":")" + m_id + "\"}}");
        return Apply(m_me);
    }

    Json Claim(const std::string& suffix) { return ClaimBundle(m_me, m_id + suffix); }

    // Returns the suffixes of the gifts that wait.
    std::string Waiting(const Json& state) const {
        std::string found;
        for (auto& bundle : state["inventory"]["itemBundles"].Items())
            if (auto id = TextIn(bundle, "Id"); id.starts_with(m_id)) found += id.substr(m_id.size()) + " ";
        return found;
    }

    Client m_me;
    int m_level = 0;
    std::string m_id;
};

TEST_F(NimbraPassKind, TheNextPassPaysCoinsForAnAvatarThatIsOwned) {
    Command({"schedule", "nimbrapass", R"({"record":{"rewards":[{"price":20,"items":[
        {"type":"Currency","id":"HardCoin","amount":1},{"type":"Avatar","id":"1035","amount":1}]},{"price":90}]}})"});
    Earn(25);
    auto claimed = Pass(Claim("_0"));
    EXPECT_EQ(claimed["rewards"][0]["items"].Size(), 2u) << "The track still shows what it has brought.";
    m_now += 3 * DAY;
    Renew(m_me);
    Apply(m_me);
    Claim("_final");
    Command({"event", "nimbrapass", "48"});
    m_id = TextIn(Pass(Apply(m_me)), "id");
    auto state = Earn(25);
    for (auto& prize : {Pass(state)["rewards"][0], BundleIn(state, m_id + "_0")}) {
        EXPECT_EQ(prize["items"].Size(), 1u);
        EXPECT_EQ(prize["items"][0]["amount"].AsInt(), 51);
    }
}

TEST_F(NimbraPassKind, AnUnclaimedDoublerTurnsIntoLivesWhenThePassEnds) {
    Command({"schedule", "nimbrapass", R"({"record":{"rewards":[
        {"price":20,"items":[{"type":"Timed","id":"SeasonPassMultiplier2x","amount":60}]}]}})"});
    EXPECT_EQ(TextIn(BundleIn(Earn(25), m_id + "_0")["items"][0], "id"), "SeasonPassMultiplier2x");
    m_now += 3 * DAY;
    Renew(m_me);
    auto gift = BundleIn(Apply(m_me), m_id + "_0")["items"][0];
    EXPECT_EQ(TextIn(gift, "id"), "UnlimitedLives");
    EXPECT_EQ(gift["amount"].AsInt(), 60);
}

TEST_F(NimbraPassKind, PaysBothTracksAndBringsTheOrbWithTheLastTier) {
    EXPECT_EQ(Waiting(Earn(25)), "_0 ");
    auto bought = Buy();
    EXPECT_TRUE(Pass(bought)["nimbraPassPurchased"].AsBool());
    EXPECT_EQ(Waiting(bought), "_0 _0_premium ");
    EXPECT_EQ(Waiting(Earn(25)), "_0 _0_premium _1 _1_premium _orb ");

    auto orbs = Claim("_orb")["profile"]["UnlockedOrbs"];
    ASSERT_EQ(orbs.Size(), 1);
    EXPECT_EQ(TextIn(orbs[0], "orbId"), "Star");
    EXPECT_TRUE(orbs[0]["purchased"].AsBool());
    EXPECT_GT(Pass(Claim("_1_premium"))["paidRewards"][1]["claimTime"].AsInt(), 0);
}

TEST_F(NimbraPassKind, GildsAnOrbThatWasWonBeforeThePurchase) {
    Earn(50);
    EXPECT_FALSE(Claim("_orb")["profile"]["UnlockedOrbs"][0]["purchased"].AsBool());
    auto orbs = Buy()["profile"]["UnlockedOrbs"];
    ASSERT_EQ(orbs.Size(), 1);
    EXPECT_TRUE(orbs[0]["purchased"].AsBool());
}

TEST_F(NimbraPassKind, BeginsItsChallengeAtTheLastTierAndPaysItsWinner) {
    EXPECT_FALSE(Pass(Earn(40))["eoc"]["leaderboard"]);
    auto complete = Pass(Earn(1000));
    EXPECT_FALSE(TextIn(complete["eoc"], "groupId").empty());
    for (auto& player : complete["eoc"]["leaderboard"]["players"].Items()) EXPECT_GE(player["score"].AsInt(), 50);
    EXPECT_FALSE(complete["completionReward"]);

    m_now += 3 * DAY;
    Renew(m_me);
    auto ended = Apply(m_me);
    EXPECT_EQ(Pass(ended)["completionReward"].Size(), 1);
    EXPECT_EQ(Waiting(ended), "_0 _1 _orb _final ");
    EXPECT_EQ(Count(Claim("_final"), "HardCoin"), Count(ended, "HardCoin") + 100);
}

TEST_F(NimbraPassKind, EndsWithAnEmptyBundleForThoseWhoWereNotInTheChallenge) {
    Earn(25);
    m_now += 3 * DAY;
    Renew(m_me);
    auto ended = Apply(m_me);
    EXPECT_EQ(Waiting(ended), "_0 _final ");
    EXPECT_EQ(BundleIn(ended, m_id + "_final")["items"].Size(), 0);
    Claim("_0");
    EXPECT_NE(TextIn(Pass(Claim("_final")), "id"), m_id);
}

}  // namespace
}  // namespace game::backend
