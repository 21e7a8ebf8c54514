/*
 * Feeds counts of destroyed matchables to the affirmation controller and collects the praise it
 * signals. SetUp connects the three keys to one string, so the tests see which praise was given
 * and in what order. Counts add up until they are reset, and the analytics go on counting over the
 * resets.
 */
#include "core/rules/goals/IngameAffirmationController.h"

#include "Support.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::rules {
namespace {

class IngameAffirmationControllerTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        for (auto* name : {&Controller::AFFIRMATION_KEY_SMALL, &Controller::AFFIRMATION_KEY_MEDIUM,
                           &Controller::AFFIRMATION_KEY_BIG})
            Signals::Connect(*name, [this, name] { said += name->substr(17) + " "; });
    }

    using Controller = IngameAffirmationController;
    std::string said;
};

TEST_F(IngameAffirmationControllerTest, OnlyTheHighestPraiseIsGiven) {
    // 6 + 4 + 4 = 14 gives Small once, while 24 in one go skips it for Medium. One more makes 25
    // and adds Big, which is not repeated when 9 more follow.
    for (auto& [amounts, expected] : std::vector<std::pair<std::vector<int>, const char*>>{
             {{8}, ""}, {{6, 4, 4}, "Small "}, {{24}, "Medium "}, {{24, 1}, "Medium Big "}, {{25, 9}, "Big "}}) {
        auto controller = Entity::Make("Goals")->Add<Controller>();
        for (int amount : amounts) controller->AddToDestroyedMatchableCount(amount);
        EXPECT_EQ(std::exchange(said, {}), expected);
    }
}

TEST_F(IngameAffirmationControllerTest, ParametersReplaceThresholdsAndTheSummaryCounts) {
    auto parameters = New<parameters::GameParametersBase>();
    auto data = New<parameters::GameParameterData>();
    data->PositiveMessagingSmallThreshold = 3;
    parameters->SetData(data);
    // The parameters are registered before the controller is made, so that it can find them.
    Scenes::Services()->Instance<parameters::GameParametersBase>(parameters);
    auto controller = Entity::Make("Goals")->Add<Controller>();
    for (int turn = 0; turn < 2; ++turn) {
        controller->AddToDestroyedMatchableCount(4);
        // Without the reset the second 4 would only raise the sum to 8, and Small would not be
        // given again.
        controller->ResetDestroyedMatchableCount();
    }
    EXPECT_EQ(said, "Small Small ");
    auto analytics = controller->GetLevelEndAnalytics();
    EXPECT_EQ(analytics["positive_messages_low_threshold"], "2");
    EXPECT_EQ(analytics["positive_messages_high_threshold"], "0");
}

}  // namespace
}  // namespace game::rules
