// Surveys that are answered inside the game. They arrive in messages, and their progress is kept in the preferences.
#pragma once
#include "engine/core/Container.h"
#include "platform/playercomm/PlayerCommContracts.h"
#include "shared/Forward.h"

namespace game::playercomm {

// Each text of a survey is the key of a localised text in its message, or else the text itself.
struct SurveyAnswerVariant {
    int Id = 0;
    std::string Text, EnglishText, CustomCriteriaValue;

    void Describe(Fields& f);
};

struct SurveyQuestion {
    std::string QuestionText, EnglishText, CustomCriteriaName;
    std::vector<SurveyAnswerVariant> SurveyAnswerVariants;

    void Describe(Fields& f);
};

struct SeamlessSurvey {
    std::string HeaderText, RewardsHeaderText;
    std::vector<SurveyQuestion> SurveyQuestions;
    Rewards PlayerCommRewards;  // These three come from the message, not from the survey's JSON.
    std::string Placement;
    Ref<playercomm::Message> Message;

    void Describe(Fields& f);
};

class PlayerCommSeamlessSurveyDataProvider : public Object {
public:
    using Messages = std::vector<Ref<Message>>;

    static std::optional<std::string> TryToFetchLocalization(const Ref<Message>& message, const std::string& key,
                                                             const std::string& locale);
    static Ref<SeamlessSurvey> TryDeserializeSurveyFromMessage(const Ref<Message>& message);  // Null if it has none.
    static std::vector<Ref<SeamlessSurvey>> TryGetSurveysFromMessages(const Messages& messages);

    // Returns the first unfinished survey of an unread feed message, or null.
    Ref<SeamlessSurvey> IsSurveyAvailableForPlacement(const Messages& messages, const std::string& placement) const;

    static std::string ProgressKey(const Message& message) { return "PlayerSurveyProgress_" + message.Id; }

    int GetPlayerSurveyProgress(const Message& message) const;  // Counts the questions that were answered.
    bool SurveyWasShown(const SeamlessSurvey& survey) const;
    std::optional<SurveyQuestion> GetNextSurveyQuestion(const SeamlessSurvey& survey) const;
    void IncrementSurveyProgress(const SeamlessSurvey& survey);

private:
    static void FetchSurveyAdditionalData(const Ref<Message>& message, SeamlessSurvey& survey);

    Inject<contracts::IUserPrefs> m_userPrefs;
};

}  // namespace game::playercomm
