/*
 * Copies the SDK's answer for each feature into a static map, so that later questions are answered
 * from memory. Init fills the map and builds an analytics report from the same answers in one
 * loop. Until it has run with respectFEVs set, IsEligible says yes to everything.
 */
#include "platform/sdk/FeatureEligibilityHelper.h"

#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "platform/osprin/Consents.h"
#include "shared/contracts/IAnalyticsManager.h"

namespace game::sdk {
namespace {

// The analytics parameter of each value, in the order of the enumeration.
constexpr const char* PARAMETERS[] = {"account_marketing_allowed",
                                      "account_readable_allowed",
                                      "att_allowed",
                                      "login_3rd_party_allowed",
                                      "push_messages_allowed",
                                      "ml_experiments_allowed",
                                      "social_sharing_allowed",
                                      "surveys_allowed",
                                      "text_chat_allowed",
                                      "text_input_allowed",
                                      "personalized_offers_allowed"};

std::map<FeatureEligibilityValue, bool> s_values;

STATIC_RESET(ForgetEligibility) { FeatureEligibilityHelper::ResetStatics(); }

std::string Flag(bool value) { return value ? "1" : "0"; }

}  // namespace

void FeatureEligibilityHelper::Init(bool respectFEVs, bool ageCheckEnabled) {
    using osprin::Consents;
    RespectFEVs = respectFEVs;
    contracts::Parameters report{{"respect_fevs_enabled", Flag(respectFEVs)},
                                 {"is_limited_game_experience", Flag(Consents::IsGameExperienceLimitedByAge({}))}};
    // One index serves PARAMETERS, FeatureEligibilityValue and Consents::Fev, so all three must
    // keep the same order. Index 4, for example, is PushMessages here and "push_messages_allowed"
    // in the report.
    for (int i = 0; i < std::ssize(PARAMETERS); ++i) {
        bool isEligible = Consents::IsFeatureEligible(Consents::Fev(i));
        SetEligible(FeatureEligibilityValue(i), isEligible);
        report.Add(PARAMETERS[i], Flag(isEligible));
    }
    // Only the event depends on the age check. The answers are already stored by now.
    if (!ageCheckEnabled) return;
    Scenes::Services()->Resolve<contracts::IAnalyticsManager>()->SendAnalyticsEvent("feature_eligibility_values",
                                                                                    report);
}

// A value that was not set counts as not allowed, because the lookup adds it to the map as false.
// Reading can therefore change the map.
bool FeatureEligibilityHelper::IsEligible(FeatureEligibilityValue value) { return !RespectFEVs || s_values[value]; }

bool FeatureEligibilityHelper::IsEligibleText() {
    return IsEligible(FeatureEligibilityValue::TextChat) && IsEligible(FeatureEligibilityValue::TextInput);
}

void FeatureEligibilityHelper::SetEligible(FeatureEligibilityValue value, bool isEligible) {
    s_values[value] = isEligible;
}

void FeatureEligibilityHelper::ResetStatics() {
    // With this off, the emptied map is not consulted, so a reset allows everything until the next
    // Init.
    RespectFEVs = false;
    s_values.clear();
}

}  // namespace game::sdk
