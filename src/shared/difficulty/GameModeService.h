// GameModeService: which game mode is played, and by which rules.
#pragma once
#include <map>

#include "engine/core/Container.h"
#include "foundation/records/GameModes.h"
#include "shared/Forward.h"
#include "shared/contracts/IGameMode.h"

namespace game::difficulty {

class GameModeService : public Object, public contracts::IGameModeService, public contracts::IGameModeWriter {
public:
    using LevelType = records::LevelType;

    LevelType ActiveMode() override;
    LevelType DefaultLaunchMode() override;
    LevelType AnalyticsMode() override;  // A mode that was touched last counts even if none of its levels runs.

    std::optional<LevelType> LastLaunchedMode() override { return m_lastLaunchedMode; }

    const records::GameModeRules& Rules() override { return RulesFor(ActiveMode()); }

    const records::GameModeRules& RulesFor(LevelType mode) override;
    bool AffectsOtherEvents() override;

    void SetActiveMode(LevelType mode) override;
    void ResetActiveMode() override;

    void MarkModeInteraction(LevelType mode) override { m_lastInteractedMode = mode; }

    void SetRulesOverride(const records::GameModeRules& rules) override;
    std::string DescribeActiveMode() const;  // It is for logs.

private:
    void TellActiveMode();
    std::optional<LevelType> m_activeMode, m_lastInteractedMode, m_lastLaunchedMode;
    std::map<LevelType, records::GameModeRules> m_rulesOverrides;
    Inject<contracts::INimbraPeakManager> m_nimbraPeakManager;
};

}  // namespace game::difficulty
