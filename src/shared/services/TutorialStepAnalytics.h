// Tells analytics of every tutorial step that the player reaches, once for each player, numbered as they were reached.
#pragma once
#include "framework/runtime/Initializable.h"
#include "shared/Forward.h"
#include "shared/contracts/signals/TutorialSignals.h"

namespace game::services {

class TutorialStepAnalyticsLogic {
public:
    struct SavedTutorialStepData {
        std::string TutorialType, TutorialKey;
        int StepNumber = 0;

        void Describe(Fields& f) {
            f("TutorialType", TutorialType)("TutorialKey", TutorialKey)("StepNumber", StepNumber);
        }

        friend bool operator==(const SavedTutorialStepData&, const SavedTutorialStepData&) = default;
    };

    std::vector<SavedTutorialStepData> SavedData;  // They have the order in which they were reached.
    int Step = 0;                                  // The number of steps so far.

    bool ProcessTutorialStepSignal(const contracts::TutorialStepEvent& step);  // Returns true for a new one.
    std::string SerializeSavedDataToJson() const;
    void DeserializeSavedDataFromJson(const std::string& json);  // An unreadable text gives an empty list.
};

class TutorialStepAnalytics : public Object, public runtime::IInitializableWithInit {
public:
    static constexpr const char* StepKey = "TutorialStepCounter";
    static constexpr const char* SavedDataKey = "TutorialStepData";
    void Init() override;

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override {}

    void Reset() override;

private:
    void ProcessTutorialStepSignal(const contracts::TutorialStepEvent& step);
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
    TutorialStepAnalyticsLogic m_tutorialStepLogic;
    bool m_isInit = false;
};

}  // namespace game::services
