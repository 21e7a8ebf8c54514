// DebugLevelInfo prints over a level which one it is, and on demand how far its goals are.
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::recommendation {
class MachineLearning;
}

namespace game::devtools {

class DebugLevelInfo : public runtime::SceneBehaviour {
public:
    static constexpr const char* DEBUG_LEVEL_PROGRESS_INFO_ENABLED = "DebugLevelProgressInfoEnabled";  // A preference.

    void Describe(Fields& f) override {
        f("m_levelInfoText", m_levelInfoText)("m_levelProgressText", m_levelProgressText);
    }

    void OnStart() override;
    void UpdateLevelInfoText();
    void UpdateLevelProgressText();

private:
    void OnLevelStart();
    void OnLevelEnd();
    void OnMovesThresholdReached();

    Ref<RichText> m_levelInfoText, m_levelProgressText;
    Inject<recommendation::MachineLearning> m_machineLearning;
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<contracts::ICoreManager> m_coreManager;
    Inject<contracts::IAnalyticsManager> m_analytics;
};

}  // namespace game::devtools
