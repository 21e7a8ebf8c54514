// Decides when a survey opens, and reports what the player answered.
#pragma once
#include <set>

#include "platform/playercomm/SeamlessSurveys.h"
#include "shared/Forward.h"
#include "shared/contracts/ILandingScreen.h"
#include "shared/contracts/IPlatformServices.h"
#include "shared/contracts/Parameters.h"

namespace game::messages {

class PlayerCommPopups;

class SeamlessSurveyController : public Object,
                                 public contracts::ISeamlessSurveyController,
                                 public contracts::ILandingScreenEventSource {
public:
    bool TryToShowSurveyForPlacement(records::SurveyPlacement placement) override;

    bool WantsToRun(contracts::LandingScreenEventTypes) override { return true; }

    void StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) override;

    void AddSurveyToIgnoreList(const std::string& surveyId) { m_surveyIgnoreList.insert(surveyId); }

    Ref<ui::Popup> CreatePopup(const Ref<playercomm::SeamlessSurvey>& survey);
    void CreateErrorPopup();

private:
    Ref<ui::Popup> TryShow(records::SurveyPlacement placement);

    std::set<std::string> m_surveyIgnoreList;
    Inject<playercomm::IPlayerCommMessageRepository> m_repository;
    Inject<playercomm::PlayerCommSeamlessSurveyDataProvider> m_dataProvider;
    Inject<PlayerCommPopups> m_popups;
    Inject<bases::HelpshiftManagerBase> m_helpshiftManager;
};

class PlayerCommSurveyAnalytics : public Object {
public:
    using Survey = playercomm::SeamlessSurvey;
    using Answers = std::vector<std::pair<playercomm::SurveyQuestion, playercomm::SurveyAnswerVariant>>;
    static constexpr const char* CustomCriteriaUserPrefsKey = "survey_criteria";
    static constexpr const char* CustomCriteriaPrefix = "survey_";

    static contracts::Parameters GenerateSurveyShownAnalytics(const Survey& survey);
    // The page counts from 1, and is 0 if no question was shown.
    static contracts::Parameters GenerateAnswerAnalytics(bool completed, const Answers& answers, const Survey& survey,
                                                         int page);
    static Json GetSurveyAnswers(const Answers& answers);
    static Json GetCustomCriteriaFields(const Answers& answers);

    void SetCustomCriteriaPrefsData(const Answers& answers);
    void SendItemGainAnalytics(const records::InventoryItemStacked& item, const Survey& survey);
    void AddSurveyCustomCriteriaTo(Json& fields);  // Members that the object already has are kept.

private:
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<contracts::IAnalyticsManager> m_analytics;
};

}  // namespace game::messages
