#include "backend/BackendTest.h"
#include "backend/core/Feature.h"

namespace game::backend {
namespace {

class GardenForTwo : public BackendTest {
protected:
    void SetUp() override {
        Command({"events", "flowercoop"});
        Command({"configure", "GameParameters", R"({"TeamCreateCost":0})"});
        Command({"schedule", "flowercoop", R"({"record":{"requiredSagaLevel":0}})"});
        Command({"event", "flowercoop", "120"});
        auto team = TextIn(Post(m_ada, "teams", R"({"name":"Gardeners","type":"open"})")["team"], "teamId");
        for (auto* mate : {&m_bob, &m_eve}) Post(*mate, "teams/" + team + "/join");
        for (auto* player : {&m_ada, &m_bob, &m_eve}) m_id = TextIn(Garden(*player), "id");
    }

    Json Garden(Client& who) { return Apply(who)["flowerCoopEvents"][0]; }

    Json Slot(Client& who, int place) { return Garden(who)["slots"][place]; }

    std::string Path(const std::string& rest) const { return "coop/flower/" + m_id + "/" + rest; }

    bool Invite(Client& from, const Client& to) { return Post(from, Path("invite?invitee=" + to.tag)).AsBool(); }

    bool Accept(Client& who, const std::string& tag) {
        return Post(who, Path("invite/accept?partnerTag=" + tag)).AsBool();
    }

    Json InviteOf(Client& who, std::string_view tag) {
        auto invites = Get(who, Path("invites"));
        for (auto& invite : invites.Items())
            if (invite["playerTag"].AsText() == tag) return invite;
        return {};
    }

    std::string OfferedRival(Client& who) {
        auto invites = Get(who, Path("invites"));
        for (auto& invite : invites.Items())
            if (invite["bot"].AsBool() && invite["status"].AsText() == "INCOMING") return TextIn(invite, "playerTag");
        return "";
    }

    Json Spin(Client& who, const std::string& partner, int tokens, int points) {
        return Apply(who, {R"({"type":"FlowerSpin","eventId":")" + m_id + R"(","pairedPlayerId":")" + partner +
                           R"(","tokensUsed":)" + std::to_string(tokens) + R"(,"scoreIncrement":)" +
                           std::to_string(points) + "}"});
    }

    Json Claim(Client& who, const std::string& suffix) { return ClaimBundle(who, m_id + suffix); }

    void GrowWithRivals(Client& who, int flowers) {
        for (int i = 0; i < flowers; ++i) {
            auto rival = OfferedRival(who);
            ASSERT_TRUE(Accept(who, rival));
            Spin(who, rival, 0, 1500);
        }
    }

    Client m_ada = Register(), m_bob = Register(), m_eve = Register();
    std::string m_id;
};

TEST_F(GardenForTwo, PartnersMeetSeeEachOthersPointsAndBothArePaid) {
    EXPECT_EQ(InviteOf(m_ada, m_bob.tag)["status"].AsText(), "CANDIDATE");
    EXPECT_FALSE(Accept(m_bob, m_ada.tag)) << "Nobody has invited Bob.";
    EXPECT_TRUE(Invite(m_ada, m_bob));
    EXPECT_EQ(InviteOf(m_ada, m_bob.tag)["status"].AsText(), "OUTGOING");
    EXPECT_EQ(InviteOf(m_bob, m_ada.tag)["status"].AsText(), "INCOMING");
    // A game that has missed the first answer asks again.
    for (int repeat = 0; repeat < 2; ++repeat) EXPECT_TRUE(Accept(m_bob, m_ada.tag));
    EXPECT_EQ(InviteOf(m_ada, m_bob.tag)["status"].AsText(), "ACCEPTED");

    Spin(m_ada, m_bob.tag, 0, 300);
    auto state = Spin(m_bob, m_ada.tag, 0, 250);
    EXPECT_EQ(Slot(m_bob, 0)["score"].AsInt(), 250);
    EXPECT_EQ(Slot(m_bob, 0)["friend"]["score"].AsInt(), 300);
    EXPECT_EQ(Garden(m_bob)["slots"].Size(), 1u);
    for (auto* player : {&m_ada, &m_bob}) {
        EXPECT_TRUE(BundleIn(Apply(*player), m_id + "_0_0"));
        Claim(*player, "_0_0");
        EXPECT_FALSE(BundleIn(Apply(*player), m_id + "_0_0")) << "It is paid once.";
        EXPECT_GT(Garden(*player)["milestoneRewards"][0][0]["claimTime"].AsInt(), 0);
        EXPECT_EQ(Garden(*player)["milestoneRewards"][0][1]["claimTime"].AsInt(), 0);
    }
}

