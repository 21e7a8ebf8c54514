// An operator replaces events, and a device that has not heard of it plays on with the former ones.
#include "Kinds.h"
#include "backend/BackendTest.h"
#include "backend/core/Feature.h"

namespace game::backend {
namespace {

class ReplacedEvents : public BackendTest {
protected:
    void Begin(const std::string& kind, const std::string& list, const std::string& members = "") {
        m_kind = kind;
        m_list = list;
        NeedKinds(kind);
        Command({"events", kind});
        Command({"schedule", kind, R"({"record":{"requiredSagaLevel":1)" + members + "}}"});
        Command({"event", kind, "48"});
        m_tablet = Register();
        m_id = TextIn(Apply(m_tablet)[list][0], "id");
        m_coins = Count(Apply(m_tablet), "HardCoin");
    }

    // Only the phone hears of it.
    void Replace(int times) {
        Client phone = m_tablet;
        phone.stateTime = 0;
        for (; times > 0; --times) {
            m_now += 7 * MINUTE;
            Command({"event", m_kind, "48"});
            EXPECT_NE(TextIn(Apply(phone)[m_list][0], "id"), m_id);
        }
        m_now += 20 * MINUTE;
    }

    std::string Of(const std::string& type, const std::string& members) const {
        return R"({"type":")" + type + R"(","eventId":")" + m_id + "\"," + members + "}";
    }

    std::string Claim(const std::string& suffix) const {
        return R"({"type":"ClaimBundle","bundleId":")" + m_id + suffix + "\"}";
    }

    int64_t CoinsAfter(const std::vector<std::string>& operations) {
        return Count(Apply(m_tablet, operations), "HardCoin") - m_coins;
    }

    Client m_tablet;
    std::string m_kind, m_list, m_id;
    int64_t m_coins = 0;
};

constexpr const char* TIERS = R"(,"rewards":[{"price":5,"items":[{"type":"Currency","id":"HardCoin","amount":11}]},
                                             {"price":40,"items":[{"type":"Currency","id":"HardCoin","amount":17}]}])";

TEST_F(ReplacedEvents, PayTheTiersThatWereReachedSince) {
    for (int times : {1, 4, 9}) {
        SCOPED_TRACE(times);
        Begin("seasonpass", "seasonPassEvents", TIERS);
        Replace(times);
        auto win = R"({"type":"SagaLevel","level":1,"eventScores":[{"eventId":")" + m_id + R"(","score":6}]})";
        EXPECT_EQ(CoinsAfter({win, Claim("_0")}), 11);

        Begin("seasonpass", "seasonPassEvents", TIERS);
        Replace(times);
        auto tokens = R"({"type":"InventoryDeposit","itemType":"Progress","itemId":"SeasonPassToken","amount":40})";
        EXPECT_EQ(CoinsAfter({tokens, Claim("_0"), Claim("_1")}), 11 + 17) << "A gift has held them.";
    }
}

TEST_F(ReplacedEvents, PayTheMilestonesThatWereReachedSince) {
    for (int times : {1, 9}) {
        Begin("milestone", "milestoneEvents",
              R"(,"milestones":[{"targetScore":10,"reward":[{"type":"Currency","id":"HardCoin","amount":13}]}])");
        Replace(times);
        EXPECT_EQ(CoinsAfter({Of("EventState", R"("state":{"MilestoneState":"{\"TotalScore\":12}"})"),
                              Of("MilestoneClaim", R"("milestoneIndex":0)"), Claim("_0")}),
                  13)
            << times;
    }
}

// The server cannot know yet whether the tablet has received its last answer.
TEST_F(ReplacedEvents, PayTheFreeCardOfTheLastAnswer) {
    for (bool wasClockAhead : {false, true}) {
        Begin("choose", "chooseBundleEvents");
        m_now += HOUR;
        Command({"event", "choose", "48"});
        auto before = Apply(m_tablet);
        m_id = TextIn(before["chooseBundleEvents"][0], "id");
        Client phone = m_tablet;
        for (int days : {20, -20}) {
            if (!wasClockAhead) break;
            m_now += days * DAY + MINUTE;
            Renew(phone);
            Apply(phone);
        }
        Renew(m_tablet);
        Replace(9);
        EXPECT_EQ(Count(Apply(m_tablet, {Of("ChooseBundleFree", R"("productId":"pick_gift")")}), "Hammer"),
                  Count(before, "Hammer") + 1)
            << wasClockAhead;
    }
}

