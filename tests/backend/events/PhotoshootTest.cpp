// What the server lets a player buy in the photo studio.
#include "backend/BackendTest.h"

namespace game::backend {
namespace {

class PhotoProps : public BackendTest {
protected:
    void SetUp() override {
        BackendTest::SetUp();
        Command({"events", "photoshoot"});
        Command({"schedule", "photoshoot", R"({"record":{"requiredSagaLevel":1,
            "itemPrices":[2,2,2,3,3,3,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1],
            "itemLevelUnlocks":[0,2,3], "rewards":[{"price":2,"items":[{"type":"PowerUp","id":"Hammer","amount":1}]}],
            "endlessRewards":[[{"price":1,"items":[{"type":"PowerUp","id":"Shuffle","amount":1}]},
                               {"price":2,"items":[{"type":"PowerUp","id":"Shuffle","amount":5}]}]]}})"});
        me = Register();
        Command({"event", "photoshoot", "100"});
        id = Shoot(Apply(me))["id"].AsText();
    }

    static Json Shoot(const Json& state) { return state["photoshoots"][0]; }

    void Score(int points) {
        Apply(me, {R"({"type":"SagaLevel","level":1,"eventScores":[{"eventId":")" + id + R"(","score":)" +
                   std::to_string(points) + "}]}"});
    }

    std::string Claim(int item, int track = -1) const {
        return R"({"type":"PhotoshootClaim","eventId":")" + id + R"(","itemIndex":)" + std::to_string(item) +
               R"(,"endless":)" + (track < 0 ? "false" : "true") + R"(,"endlessSlot":)" +
               std::to_string(std::max(track, 0)) + "}";
    }

    int64_t TokensAfter(const std::string& operation) { return Shoot(Apply(me, {operation}))["score"].AsInt(); }

    Client me;
    std::string id;
};

TEST_F(PhotoProps, OnlyAPropThatIsForSaleIsPaid) {
    Score(6);
    EXPECT_EQ(TokensAfter(Claim(0)), 4);
    EXPECT_EQ(TokensAfter(Claim(0)), 4) << "It is bought.";
    EXPECT_EQ(TokensAfter(Claim(3)), 4) << "Its set is locked.";
    EXPECT_EQ(TokensAfter(Claim(30)), 4);
    EXPECT_EQ(TokensAfter(Claim(-1)), 4);
    EXPECT_EQ(TokensAfter(Claim(0, /*track=*/0)), 4) << "Some props are missing.";
    EXPECT_EQ(TokensAfter(Claim(1)), 2);
    EXPECT_EQ(TokensAfter(Claim(3)), 2) << "It is too dear.";
}

TEST_F(PhotoProps, AChestCanBeClaimedWithThePurchaseThatBringsIt) {
    Score(6);
    auto before = Apply(me, {Claim(0)});
    auto state = Apply(me, {Claim(1), R"({"type":"ClaimBundle","bundleId":")" + id + "_0\"}"});
    EXPECT_EQ(Count(state, "Hammer"), Count(before, "Hammer") + 1);
    EXPECT_GT(Shoot(state)["rewards"][0]["claimTime"].AsInt(), 0);
}

TEST_F(PhotoProps, AnEndlessTrackSellsItsPrizesInTurn) {
    Score(100);
    std::vector<std::string> all;
    for (int prop = 0; prop < 30; ++prop) all.push_back(Claim(prop));
    auto before = Apply(me, all);
    EXPECT_EQ(Shoot(before)["score"].AsInt(), 61);
    Apply(me, {Claim(1, 0)});
    Apply(me, {Claim(0, 1)});
    auto state = Apply(me, {Claim(0, 0), Claim(0, 0), Claim(1, 0), Claim(0, 0)});
    EXPECT_EQ(Shoot(state)["score"].AsInt(), 57);
    EXPECT_EQ(Count(state, "Shuffle"), Count(before, "Shuffle") + 7);
}

TEST_F(PhotoProps, TheStudioOpensOnceMoreForTokensThatArriveAfterAnotherDeviceHasLeftIt) {
    Score(1);
    auto time = std::to_string(m_now);
    m_now += 5 * DAY;
    Renew(me);
    Apply(me);
    auto isOpen = [&](const Json& state) { return Shoot(state)["id"].AsText() == id; };
    EXPECT_FALSE(isOpen(ClaimBundle(me, id + "_final")));
    auto state = Apply(me, {R"({"type":"SagaLevel","timestamp":)" + time + R"(,"level":2,"eventScores":[{"eventId":")" +
                            id + R"(","score":5}]})"});
    EXPECT_TRUE(isOpen(state));
    EXPECT_EQ(Shoot(state)["score"].AsInt(), 6);
    EXPECT_EQ(TokensAfter(Claim(0)), 4);
    EXPECT_FALSE(isOpen(ClaimBundle(me, id + "_final")));
}

}  // namespace
}  // namespace game::backend
