/*
 * A survey travels as JSON in a text of a message, and this code parses it, adds the placement and
 * rewards from the same message, and finds the one to offer at a given place. Progress is a single
 * number per message id in the user preferences. That number is both the count of answered
 * questions and the index of the next one, so GetNextSurveyQuestion and IncrementSurveyProgress
 * must be called in turn. A survey counts as shown once the number reaches its question count.
 */
#include "platform/playercomm/SeamlessSurveys.h"

#include "engine/core/Game.h"
#include "framework/data/JsonHelper.h"
#include "framework/data/StoredFields.h"
#include "platform/playercomm/MessageData.h"
#include "shared/contracts/IUserPrefs.h"

namespace game::playercomm {

// The name must match exactly, including its case. The first match is returned, or null.
template <class Element> static Ref<Element> FindNamed(const std::vector<Ref<Element>>& elements, const char* name) {
    auto found = std::ranges::find_if(elements, [=](auto& element) { return element->Name == name; });
    return found == elements.end() ? nullptr : *found;
}

void SurveyAnswerVariant::Describe(Fields& f) { STORED(Id, Text, EnglishText, CustomCriteriaValue); }

void SurveyQuestion::Describe(Fields& f) {
    STORED(QuestionText, EnglishText, CustomCriteriaName, SurveyAnswerVariants);
}

void SeamlessSurvey::Describe(Fields& f) { STORED(HeaderText, RewardsHeaderText, SurveyQuestions); }

// An empty text counts as not found, so that the caller can tell a key apart from a text that is
// to be shown as it stands.
std::optional<std::string> PlayerCommSeamlessSurveyDataProvider::TryToFetchLocalization(const Ref<Message>& message,
                                                                                        const std::string& key,
                                                                                        const std::string& locale) {
    auto text = message ? MessageData::GetText(*message, key, locale) : "";
    return text.empty() ? std::nullopt : std::optional(text);
}

Ref<SeamlessSurvey> PlayerCommSeamlessSurveyDataProvider::TryDeserializeSurveyFromMessage(const Ref<Message>& message) {
    // A null message, a message without this text and JSON that cannot be read all end in a null
    // survey.
    auto json = message ? FindNamed(message->GetTextContentElements(), "SurveyData") : nullptr;
    auto survey = json ? data::JsonHelper::DeserializeNoThrow<Ref<SeamlessSurvey>>(json->Value) : nullptr;
    // Only a parsed survey is completed, so each survey returned from here has its Message set.
    // The progress methods rely on that, as they dereference it.
    if (survey) FetchSurveyAdditionalData(message, *survey);
    return survey;
}

void PlayerCommSeamlessSurveyDataProvider::FetchSurveyAdditionalData(const Ref<Message>& message,
                                                                     SeamlessSurvey& survey) {
    survey.Message = message;
    auto placement = FindNamed(message->ContentElements, "SurveyPlacement");
    // Without a placement the survey is still usable: the problem is logged and the survey is
    // assigned to "SplashScreen".
    if (!placement || placement->Properties.empty()) {
        LogError("Failed to fetch survey placement from message " + message->Id + ", it names no placement.");
        survey.Placement = "SplashScreen";
        return;
    }
    // The value of the first property is taken, whatever that property is called.
    survey.Placement = placement->Properties.begin()->second;
    for (auto& reward : message->GetRewardContentElements())
        survey.PlayerCommRewards.push_back({reward->ProductName, reward->ProductQuantity});
}

// Messages without a survey are left out, so the result can be shorter than the input; the order
// is kept.
std::vector<Ref<SeamlessSurvey>> PlayerCommSeamlessSurveyDataProvider::TryGetSurveysFromMessages(
    const Messages& messages) {
    std::vector<Ref<SeamlessSurvey>> surveys;
    for (auto& message : messages)
        if (auto survey = TryDeserializeSurveyFromMessage(message)) surveys.push_back(survey);
    return surveys;
}

Ref<SeamlessSurvey> PlayerCommSeamlessSurveyDataProvider::IsSurveyAvailableForPlacement(
    const Messages& messages, const std::string& placement) const {
    for (auto& survey : TryGetSurveysFromMessages(messages)) {
        // The cast gives null for a message that is not a feed message, so direct messages are
        // skipped here even if they carry a survey.
        auto inFeed = survey->Message.As<osprin::PlayerComm::FeedMessage>();
        if (inFeed && !inFeed->IsFeedIndexRead && survey->Placement == placement && !SurveyWasShown(*survey))
            return survey;
    }
    return nullptr;
}

int PlayerCommSeamlessSurveyDataProvider::GetPlayerSurveyProgress(const Message& message) const {
    // A negative stored value is raised to 0, because the result is used as an index into the
    // questions.
    return std::max(0, m_userPrefs->GetInt(ProgressKey(message)));
}

bool PlayerCommSeamlessSurveyDataProvider::SurveyWasShown(const SeamlessSurvey& survey) const {
    // With three questions, a progress of 2 leaves one to ask and 3 means finished. A survey
    // without questions counts as shown from the start, since 0 >= 0.
    return GetPlayerSurveyProgress(*survey.Message) >= std::ssize(survey.SurveyQuestions);
}

std::optional<SurveyQuestion> PlayerCommSeamlessSurveyDataProvider::GetNextSurveyQuestion(
    const SeamlessSurvey& survey) const {
    // This check keeps the index below in range. With three questions and a progress of 1 the
    // second question is returned; at 3 the result is empty.
    if (SurveyWasShown(survey)) return {};
    return survey.SurveyQuestions[static_cast<std::size_t>(GetPlayerSurveyProgress(*survey.Message))];
}

void PlayerCommSeamlessSurveyDataProvider::IncrementSurveyProgress(const SeamlessSurvey& survey) {
    // The new value is not capped at the number of questions; a higher one still counts as shown.
    // The key contains the message id, so the same survey sent in another message starts again at
    // 0.
    m_userPrefs->SetInt(ProgressKey(*survey.Message), GetPlayerSurveyProgress(*survey.Message) + 1);
}

static void InstallSeamlessSurveys(Container& c) { c.Single<PlayerCommSeamlessSurveyDataProvider>(); }

INSTALLER("App", InstallSeamlessSurveys);

}  // namespace game::playercomm
