// The game modes: which one is played, by which rules, and where its levels come from.
#pragma once
#include <optional>
#include <string>

#include "engine/core/Task.h"
#include "foundation/records/enums/LevelEnums.h"

namespace game::records {
struct GameModeRules;
}

namespace game::skins {
class LevelDifficultySkin;
}

namespace game::contracts {

class IPopup;

class IGameModeService {
public:
    virtual ~IGameModeService() = default;
    virtual records::LevelType ActiveMode() = 0;  // the one set, else the peak's while that runs, else the saga
    virtual std::optional<records::LevelType> LastLaunchedMode() = 0;
    virtual const records::GameModeRules& Rules() = 0;  // of the active mode
    virtual const records::GameModeRules& RulesFor(records::LevelType mode) = 0;
    virtual bool AffectsOtherEvents() = 0;
    virtual records::LevelType DefaultLaunchMode() = 0;
    virtual records::LevelType AnalyticsMode() = 0;
};

class IGameModeWriter {
public:
    virtual ~IGameModeWriter() = default;
    virtual void SetActiveMode(records::LevelType mode) = 0;
    virtual void SetRulesOverride(const records::GameModeRules& rules) = 0;  // for their mode
    virtual void ResetActiveMode() = 0;
    virtual void MarkModeInteraction(records::LevelType mode) = 0;
};

class IGameModeLevelSource {  // one for each mode
public:
    virtual ~IGameModeLevelSource() = default;
    virtual records::LevelType Mode() = 0;
    virtual void LoadLevelInfo() = 0;
    virtual std::string GetLevelTagForCurrentLevel() = 0;  // empty: its pack's
    virtual Ref<IPopup> OpenPlayPopup() = 0;
    virtual void LoadCurrentLevel() = 0;
    virtual bool TryOpenMetaEntryPoint() = 0;
    virtual bool TryShowRunFailed(Action<> onClosed) = 0;
    virtual bool TryShowLevelWon(Action<> onExit) = 0;
    virtual std::string GetHudLevelText() = 0;
    virtual std::string GetPauseLevelNumber() = 0;                 // empty: the peak's title is shown instead
    virtual Ref<skins::LevelDifficultySkin> DifficultySkin() = 0;  // null: the usual ones
    virtual float GetMovesModification() = 0;
};

}  // namespace game::contracts
