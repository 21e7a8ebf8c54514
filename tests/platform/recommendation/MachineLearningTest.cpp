#include "platform/recommendation/MachineLearning.h"

#include "platform/PhoneJourney.h"
#include "platform/osprin/AppConfiguration.h"

namespace game::recommendation {
namespace {

using records::LevelContentType;
using MachineLearningTest = PhoneJourney;

struct PlatformWithRules : FakeOsprinServices {
    std::vector<Ref<osprin::ManageRule>> ManageRules() override {
        auto rule = [](const char* id, const char* label) {
            return New<osprin::ManageRule>(osprin::ManageRule{.RecommendationId = id, .RuleLabels = {label}});
        };
        return {rule("", "A"), rule("r0", "B"), rule("r1", "A"), rule("r2", "A")};
    }
};

TEST_F(MachineLearningTest, EachLoginTellsThePlatformWhoThePlayerIs) {
    BeginAtHome(6);
    Restart();
    WaitForScene("DezeroRava");
    auto fields = Service<contracts::IOsprinServices>()->GetProfileFields();
    EXPECT_EQ(fields["level_max"], Json(6));
    EXPECT_EQ(fields["in_team"], Json(false));
    EXPECT_EQ(fields["recommendation_label"], Json(""));
    EXPECT_FALSE(fields["session_id"]);
}

TEST_F(GameTest, UnknownProfileFieldsAndWrongTypesAreLogged) {
    MachineLearning::ValidateProfileFields(Json::Parse(R"({"level_max":4,"in_team":"yes","deeplink_a":"b"})"));
    EXPECT_EQ(TakeErrors(), (Lines{"Invalid datatype: in_team should be of type boolean but is string",
                                   "Unknown field in Custom Criteria: deeplink_a"}));
}

TEST_F(MachineLearningTest, ARecommendationIsReportedOnceForARemoteLevelInItsRange) {
    BeginAtHome();
    auto services = New<Container>(Scenes::Services());
    services->Instance<PlatformWithRules, contracts::IOsprinServices>(New<PlatformWithRules>());
    auto learning = services->Create<MachineLearning>();
    learning->SendLevelStartImpression(0, LevelContentType::OsprinAssets);
    Service<contracts::IUserPrefs>()->SetString(
        "MLCachedParameters",
        R"({"levelRecommendationLabel":"A","levelRecommendationStart":50,"levelRecommendationEnd":60})");
    learning->Init();
    learning->SendLevelStartImpression(55, LevelContentType::BuiltIn);
    learning->SendLevelStartImpression(61, LevelContentType::OsprinAssets);
    EXPECT_EQ(Events("recommendation_impression", {"recomm_guid"}), Lines());
    for (int level : {55, 56}) learning->SendLevelStartImpression(level, LevelContentType::OsprinAssets);
    EXPECT_EQ(Events("recommendation_impression", {"recomm_guid"}), Lines{"r1"});
}

}  // namespace
}  // namespace game::recommendation
