/*
 * Sends a praise signal when the number of destroyed bubbles passes a threshold, and counts these
 * signals for the level-end analytics. Configured thresholds replace the component's own when it
 * awakes. The total before and after each addition is compared, so a threshold is reported when it
 * is crossed and not again as the total grows.
 */
#include "core/rules/goals/IngameAffirmationController.h"

#include "engine/core/Game.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::rules {

void IngameAffirmationController::Describe(Fields& f) {
    f("m_smallAffirmationThreshold", m_smallAffirmationThreshold);
    f("m_mediumAffirmationThreshold", m_mediumAffirmationThreshold);
    f("m_bigAffirmationThreshold", m_bigAffirmationThreshold);
}

void IngameAffirmationController::OnAwake() {
    if (!m_gameParameters) return;
    auto parameters = m_gameParameters->Data();
    auto replace = [](int& threshold, int configured) {
        // Zero or less counts as not configured, and the component's own threshold stays.
        if (configured > 0) threshold = configured;
    };
    replace(m_smallAffirmationThreshold, parameters->PositiveMessagingSmallThreshold);
    replace(m_mediumAffirmationThreshold, parameters->PositiveMessagingMediumThreshold);
    replace(m_bigAffirmationThreshold, parameters->PositiveMessagingBigThreshold);
}

void IngameAffirmationController::AddToDestroyedMatchableCount(int amount) {
    int before = m_destroyedMatchablesThisTurn;
    m_destroyedMatchablesThisTurn += amount;
    for (auto& [threshold, message] : {std::pair(m_bigAffirmationThreshold, &AFFIRMATION_KEY_BIG),
                                       {m_mediumAffirmationThreshold, &AFFIRMATION_KEY_MEDIUM},
                                       {m_smallAffirmationThreshold, &AFFIRMATION_KEY_SMALL}}) {
        // A threshold is crossed if it was not exceeded before and is now. With 10, 20 and 30,
        // going from 8 to 23 skips big and sends medium; small is crossed too but passed over, and
        // further additions no longer cross it.
        if (before > threshold || m_destroyedMatchablesThisTurn <= threshold) continue;
        Signals::Send(*message);
        AddMessageToCount(*message);
        return;  // The highest one is enough.
    }
}

void IngameAffirmationController::AddMessageToCount(const std::string& messageType) {
    ++m_affirmationMessagesCount[messageType];
}

contracts::Parameters IngameAffirmationController::GetLevelEndAnalytics() const {
    contracts::Parameters analytics;
    for (auto& [name, message] : {std::pair("low", &AFFIRMATION_KEY_SMALL),
                                  {"medium", &AFFIRMATION_KEY_MEDIUM},
                                  {"high", &AFFIRMATION_KEY_BIG}}) {
        auto it = m_affirmationMessagesCount.find(*message);
        // A message that was not sent is reported as 0, so the result has all three keys.
        analytics["positive_messages_" + std::string(name) + "_threshold"] =
            std::to_string(it == m_affirmationMessagesCount.end() ? 0 : it->second);
    }
    return analytics;
}

COMPONENT(IngameAffirmationController);

}  // namespace game::rules
