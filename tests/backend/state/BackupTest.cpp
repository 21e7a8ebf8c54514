// A server that is set back to a backup. Each game gives back its copy of what has happened since.
#include <filesystem>

#include "Kinds.h"
#include "backend/BackendTest.h"
#include "backend/core/Feature.h"

namespace game::backend {
namespace {

class SetBack : public BackendTest {
protected:
    void SetUp() override {
        BackendTest::SetUp();
        NeedKinds("arena");
        m_backend = std::make_unique<Backend>(m_folder);
        Command({"events", "arena"});
        Command({"schedule", "arena", R"({"record":{"requiredSagaLevel":1}})"});
        Command({"event", "arena", "72"});
        Command({"configure", "GameParameters", R"({"TeamCreateCost":0})"});
        for (auto* player : {&m_me, &m_mate}) Apply(*player = Register());
    }

    void CopyData(const std::string& from, const std::string& to) {
        m_backend.reset();
        std::filesystem::remove_all(to);
        std::filesystem::copy(from, to);
        m_backend = std::make_unique<Backend>(m_folder);
        m_now += MINUTE;
    }

    void KeepBackup() { CopyData(m_folder, m_folder + "-backup"); }

    void PutBackupBack() { CopyData(m_folder + "-backup", m_folder); }

    // Signs in on another device.
    Client SignInElsewhere() {
        constexpr auto CREDENTIAL = R"({"network":"ProviderDummy","credential":"secret"})";
        Post(m_me, "identity/link", CREDENTIAL);
        auto session = Post({}, "identity/login", CREDENTIAL);
        return {std::string(session["accessToken"].AsText()), std::string(session["refreshToken"].AsText()), m_me.tag};
    }

    Json GiveBack(Client& from, const Json& backup) {
        Json save = Json::Parse(R"({"type":"AdoptSave"})");
        save.Set("backup", backup);
        return Apply(from, {save.Write()});
    }

    // The server notices that it has lost operations, so the copy replaces the player's record.
    Json Return(Client& from, const Json& copy) {
        Renew(from);
        auto answer =
            Post(from, "operation/apply",
                 R"({"acknowledgedOperationId":)" + std::to_string(from.lastOperationId) + R"(,"deviceId":")" +
                     from.device.id + R"(","stateTime":)" + std::to_string(from.stateTime) + "}");
        EXPECT_TRUE(answer["hasLostOperations"].AsBool());
        return GiveBack(from, copy);
    }

    void BeginTeamChest() {
        Command({"events", "teamchest"});
        Command({"schedule", "teamchest", R"({"record":{"requiredSagaLevel":0}})"});
        Command({"event", "teamchest", "72"});
    }

    int64_t WinPoints(Client& from, int points, const char* list = "zodidozUvovoEvents") {
        auto id = Apply(from)[list][0]["id"].Write();
        auto win = R"({"type":"SagaLevel","level":)" + std::to_string(++m_level) + R"(,"eventScores":[{"eventId":)" +
                   id + R"(,"score":)" + std::to_string(points) + "}]}";
        return Points(Apply(from, {win}));
    }

    static int64_t Points(const Json& state) { return state["zodidozUvovoEvents"][0]["score"].AsInt(); }

    std::string TeamOf(Client& who) { return TextIn(Apply(who)["team"], "name"); }

    std::string Found(Client& who, const std::string& name) {
        return "teams/" + TextIn(Post(who, "teams", R"({"name":")" + name + R"(","type":"open"})")["team"], "teamId");
    }

    std::string m_folder = Files::UserFolder() + "/server";
    Client m_me, m_mate;
    int m_level = 0;
};

TEST_F(SetBack, ALoginFromAfterTheBackupLastsToItsEnd) {
    KeepBackup();
    auto tablet = SignInElsewhere();
    PutBackupBack();
    for (int i = 0; i < 2; ++i) Renew(tablet);
    EXPECT_EQ(Apply(tablet)["profile"]["tag"].AsText(), m_me.tag);
    auto statusOf = [&](const std::string& token) {
        return Send({}, HttpMethod::Post, "identity/restore", R"({"refreshToken":")" + token + "\"}").status;
    };
    auto changed = tablet.refreshToken;
    changed.back() = changed.back() == '0' ? '1' : '0';
    PutBackupBack();
    EXPECT_EQ(statusOf(changed), 401);
    m_now += 51 * 365 * DAY;
    EXPECT_EQ(statusOf(tablet.refreshToken), 401);
}

