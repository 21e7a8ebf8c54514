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

LoadCoreLevel& LoadCoreLevel::Init(int overrideIndex, const std::string& json, LevelType type) {
    return *this = {json, overrideIndex, "", type};
}

LoadCoreLevel& LoadCoreLevel::Init(const std::string& name, const std::string& json, LevelType type) {
    return *this = {json, -1, name, type};
}

template <class T> static Ref<LoadCoreLevel> Request(const T& level, const std::string& json, LevelType type) {
    auto request = New<LoadCoreLevel>();
    request->Init(level, json, type);
    return request;
}

Ref<LoadCoreLevel> LoadCoreLevel::Create(int overrideIndex, const std::string& levelJson, LevelType levelType) {
    return Request(overrideIndex, levelJson, levelType);
}

Ref<LoadCoreLevel> LoadCoreLevel::Create(const std::string& levelName, const std::string& levelJson,
                                         LevelType levelType) {
    return Request(levelName, levelJson, levelType);
}

}  // namespace game::bases
