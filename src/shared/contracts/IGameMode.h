// The game modes: which one is played, by which rules, and where its levels come from.
#pragma once
#include <optional>
#include <string>

#include "engine/core/Task.h"
#include "foundation/records/enums/LevelEnums.h"
#include "shared/Forward.h"

namespace game::records {
struct GameModeRules;
}

namespace game::skins {
class LevelDifficultySkin;
}

namespace game::contracts {

class IGameModeService {
public:
    virtual ~IGameModeService() = default;
    // Returns the mode that was set, else the peak while that runs, else the saga.
    virtual records::LevelType ActiveMode() = 0;
    virtual std::optional<records::LevelType> LastLaunchedMode() = 0;
    virtual const records::GameModeRules& Rules() = 0;  // Returns the rules of the active mode.
    virtual const records::GameModeRules& RulesFor(records::LevelType mode) = 0;
    virtual bool AffectsOtherEvents() = 0;
    virtual records::LevelType DefaultLaunchMode() = 0;
    virtual records::LevelType AnalyticsMode() = 0;
};

class IGameModeWriter {
public:
    virtual ~IGameModeWriter() = default;
    virtual void SetActiveMode(records::LevelType mode) = 0;
    // Replaces the rules of the mode that they name.
    virtual void SetRulesOverride(const records::GameModeRules& rules) = 0;
    virtual void ResetActiveMode() = 0;
    virtual void MarkModeInteraction(records::LevelType mode) = 0;
};

class IGameModeLevelSource {  // Each mode has one.
public:
    virtual ~IGameModeLevelSource() = default;
    virtual records::LevelType Mode() = 0;
    virtual void LoadLevelInfo() = 0;
    virtual std::string GetLevelTagForCurrentLevel() = 0;  // Empty means the tag of its pack.
    virtual Ref<ui::IPopup> OpenPlayPopup() = 0;
    virtual void LoadCurrentLevel() = 0;
    virtual bool TryOpenMetaEntryPoint() = 0;
    virtual bool TryShowRunFailed(Action<> onClosed) = 0;
    virtual bool TryShowLevelWon(Action<> onExit) = 0;
    virtual std::string GetHudLevelText() = 0;
    virtual std::string GetPauseLevelNumber() = 0;                 // If it is empty, the peak's title is shown instead.
    virtual Ref<skins::LevelDifficultySkin> DifficultySkin() = 0;  // Null means the usual skins.
    virtual float GetMovesModification() = 0;
};

}  // namespace game::contracts