TEST_F(SetBack, WhoHasChangedTheTeamSinceIsThereAgain) {
    auto host = Register();
    auto wrens = Found(m_me, "Wrens"), larks = Found(host, "Larks");
    Post(m_mate, larks + "/join");
    KeepBackup();
    Post(m_me, wrens + "/leave");
    Post(m_me, larks + "/join");
    Post(m_mate, larks + "/leave");
    ASSERT_EQ(TeamOf(m_me) + TeamOf(m_mate), "Larks");
    auto copy = Apply(m_me)["backup"], copyOfMate = Apply(m_mate)["backup"];
    PutBackupBack();
    ASSERT_EQ(TeamOf(m_me) + TeamOf(m_mate), "WrensLarks");
    GiveBack(m_me, copy);
    GiveBack(m_mate, copyOfMate);
    EXPECT_EQ(TeamOf(m_me) + TeamOf(m_mate), "Larks");
}

TEST_F(SetBack, WhoHasJoinedARenamedTeamFindsItUnderItsFormerName) {
    auto wrens = Found(m_me, "Wrens");
    KeepBackup();
    Post(m_me, wrens, R"({"name":"Larks","type":"open"})");
    Post(m_mate, wrens + "/join");
    ASSERT_EQ(TeamOf(m_mate), "Larks");
    auto copy = Apply(m_mate)["backup"];
    PutBackupBack();
    GiveBack(m_mate, copy);
    EXPECT_EQ(TeamOf(m_mate), "Wrens");
}

TEST_F(SetBack, AFormerLeaderGetsNoTeamBackByAnOldCopy) {
    auto wrens = Found(m_me, "Wrens");
    Post(m_mate, wrens + "/join");
    m_now += MINUTE;
    auto copy = Apply(m_me)["backup"];
    Post(m_me, wrens + "/players/" + m_mate.tag + "/promote");
    Post(m_me, wrens + "/leave");
    for (int stay = 0; stay < 12; ++stay) {  // The server forgets the first ones.
        m_now += 2 * HOUR;
        Post(m_me, Found(m_me, "Larks") + "/leave");
    }
    GiveBack(m_me, copy);
    EXPECT_EQ(TeamOf(m_me), "");
}

TEST_F(SetBack, NobodyTakesATeamByAMadeUpCopyThatFollowsATrueOne) {
    auto wrens = Found(m_me, "Wrens");
    Json copy = Apply(m_mate)["backup"], madeUp = copy, team;
    m_now += MINUTE;
    team.Set("teamId", wrens.substr(wrens.find('/') + 1));
    team.Set("name", "Wrens");
    team.Set("leads", true);
    madeUp.Set("team", team);
    madeUp.Set("time", m_now);
    std::vector<std::string> saves;
    for (auto& backup : {copy, madeUp}) {
        Json save = Json::Parse(R"({"type":"AdoptSave"})");
        save.Set("backup", backup);
        saves.push_back(save.Write());
    }
    Apply(m_mate, saves);
    EXPECT_EQ(TeamOf(m_mate), "");
}

TEST_F(SetBack, ATeamThatWasFoundedSinceIsPaidForAnEventThatHasEnded) {
    NeedKinds("teamchest");
    BeginTeamChest();
    KeepBackup();
    Found(m_me, "Wrens");
    m_now += MINUTE;
    WinPoints(m_me, 30, "teamLevelEvents");
    auto state = Apply(m_me);
    PutBackupBack();
    m_now += 3 * DAY;
    Renew(m_me);
    GiveBack(m_me, state["backup"]);
    EXPECT_TRUE(BundleIn(Apply(m_me), TextIn(state["teamLevelEvents"][0], "id") + "_final"));
}

TEST_F(SetBack, WhoHasOnlyFoundAPartnerSinceKeepsTheFlower) {
    NeedKinds("flowercoop");
    Command({"events", "flowercoop"});
    Command({"schedule", "flowercoop", R"({"record":{"requiredSagaLevel":0}})"});
    Command({"event", "flowercoop", "72"});
    Post(m_mate, Found(m_me, "Wrens") + "/join");
    auto garden = "coop/flower/" + TextIn(Apply(m_me)["flowerCoopEvents"][0], "id");
    Apply(m_mate);
    KeepBackup();
    Post(m_me, garden + "/invite_all");
    Post(m_mate, garden + "/invite/accept?partnerTag=" + m_me.tag);
    auto copy = Apply(m_mate, {R"({"type":"SetUserValue","data":{"Seen":"1"}})"})["backup"];
    PutBackupBack();
    EXPECT_EQ(Return(m_mate, copy)["flowerCoopEvents"][0]["slots"].Size(), 1u);
}