TEST_F(GardenForTwo, TwoWhoInviteEachOtherArePairedAndNoGardenGetsAFifthPartner) {
    GrowWithRivals(m_ada, 3);
    Invite(m_bob, m_ada);
    Invite(m_eve, m_ada);
    EXPECT_TRUE(Invite(m_ada, m_bob));
    EXPECT_EQ(Garden(m_ada)["slots"].Size(), 4u);
    EXPECT_FALSE(Accept(m_ada, m_eve.tag));
    EXPECT_EQ(InviteOf(m_eve, m_ada.tag)["status"].AsText(), "UNAVAILABLE");
    EXPECT_EQ(OfferedRival(m_ada), "");
    EXPECT_EQ(Garden(m_eve)["slots"].Size(), 0u);
}

TEST_F(GardenForTwo, AMadeUpPartnerGrowsTheFlowerWithTheTime) {
    auto rival = OfferedRival(m_ada);
    EXPECT_EQ(OfferedRival(m_ada), rival);
    EXPECT_TRUE(Accept(m_ada, rival));
    EXPECT_NE(OfferedRival(m_ada), rival);
    EXPECT_EQ(Slot(m_ada, 0)["friend"]["score"].AsInt(), 0);
    EXPECT_TRUE(Slot(m_ada, 0)["friend"]["bot"].AsBool());
    m_now += 3 * DAY;
    Renew(m_ada);
    EXPECT_GT(Slot(m_ada, 0)["friend"]["score"].AsInt(), 100);
}

TEST_F(GardenForTwo, MadeUpMatesAcceptALittleLater) {
    m_now += 61 * MINUTE;  // A new member cannot join another team at once.
    Renew(m_eve);
    auto teams = Get(m_eve, "teams/recommend")["teams"];
    std::string madeUp;
    for (auto& team : teams.Items())
        if (team["type"].AsText() == "open" && team["name"].AsText() != "Gardeners") madeUp = TextIn(team, "teamId");
    Post(m_eve, "teams/" + madeUp + "/join");
    Post(m_eve, Path("invite_all"));
    EXPECT_EQ(Garden(m_eve)["slots"].Size(), 0u);
    m_now += 3 * MINUTE;
    EXPECT_EQ(Garden(m_eve)["slots"].Size(), 4u);
}

