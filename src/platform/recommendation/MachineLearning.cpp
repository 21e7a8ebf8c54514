/*
 * Keeps the label and level ranges of the current recommendation test and stores them in the user
 * preferences, so that they outlast a session. UpdateSessionState gathers the player's analytics
 * state, a few game values and the test label into one JSON object, hands it to the deeplink
 * manager and then sends it on as profile fields. Because the label is one of these fields, the
 * cached parameters have to be loaded before that call. When a level starts, the same label is
 * matched against the managed rules to find the recommendation to report.
 */
#include "platform/recommendation/MachineLearning.h"

#include "engine/core/Game.h"
#include "framework/data/JsonHelper.h"
#include "framework/data/StoredFields.h"
#include "platform/links/CustomCriteria.h"
#include "platform/osprin/AppConfiguration.h"
#include "shared/analytics/AnalyticsManager.h"
#include "shared/bases/NotificationBases.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/parameters/BuildConfig.h"
#include "shared/parameters/GameParameterData.h"

namespace game::recommendation {

namespace {

struct AnalyticsField {
    const char* key;
    bool isFlag = false;  // Every other field is a whole number.
};

// Each key is used twice without change: to look up the text in the player state and to name the
// profile field. A renamed key therefore has to change in the analytics state and in the criteria
// list too.
constexpr AnalyticsField ANALYTICS_FIELDS_USED[] = {{"level_max"},
                                                    {"player_profile_level"},
                                                    {"bal_hc_free"},
                                                    {"bal_hc_paid"},
                                                    {"bal_powerup_1"},
                                                    {"bal_powerup_2"},
                                                    {"bal_powerup_3"},
                                                    {"bal_pre_booster_1"},
                                                    {"bal_pre_booster_2"},
                                                    {"bal_pre_booster_3"},
                                                    {"fb_logged", true},
                                                    {"apple_sign_in", true},
                                                    {"in_team", true},
                                                    {"lives_inbox"},
                                                    {"medals_gold"},
                                                    {"medals_bronze"},
                                                    {"medals_silver"},
                                                    {"local_push_allowed", true},
                                                    {"max_daily_reward_streak"}};

}  // namespace

void MLParameters::Describe(Fields& f) {
    STORED(levelRecommendationLabel, levelHistoryStart, levelHistoryEnd, levelRecommendationStart,
           levelRecommendationEnd);
}

// Without a stored entry the text "{}" is read, which leaves the label empty and the four levels
// at 0. An empty label keeps SendLevelStartImpression silent.
void MachineLearning::LoadCachedParameters() {
    m_currentMLParameters =
        data::JsonHelper::DeserializeNoThrow<MLParameters>(m_userPrefs->GetString(CachedParametersKey, "{}"));
}

void MachineLearning::SetMLParameters(const parameters::GameParameterData& data) {
    // The values are matched by position with the members of MLParameters. The last four are all
    // int, so two swapped ones would still compile.
    m_currentMLParameters = {data.levelRecommendationLabel, data.levelHistoryStart, data.levelHistoryEnd,
                             data.levelRecommendationStart, data.levelRecommendationEnd};
    // Saved at once, because the next Init replaces the member with whatever the preferences hold.
    SaveCurrentParameters();
}

void MachineLearning::SaveCurrentParameters() {
    m_userPrefs->SetString(CachedParametersKey, ToJson(m_currentMLParameters));
}

// Removes only the stored copy. The parameters in memory stay in force until the next load or
// SetMLParameters.
void MachineLearning::ClearCachedParameters() { m_userPrefs->DeleteKey(CachedParametersKey); }

Json MachineLearning::PlayerStateFields() const {
    auto state = m_analyticsManager->GetPlayerState();
    Json fields;
    for (auto& [key, isFlag] : ANALYTICS_FIELDS_USED) {
        // The state holds text. A flag is true only for exactly "1", and other fields are read as
        // whole numbers, so "12" becomes 12. A key without a value is logged and left out, so it
        // is not sent as 0 or false.
        if (auto* text = state.Find(key))
            fields.Set(key, isFlag ? Json(*text == "1") : Json(Json(*text).AsInt()));
        else
            LogError(std::string("Field ") + key + " defined in m_analyticsFieldsUsed but not set.");
    }
    return fields;
}

void MachineLearning::UpdateSessionState(Action<> onComplete) {
    Json fields = PlayerStateFields();
    fields.Set("last_session_progress", m_userPrefs->GetInt("last_session_progress"));
    fields.Set("recommendation_label", m_currentMLParameters.levelRecommendationLabel);
    fields.Set("nimbra_peak_active", m_gameModeService->DefaultLaunchMode() == records::LevelType::NimbraPeak);
    fields.Set("leagues_rank_id", m_leaguesData->GetLastSeenRank());
    m_deeplinkManager->AddCustomCriteria(fields);
    SetProfileFields(fields);
    // The callback runs before this method returns, and may be empty.
    if (onComplete) onComplete();
}

void MachineLearning::SetProfileFields(const Json& fields) {
    // The check only logs. Fields that fail it are still sent.
    if (parameters::BuildConfig::Environment == "Development") ValidateProfileFields(fields);
    m_osprinServices->SetProfileFields(fields);
}

void MachineLearning::ValidateProfileFields(const Json& fields) {
    using links::CustomCriteria;
    // Indexed by the number of the JSON kind, so the order of these names must follow the order of
    // the kinds.
    constexpr const char* KIND_NAMES[] = {"null", "boolean", "integer", "number", "string", "array", "object"};
    auto criteria = CustomCriteria::GetLocalCriteriaList();
    auto& kinds = CustomCriteria::GetValidDataTypes();
    for (auto& [key, value] : fields.Members()) {
        // The checks build on one another: the name must be known, then its data type, then the
        // kind must fit. The first failure is logged and ends the checks for that field, so "at"
        // is reached only for a type that the map contains. A boolean under an integer criterion
        // is logged as "should be of type integer but is boolean".
        auto criterion = std::ranges::find(criteria, key, &CustomCriteria::Payload::variableName);
        if (criterion == criteria.end())
            LogError("Unknown field in Custom Criteria: " + key);
        else if (!kinds.contains(criterion->dataType))
            LogError("Invalid datatype: " + criterion->dataType + " for " + key);
        else if (auto expected = kinds.at(criterion->dataType); expected != value.GetKind())
            LogError("Invalid datatype: " + key + " should be of type " + KIND_NAMES[expected] + " but is " +
                     KIND_NAMES[value.GetKind()]);
    }
}

// The first matching rule wins, so the order of ManageRules matters. A rule without an id is
// passed over even if it carries the label.
std::string MachineLearning::GetCurrentRuleRecommendationId() const {
    for (auto& rule : m_osprinServices->ManageRules())
        if (!rule->RecommendationId.empty() &&
            std::ranges::count(rule->RuleLabels, m_currentMLParameters.levelRecommendationLabel) > 0)
            return rule->RecommendationId;
    return "";
}

// A cached label that no current rule carries gives "", although it is still held in memory.
std::string MachineLearning::GetCurrentRuleRecommendationLabel() const {
    return GetCurrentRuleRecommendationId().empty() ? "" : m_currentMLParameters.levelRecommendationLabel;
}

void MachineLearning::SendLevelStartImpression(int level, records::LevelContentType contentType) {
    auto& test = m_currentMLParameters;
    if (contentType != records::LevelContentType::OsprinAssets || test.levelRecommendationLabel.empty()) return;
    // Both ends belong to the range: with 20 to 30, levels 20 and 30 go on, while 19 and 31 stop
    // here.
    if (level < test.levelRecommendationStart || level > test.levelRecommendationEnd) return;
    auto id = GetCurrentRuleRecommendationId();
    // The preferences hold the id reported last, so restarting a level or starting another one in
    // the range sends nothing while the id stays the same.
    if (id.empty() || id == m_userPrefs->GetString(LevelRecommendationIdKey)) return;
    m_analyticsManager->SendAnalyticsEvent("recommendation_impression", {{"recomm_guid", id}});
    m_userPrefs->SetString(LevelRecommendationIdKey, id);
}

static void InstallMachineLearning(Container& c) { c.Single<MachineLearning, contracts::IMachineLearning>(); }

INSTALLER("App", InstallMachineLearning);

}  // namespace game::recommendation
