#include "backend/BackendTest.h"
#include "backend/core/Feature.h"

namespace game::backend {
namespace {

// An album of two sets, with two snaps and one. All envelopes are like those of the game.
class AlbumKind : public BackendTest {
protected:
    void SetUp() override {
        BackendTest::SetUp();
        Command({"events", "album"});
        Command({"schedule", "album",
                 R"({"levelEnvelopes":{"EnvelopeCommon":2,"EnvelopeUncommon":4},"emblems":[["emblem"]],"record":{
            "requiredSagaLevel":1,"chapterSnapRarities":[[1,1],[3]],"tiers":[
            {"tierId":"first","startingFreeEnvelopeType":"Uncommon",
             "completionReward":[{"type":"Currency","id":"HardCoin","amount":90}],
             "chapterRewards":[[{"type":"Currency","id":"HardCoin","amount":7}],
                               [{"type":"Currency","id":"HardCoin","amount":8}]]}]}})"});
        Command({"event", "album", "48"});
        m_me = Register();
        m_id = TextIn(Album(Apply(m_me)), "id");
    }

    static Json Album(const Json& state) { return state["nimbraAlbumEvents"][0]; }

    void GiveEnvelopes(int count) { Command({"set", m_me.tag, "Envelope", "EnvelopeCommon", std::to_string(count)}); }

    // The snaps are given as chapter and place.
    Json Open(std::vector<std::pair<int, int>> snaps, std::string envelope = "EnvelopeCommon", bool isFree = false,
              std::string tier = "first") {
        Json operation;
        operation.Set("type", "EnvelopeOpen");
        operation.Set("eventId", m_id);
        operation.Set("envelopeRarity", envelope);
        operation.Set("spendsInventory", !isFree);
        auto& found = operation.Set("snapsFound", Json().MakeArray());
        for (auto [chapter, place] : snaps) {
            auto& snap = found.Add({});
            snap.Set("tier", tier);
            snap.Set("chapter", chapter);
            snap.Set("snap", place);
        }
        return Apply(m_me, {operation.Write()});
    }

    Json Claim(const std::string& suffix) { return ClaimBundle(m_me, m_id + suffix); }

    Json Buy(int chest, int number) {
        auto id = m_id + "_purchase_chest_" + std::to_string(chest) + "_" + std::to_string(number);
        return Apply(m_me, {R"({"type":"NimbraAlbumPurchaseChest","eventId":")" + m_id + R"(","bundleId":")" + id +
                            R"(","chestTier":)" + std::to_string(chest) +
                            R"(,"items":[{"type":"Currency","id":"HardCoin","amount":999999}]})"});
    }

    Client m_me;
    std::string m_id;
};

TEST_F(AlbumKind, KeepsWhatAnEnvelopeHoldsAndTurnsDoublesIntoStars) {
    GiveEnvelopes(2);
    auto state = Open({{0, 1}, {0, 1}, {1, 0}});
    EXPECT_EQ(Count(state, "EnvelopeCommon"), 1);
    EXPECT_EQ(Album(state)["ownedSnapCounts"].Write(), R"({"1":2,"2":1})");
    EXPECT_EQ(CountIn(Album(state), "stars"), 1);
    state = Open({{1, 0}, {7, 7}});
    EXPECT_EQ(CountIn(Album(state), "stars"), 4) << "A double of rarity 3 is worth more.";
    state = Open({{0, 0}});
    EXPECT_EQ(CountIn(Album(state)["ownedSnapCounts"], "0"), 0) << "There was no envelope left.";
}

TEST_F(AlbumKind, GivesTheStarterOfATierOnce) {
    for (int repeat = 0; repeat < 2; ++repeat) {
        auto state = Open({{1, 0}}, "EnvelopeUncommon", /*isFree=*/true);
        EXPECT_EQ(CountIn(Album(state)["ownedSnapCounts"], "2"), 1);
    }
    EXPECT_EQ(CountIn(Album(Open({{0, 0}}, "EnvelopeCommon", /*isFree=*/true))["ownedSnapCounts"], "0"), 0)
        << "The starter is of another kind.";
}

