// CoreManagerBase: what the meta game and the puzzle both know of the level that is played.
#pragma once
#include "engine/core/Container.h"
#include "foundation/records/enums/LevelEnums.h"
#include "shared/Forward.h"

namespace game::bases {

class CoreManagerBase : public Object {
public:
    int CurrentLevelNumber();  // The number belongs to the active game mode.
    int GetLastCompletedLevelAttemptCount();

    int ExpertModeLevelNumber = 0;
    bool IsSuperBombActive = false;

protected:
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<contracts::IPlayerStatistics> m_playerStatistics;
    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<contracts::INimbraPeakManager> m_nimbraPeakManager;
    Inject<contracts::IGameModeService> m_gameModeService;
};

struct LoadCoreLevel {  // It asks for a level by its number, its name or with its document.
    std::string levelJson;
    int overrideNumber = -1;  // -1: by name or document
    std::string levelName;
    records::LevelType levelType = records::LevelType::EditorMode;
    LoadCoreLevel& Init(int overrideIndex, const std::string& levelJson, records::LevelType levelType);
    LoadCoreLevel& Init(const std::string& levelName, const std::string& levelJson, records::LevelType levelType);
    static Ref<LoadCoreLevel> Create(int overrideIndex, const std::string& levelJson, records::LevelType levelType);
    static Ref<LoadCoreLevel> Create(const std::string& levelName, const std::string& levelJson,
                                     records::LevelType levelType);
};

// Ten levels make a pack.
constexpr int GetLevelPackNumberFromLevelNumber(int levelNumber) { return (levelNumber - 1) / 10 + 1; }

}  // namespace game::bases
