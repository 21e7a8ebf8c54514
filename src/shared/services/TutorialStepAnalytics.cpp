#include "shared/services/TutorialStepAnalytics.h"

#include "engine/core/Game.h"
#include "framework/data/JsonHelper.h"
#include "framework/runtime/StartUp.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/IUserPrefs.h"

namespace game::services {

using contracts::TutorialStepEvent;

bool TutorialStepAnalyticsLogic::ProcessTutorialStepSignal(const TutorialStepEvent& step) {
    SavedTutorialStepData data{step.TutorialType, step.TutorialKey, step.StepNumber};
    if (std::find(SavedData.begin(), SavedData.end(), data) != SavedData.end()) return false;
    SavedData.push_back(std::move(data));
    ++Step;
    return true;
}

std::string TutorialStepAnalyticsLogic::SerializeSavedDataToJson() const {
    return data::JsonHelper::Serialize(SavedData);
}

void TutorialStepAnalyticsLogic::DeserializeSavedDataFromJson(const std::string& json) {
    SavedData.clear();
    if (json.empty()) return;
    Guarded("tutorial steps", [&] { SavedData = data::JsonHelper::Deserialize<decltype(SavedData)>(json); });
}

void TutorialStepAnalytics::Init() {
    if (m_isInit) return;
    m_tutorialStepLogic.Step = m_userPrefs->GetInt(StepKey);
    m_tutorialStepLogic.DeserializeSavedDataFromJson(m_userPrefs->GetString(SavedDataKey));
    Signals::Connect<TutorialStepEvent>(this, &TutorialStepAnalytics::ProcessTutorialStepSignal);
    m_isInit = true;
}

void TutorialStepAnalytics::Reset() {
    Signals::Disconnect<TutorialStepEvent>(this, &TutorialStepAnalytics::ProcessTutorialStepSignal);
    m_isInit = false;
}

void TutorialStepAnalytics::ProcessTutorialStepSignal(const TutorialStepEvent& step) {
    if (!m_tutorialStepLogic.ProcessTutorialStepSignal(step)) return;
    contracts::Parameters parameters;
    parameters["tutorial_type"] = step.TutorialType;
    parameters["tutorial_step_id"] = step.TutorialKey;
    parameters["tutorial_step_number"] = std::to_string(m_tutorialStepLogic.Step);
    m_analyticsManager->SendAnalyticsEvent("tutorial_step_start", parameters);
    m_userPrefs->SetInt(StepKey, m_tutorialStepLogic.Step);
    m_userPrefs->SetString(SavedDataKey, m_tutorialStepLogic.SerializeSavedDataToJson());
}

static void InstallTutorialStepAnalytics(Container& c) { c.Single<TutorialStepAnalytics>(); }

INSTALLER("App", InstallTutorialStepAnalytics);
START_UP(34, TutorialStepAnalytics);

}  // namespace game::services