class SetBackAfterTheEnd : public SetBack, public testing::WithParamInterface<bool> {};

TEST_P(SetBackAfterTheEnd, ATeamsPrizesStillAddUp) {
    NeedKinds("teamchest");
    bool hasClaimedBefore = GetParam();
    BeginTeamChest();
    Post(m_mate, Found(m_me, "Wrens") + "/join");
    Apply(m_mate);
    KeepBackup();
    WinPoints(m_me, 50, "teamLevelEvents");
    auto id = TextIn(Apply(m_me)["teamLevelEvents"][0], "id");
    auto claim = R"({"type":"ClaimBundle","bundleId":")" + id + "_final\"}";
    int64_t won = m_now;
    m_now += 3 * DAY;
    Renew(m_me);
    auto state = Apply(m_me);
    if (hasClaimedBefore) state = Apply(m_me, {claim});
    PutBackupBack();
    auto coins = BundleIn(Return(m_me, state["backup"]), id + "_final")["items"][0]["amount"].AsInt();
    EXPECT_EQ(coins, hasClaimedBefore ? 0 : 10);
    Apply(m_me, {claim});

    Renew(m_mate);  // He was offline all the time.
    state = Post(m_mate, "operation/apply",
                 R"({"operations":[{"type":"SagaLevel","id":1,"level":2,"timestamp":)" + std::to_string(won) +
                     R"(,"eventScores":[{"eventId":")" + id + R"(","score":55}]}]})");
    EXPECT_EQ(BundleIn(state, id + "_final")["items"][0]["amount"].AsInt(), 30);
    EXPECT_EQ(BundleIn(Apply(m_me), id + "_late105")["items"][0]["amount"].AsInt(), 20);
}

INSTANTIATE_TEST_SUITE_P(, SetBackAfterTheEnd, testing::Bool());

TEST_F(SetBack, WhoReturnsOnTheNextDayGetsItsReward) {
    Command({"set", m_me.tag, "Progress", "SagaLevel", "30"});
    ASSERT_TRUE(BundleIn(Apply(m_me), "dailyreward-1"));
    KeepBackup();
    auto copy = ClaimBundle(m_me, "dailyreward-1")["backup"];
    PutBackupBack();
    m_now += DAY;
    auto state = Return(m_me, copy);
    EXPECT_FALSE(BundleIn(state, "dailyreward-1"));
    EXPECT_TRUE(BundleIn(state, "dailyreward-2"));
}

// The game asks for its open orders before it gives its copy back, which then does not replace the whole record.
TEST_F(SetBack, AnOrderIsPaidOnceWhetherTheBackupOrTheCopyLacksIt) {
    auto buy = [&](const std::string& id) {
        Post(m_me, "store/purchase", R"({"product":"coins_550","purchaseId":")" + id + "\"}");
    };
    KeepBackup();
    buy("before");
    auto copy = ClaimBundle(m_me, "iap-before")["backup"];
    for (bool replacesRecord : {true, false}) {
        SCOPED_TRACE(replacesRecord);
        PutBackupBack();
        Renew(m_me);
        for (auto id : {"before", "after"}) buy(id);
        auto state = replacesRecord ? Return(m_me, copy) : GiveBack(m_me, copy);
        EXPECT_FALSE(BundleIn(state, "iap-before"));
        EXPECT_TRUE(BundleIn(state, "iap-after"));
        buy("before");
        EXPECT_FALSE(BundleIn(Apply(m_me), "iap-before"));
    }
}

TEST_F(SetBack, TwoDevicesBringAllTheirPointsOnce) {
    auto tablet = SignInElsewhere();
    WinPoints(m_me, 1);
    KeepBackup();
    WinPoints(m_me, 2);
    auto copy = Apply(m_me)["backup"];
    m_now += MINUTE;
    WinPoints(tablet, 3);
    auto copyOfTablet = Apply(tablet)["backup"];
    PutBackupBack();
    ASSERT_EQ(Points(GiveBack(m_me, copy)), 3);
    m_now += MINUTE;
    WinPoints(m_me, 9);
    EXPECT_EQ(Points(GiveBack(tablet, copyOfTablet)), 1 + 2 + 3 + 9);
    m_now += MINUTE;
    copyOfTablet = Apply(tablet)["backup"];
    WinPoints(m_me, 1);
    EXPECT_EQ(Points(GiveBack(tablet, copyOfTablet)), 16);
}

}  // namespace
}  // namespace game::backend
