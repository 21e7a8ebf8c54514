// A word of praise for a large turn: a signal by name, which the screen and the booster birds hear.
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"
#include "shared/contracts/Parameters.h"

namespace game::rules {

class IngameAffirmationController : public runtime::SceneBehaviour {
public:
    static inline const std::string AFFIRMATION_KEY_SMALL = "IngameAffirmationSmall",
                                    AFFIRMATION_KEY_MEDIUM = "IngameAffirmationMedium",
                                    AFFIRMATION_KEY_BIG = "IngameAffirmationBig",
                                    AFFIRMATION_KEY_LAST_MOVE = "IngameAffirmationLastMove";
    void Describe(Fields& f) override;
    void OnAwake() override;
    void AddToDestroyedMatchableCount(int amount);

    void ResetDestroyedMatchableCount() { m_destroyedMatchablesThisTurn = 0; }

    void AddMessageToCount(const std::string& messageType);
    contracts::Parameters GetLevelEndAnalytics() const;

private:
    Inject<parameters::GameParametersBase> m_gameParameters;
    int m_smallAffirmationThreshold = 8, m_mediumAffirmationThreshold = 16, m_bigAffirmationThreshold = 24;
    int m_destroyedMatchablesThisTurn = 0;
    std::map<std::string, int> m_affirmationMessagesCount;
};

}  // namespace game::rules
