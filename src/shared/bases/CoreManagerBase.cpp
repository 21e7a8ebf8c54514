#include "shared/bases/CoreManagerBase.h"

#include "engine/core/Game.h"
#include "foundation/records/GameModes.h"
#include "shared/bases/AttemptsHistory.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/INimbraPeakManager.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/IUserPrefs.h"

namespace game::bases {

using records::LevelType;

int CoreManagerBase::CurrentLevelNumber() {
    switch (m_gameModeService->ActiveMode()) {
        case LevelType::ExpertMode: return ExpertModeLevelNumber;
        case LevelType::NimbraPeak: return m_nimbraPeakManager->GetCurrentLevelNumber();
        default: return m_coreProgress->CurrentLevelNumber();
    }
}
int CoreManagerBase::GetLastCompletedLevelAttemptCount() {
    return m_playerStatistics->GetAttemptsHistory(records::LevelHistoryScope::Shared)
        ->GetLastCompletedLevelAttemptCount();
}

Ref<LoadCoreLevel> LoadCoreLevel::Create(int overrideIndex, const std::string& levelJson, LevelType levelType) {
    return New<LoadCoreLevel>(levelJson, overrideIndex, "", levelType);
}
Ref<LoadCoreLevel> LoadCoreLevel::Create(const std::string& levelName, const std::string& levelJson,
                                         LevelType levelType) {
    return New<LoadCoreLevel>(levelJson, -1, levelName, levelType);
}

}  // namespace game::bases