TEST_F(GardenForTwo, ASpinTakesTokensDownToZeroAndIsLimited) {
    auto rival = OfferedRival(m_ada);
    Accept(m_ada, rival);
    Apply(m_ada, {R"({"type":"SagaLevel","level":1,"eventScores":[{"eventId":")" + m_id + R"(","score":12}]})"});
    EXPECT_EQ(Spin(m_ada, rival, 5, 40)["flowerCoopEvents"][0]["score"].AsInt(), 7);
    Spin(m_ada, m_bob.tag, 5, 40);
    EXPECT_EQ(Garden(m_ada)["score"].AsInt(), 7) << "Bob is no partner.";
    Spin(m_ada, rival, 3, 1'000'000'000);
    EXPECT_EQ(Slot(m_ada, 0)["score"].AsInt(), 40 + 2500);
    Spin(m_ada, rival, 4, 40);
    EXPECT_EQ(Garden(m_ada)["score"].AsInt(), 4) << "The flower has grown already.";
}

TEST_F(GardenForTwo, WhoLeavesTheEndedGardenFirstIsPaidForWhatThePartnerStillAdds) {
    Invite(m_ada, m_bob);
    Accept(m_bob, m_ada.tag);
    Spin(m_ada, m_bob.tag, 0, 300);
    m_now += 6 * DAY;
    for (auto* player : {&m_ada, &m_bob}) {
        Renew(*player);
        Apply(*player);
    }
    for (auto suffix : {"_0_0", "_final"}) Claim(m_ada, suffix);
    ASSERT_NE(TextIn(Garden(m_ada), "id"), m_id);
    Spin(m_bob, m_ada.tag, 0, 1500);
    EXPECT_TRUE(BundleIn(Apply(m_ada), m_id + "_0_1"));
    EXPECT_TRUE(BundleIn(Apply(m_ada), m_id + "_0_2"));
    Claim(m_ada, "_0_2");
    EXPECT_FALSE(BundleIn(Apply(m_ada), m_id + "_0_2")) << "It is paid once.";
}

TEST_F(GardenForTwo, AFlowerWaitsHalfAYearForItsGardener) {
    Invite(m_ada, m_bob);
    Accept(m_bob, m_ada.tag);
    Spin(m_bob, m_ada.tag, 0, 300);
    m_now += 182 * DAY;
    Renew(m_ada);
    EXPECT_EQ(Slot(m_ada, 0)["friend"]["score"].AsInt(), 300);
    EXPECT_TRUE(BundleIn(Spin(m_ada, m_bob.tag, 0, 250), m_id + "_0_0"));
}

TEST_F(GardenForTwo, APartnersLastPetalsAlsoBringTheGreatPrizeToWhoHasLeft) {
    GrowWithRivals(m_ada, 3);
    Invite(m_ada, m_bob);
    Accept(m_bob, m_ada.tag);
    Spin(m_ada, m_bob.tag, 0, 1400);
    m_now += 6 * DAY;
    for (auto* player : {&m_ada, &m_bob}) {
        Renew(*player);
        auto state = Apply(*player);
        for (auto& bundle : state["inventory"]["itemBundles"].Items())
            Claim(*player, TextIn(bundle, "Id").substr(m_id.size()));
    }
    ASSERT_NE(TextIn(Garden(m_bob), "id"), m_id);
    Spin(m_bob, m_ada.tag, 0, 100);  // Another device of Bob's was offline.
    EXPECT_EQ(BundleIn(Apply(m_ada), m_id + "_final")["items"].Size(), 4u);
    Claim(m_ada, "_final");
    EXPECT_FALSE(BundleIn(Apply(m_ada), m_id + "_final")) << "It is paid once.";
}

TEST_F(GardenForTwo, ABannedPartnersFlowerGrowsOn) {
    Invite(m_ada, m_bob);
    Accept(m_bob, m_ada.tag);
    Spin(m_bob, m_ada.tag, 0, 30);
    Command({"ban", m_bob.tag, "Cheating"});
    EXPECT_EQ(Slot(m_ada, 0)["friend"]["score"].AsInt(), 30);
    m_now += 4 * DAY;
    Renew(m_ada);
    EXPECT_GT(Slot(m_ada, 0)["friend"]["score"].AsInt(), 100);
}

TEST_F(GardenForTwo, FourGrownFlowersPayTheGreatPrizeOnceAlsoAfterALateSpin) {
    GrowWithRivals(m_ada, 4);
    EXPECT_EQ(BundleIn(Apply(m_ada), m_id + "_final")["items"].Size(), 4u);
    Claim(m_ada, "_final");
    EXPECT_FALSE(BundleIn(Apply(m_ada), m_id + "_final"));

    GrowWithRivals(m_bob, 3);
    auto last = OfferedRival(m_bob);
    Accept(m_bob, last);
    m_now += 6 * DAY;
    Renew(m_bob);
    EXPECT_EQ(BundleIn(Apply(m_bob), m_id + "_final")["items"].Size(), 0u);
    Spin(m_bob, last, 0, 1500);
    EXPECT_EQ(BundleIn(Apply(m_bob), m_id + "_final")["items"].Size(), 4u);
    for (auto suffix : {"_3_2", "_final"}) Claim(m_bob, suffix);
    EXPECT_FALSE(BundleIn(Apply(m_bob), m_id + "_final"));
}

}  // namespace
}  // namespace game::backend