// The game opens the first envelope then, and so its snaps must count.
TEST_F(AlbumKind, StartsWithItsFirstEnvelopeIfTheTierNamesNoneThatIsKnown) {
    Command({"schedule", "album", R"({"record":{"tiers":[{"tierId":"first","startingFreeEnvelopeType":"Golden"}]}})"});
    EXPECT_EQ(CountIn(Album(Open({{1, 0}}, "EnvelopeCommon", /*isFree=*/true))["ownedSnapCounts"], "2"), 1);
}

TEST_F(AlbumKind, PaysEachFullSetAndTheFullAlbumOnceAndBeginsAnew) {
    GiveEnvelopes(5);
    auto state = Open({{0, 0}, {0, 1}});
    EXPECT_EQ(CountIn(BundleIn(state, m_id + "_first_0")["items"][0], "amount"), 7);
    EXPECT_FALSE(BundleIn(state, m_id + "_first"));
    state = Claim("_first_0");
    EXPECT_EQ(Album(state)["claimedChapters"].Write(), "[0]");
    state = Open({{0, 0}, {1, 0}});
    EXPECT_FALSE(BundleIn(state, m_id + "_first_0"));
    EXPECT_TRUE(BundleIn(state, m_id + "_first_1"));
    state = Claim("_first");
    EXPECT_EQ(CountIn(Album(state), "currentTier"), 1);
    EXPECT_EQ(Album(state)["ownedSnapCounts"].Write(), "{}");
    EXPECT_EQ(CountIn(Album(state), "stars"), 1) << "Stars stay.";

    state = Open({{1, 0}});
    EXPECT_EQ(Count(state, "EnvelopeCommon"), 3) << "Another device has finished that tier, so the envelope stays.";
    state = Open({{1, 0}}, "EnvelopeCommon", /*isFree=*/false, "loop1first");
    EXPECT_TRUE(BundleIn(state, m_id + "_loop1first_1"));
}

TEST_F(AlbumKind, SellsChestsForWhatItsRulesSay) {
    GiveEnvelopes(30);
    EXPECT_FALSE(BundleIn(Buy(0, 1), m_id + "_purchase_chest_0_1"));
    for (int i = 0; i < 14; ++i) Open({{1, 0}, {1, 0}});
    auto state = Buy(0, 1);
    int stars = CountIn(Album(state), "stars");
    EXPECT_EQ(stars, 27 * 3 - 40);
    EXPECT_LT(CountIn(BundleIn(state, m_id + "_purchase_chest_0_1")["items"][0], "amount"), 1000);
    state = Buy(0, 1);
    EXPECT_EQ(CountIn(Album(state), "stars"), stars) << "The same purchase counts once.";
    EXPECT_EQ(CountIn(Album(state), "lastChestNumber"), 1);
}

TEST_F(AlbumKind, ShowsOthersOnlyEmblemsThatWereEarned) {
    GiveEnvelopes(1);
    auto equip = [&] {
        Apply(m_me, {R"({"type":"NimbraAlbumEquipBadge","badgeId":"emblem","eventId":")" + m_id + "\"}"});
        return TextIn(Get(Register(), "player/profile/public?idType=GS_PLAYER_TAG&id=" + m_me.tag), "badge");
    };
    EXPECT_EQ(equip(), "");
    Open({{0, 0}, {0, 1}, {1, 0}});
    Claim("_first");
    EXPECT_EQ(equip(), "emblem");
}

TEST_F(AlbumKind, BringsEnvelopesForWonLevels) {
    Json state;
    for (int level = 1; level <= 5; ++level) state = Win(m_me, level);
    EXPECT_EQ(Count(state, "EnvelopeCommon"), 2);
    EXPECT_EQ(Count(state, "EnvelopeUncommon"), 1);
}

TEST_F(AlbumKind, StaysAfterItsEndOnlyForThoseWhoHaveSnaps) {
    for (bool hasSnaps : {false, true}) {
        if (hasSnaps) {
            Command({"event", "album", "48"});
            m_id = TextIn(Album(Apply(m_me)), "id");
            GiveEnvelopes(1);
            Open({{0, 0}});
        }
        m_now += 3 * DAY;
        Renew(m_me);
        EXPECT_EQ(TextIn(Album(Apply(m_me)), "id") == m_id, hasSnaps);
    }
    EXPECT_NE(TextIn(Album(Claim("_final")), "id"), m_id);
}

}  // namespace
}  // namespace game::backend
