// MachineLearning prepares the profile fields by which the remote configuration is chosen for a player, and reports
// when a level of a recommendation test starts.
#pragma once
#include "engine/core/Container.h"
#include "engine/core/Fields.h"
#include "shared/Forward.h"
#include "shared/contracts/IPlatformServices.h"

namespace game::bases {
class DeeplinkManagerBase;
}

namespace game::contracts {
class ILeaguesDataContainer;
}  // namespace game::contracts

namespace game::osprin {
struct ManageRule;
}

namespace game::parameters {
struct GameParameterData;
}

namespace game::recommendation {

struct MLParameters {
    std::string levelRecommendationLabel;
    int levelHistoryStart = 0, levelHistoryEnd = 0, levelRecommendationStart = 0, levelRecommendationEnd = 0;

    void Describe(Fields& f);
};

class MachineLearning : public Object, public contracts::IMachineLearning {
public:
    static constexpr const char* LevelRecommendationIdKey = "LevelRecommendationId";
    static constexpr const char* CachedParametersKey = "MLCachedParameters";

    void Init() { LoadCachedParameters(); }  // Called before each loading of the configuration.

    void LoadCachedParameters();
    void SetMLParameters(const parameters::GameParameterData& gameParameterData);
    void SaveCurrentParameters();
    void ClearCachedParameters();

    void UpdateSessionState(Action<> onComplete = {});
    void SetProfileFields(const Json& fields);
    static void ValidateProfileFields(const Json& fields);  // Logs each one that no configuration can select by.

    // Each recommendation is reported once for each player.
    void SendLevelStartImpression(int level, records::LevelContentType contentType) override;

    // Both return "" if no managed rule has the current label.
    std::string GetCurrentRuleRecommendationId() const;
    std::string GetCurrentRuleRecommendationLabel() const;

private:
    Json PlayerStateFields() const;

    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<analytics::AnalyticsManager> m_analyticsManager;
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<bases::DeeplinkManagerBase> m_deeplinkManager;
    Inject<contracts::IGameModeService> m_gameModeService;
    Inject<contracts::ILeaguesDataContainer> m_leaguesData;
    MLParameters m_currentMLParameters;
};

}  // namespace game::recommendation