// The answer that brings the next event may arrive after the win.
TEST_F(ReplacedEvents, PayATierThatWasReachedWhileTheDeviceHeardOfIt) {
    Begin("seasonpass", "seasonPassEvents", TIERS);
    m_now += HOUR;
    Command({"event", "seasonpass", "48"});
    Apply(m_tablet);
    m_now += SECOND;
    auto win = R"({"type":"SagaLevel","level":1,"eventScores":[{"eventId":")" + m_id + R"(","score":6}]})";
    EXPECT_EQ(CoinsAfter({win, Claim("_0")}), 11);
}

// The clock was ahead, so the event has left once, and come again.
TEST_F(ReplacedEvents, LeaveTheTokensToTheOneThatIsShown) {
    Begin("flowercoop", "flowerCoopEvents");
    for (int days : {40, -40}) {
        m_now += days * DAY + MINUTE;
        Renew(m_tablet);
        Apply(m_tablet);
    }
    auto tokens = R"({"type":"InventoryDeposit","itemType":"Progress","itemId":"CoopToken","amount":3})";
    for (int count : {3, 6, 9}) {
        auto shown = Apply(m_tablet, {tokens})["flowerCoopEvents"][0];
        EXPECT_EQ(TextIn(shown, "id"), m_id);
        EXPECT_EQ(CountIn(shown, "score"), count);
    }
}

// The first event came back to be paid, and the second one was replaced meanwhile.
TEST_F(ReplacedEvents, TakeNoTokensOfTheThird) {
    Begin("seasonpass", "seasonPassEvents", TIERS);
    Replace(1);
    Apply(m_tablet, {R"({"type":"SagaLevel","level":1,"eventScores":[{"eventId":")" + m_id + R"(","score":6}]})"});
    m_now += MINUTE;
    Command({"event", "seasonpass", "48"});
    auto third = TextIn(Apply(m_tablet, {Claim("_0"), Claim("_final")})["seasonPassEvents"][0], "id");
    m_now += MINUTE;
    auto tokens = R"({"type":"InventoryDeposit","itemType":"Progress","itemId":"SeasonPassToken","amount":4})";
    auto shown = Apply(m_tablet, {tokens})["seasonPassEvents"][0];
    EXPECT_EQ(TextIn(shown, "id"), third);
    EXPECT_EQ(CountIn(shown, "score"), 4);
}

TEST_F(ReplacedEvents, PayWhoComesBackAfterMonths) {
    Begin("choose", "chooseBundleEvents");
    Json before;
    for (int days : {1, 70}) {
        m_now += days * DAY;
        Command({"event", "choose", "48"});
        Renew(m_tablet);
        before = Apply(m_tablet);
    }
    m_id = TextIn(before["chooseBundleEvents"][0], "id");
    Replace(9);
    EXPECT_EQ(Count(Apply(m_tablet, {Of("ChooseBundleFree", R"("productId":"pick_gift")")}), "Hammer"),
              Count(before, "Hammer") + 1);
}

TEST_F(ReplacedEvents, GoOnIfAnOperatorStartsTwoWithinASecond) {
    Begin("choose", "chooseBundleEvents");
    m_now += 300;
    Command({"event", "choose", "48"});
    EXPECT_EQ(TextIn(Apply(m_tablet)["chooseBundleEvents"][0], "id"), m_id);
    Command({"event", "choose", "0"});
    EXPECT_NE(TextIn(Apply(m_tablet)["chooseBundleEvents"][0], "id"), m_id);
}

TEST_F(ReplacedEvents, LeaveAPlantItsDays) {
    Begin("multiday", "subscriptionOffers");
    Post(m_tablet, "store/purchase",
         R"({"purchaseId":"a","product":"plant_noble","properties":{"event_id":")" + m_id + "\"}}");
    m_now += HOUR;
    Command({"event", "multiday", "240"});
    for (int day = 1; day <= 5; ++day) {
        EXPECT_GT(Apply(m_tablet)["subscriptionOffers"][0]["end"].AsInt(), m_now);
        EXPECT_EQ(CoinsAfter({Of("SubscriptionOfferClaim", R"("productId":"plant_noble")"),
                              Claim("_day_" + std::to_string(day))}),
                  80 * day);
        m_now += DAY;
        Renew(m_tablet);
    }
}

}  // namespace
}  // namespace game::backend
