// PreLevelChoice: the boosters that the player takes into the next level: those chosen in the play popup, and the one
// that a video gives.
#pragma once
#include "engine/core/Container.h"
#include "foundation/records/Levels.h"
#include "shared/Forward.h"
#include "shared/contracts/ICoreManager.h"

namespace game::contracts {
class ILevelSummaryAnalyticsHandler;
}

namespace game::level {

class CoreManager;

class PreLevelChoice : public Object, public contracts::IPreLevelChoice {
public:
    using PreLevelBoosterID = records::PreLevelBoosterID;

    void SetPreLevelBooster(PreLevelBoosterID id, bool selected, bool unlimited) override;
    void ClearPreLevelBoosters(bool consumePreLevelBoosters) override;
    void Forbid();  // The game mode allows no boosters.

    OrderedMap<PreLevelBoosterID, records::PreLevelBoosterDefinition>& SelectedPreLevelBoosters() {
        return m_selectedPreLevelBoosters;
    }

    bool PreLevelBoosterUsed(int index) const { return m_preLevelBoostersUsed.at(static_cast<std::size_t>(index)); }

    PreLevelBoosterID GetAdButtonBoosterType();
    void UseAdButtonBooster();
    void ResetAdButtonBooster();

    bool IsAdButtonBoosterActivated = false;  // It was earned for the next level.

private:
    Inject<CoreManager> m_core;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<inventory::InventoryBase> m_inventory;
    Inject<contracts::IGameModeService> m_gameModeService;
    Inject<contracts::ILevelSummaryAnalyticsHandler> m_levelSummaryAnalyticsHandler;

    OrderedMap<PreLevelBoosterID, records::PreLevelBoosterDefinition> m_selectedPreLevelBoosters;
    std::array<bool, 3> m_preLevelBoostersUsed{};
    PreLevelBoosterID m_adButtonBoosterType = PreLevelBoosterID::Undefined;
};

}  // namespace game::level
