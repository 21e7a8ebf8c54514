#include "backend/BackendTest.h"
#include "backend/core/Feature.h"

namespace game::backend {
namespace {

class PromotionKind : public BackendTest {
protected:
    void SetUp() override {
        BackendTest::SetUp();
        m_now = MONDAY + HOUR;
        Command({"events", "promotion"});
        Command({"schedule", "promotion", R"({"periodHours":168,"lengthHours":96,"offsetHours":0,"record":{
            "requiredSagaLevel":1,"levelsToPass":2,"leaseHours":48,
            "rewards":[{"price":2,"items":[{"type":"PowerUp","id":"Hammer","amount":1}]}]}})"});
        m_me = Register();
        m_id = TextIn(Event(Apply(m_me)), "id");
    }

    static Json Event(const Json& state) { return state["promotions"][0]; }

    // Reports levels that were won at these hours of the event.
    Json Report(const std::vector<int>& hours) {
        Json body;
        auto& list = body.Set("operations", Json().MakeArray());
        for (int hour : hours) {
            int id = ++m_me.lastOperationId;
            auto& operation = list.Add(Json::Parse(R"({"type":"SagaLevel","eventScores":[{"eventId":")" + m_id +
                                                   R"(","score":1}],"level":)" + std::to_string(id) + "}"));
            operation.Set("id", id);
            operation.Set("timestamp", MONDAY + hour * HOUR);
        }
        return Post(m_me, "operation/apply", body.Write());
    }

    void LetPass(int hours) {
        m_now = MONDAY + hours * HOUR;
        Renew(m_me);
    }

    Client m_me;
    std::string m_id;
};

TEST_F(PromotionKind, LevelsThatWereWonDuringTheLeaseCountWheneverTheyAreReported) {
    Report({10});
    LetPass(60);
    Apply(m_me);  // It ends the event before the last win is known.
    auto state = Report({47});
    EXPECT_EQ(Event(state)["score"].AsInt(), 2);
    EXPECT_EQ(Event(state)["end"].AsInt(), MONDAY + 96 * HOUR) << "The code can still be redeemed.";
    EXPECT_TRUE(BundleIn(state, m_id + "_0"));
    EXPECT_FALSE(BundleIn(state, m_id + "_final"));
}

TEST_F(PromotionKind, ALevelThatWasWonAfterTheLeaseDoesNotCount) {
    LetPass(60);
    auto state = Report({47, 49});
    EXPECT_FALSE(BundleIn(state, m_id + "_0"));
    LetPass(95);
    EXPECT_FALSE(BundleIn(Report({50}), m_id + "_0"));
}

}  // namespace
}  // namespace game::backend
