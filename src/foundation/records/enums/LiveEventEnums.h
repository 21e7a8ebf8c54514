// Enumerations for live events and leagues.
// Their names and numbers appear in stored data, in requests and in analytics, so they must not change.
#pragma once
#include "engine/core/Enum.h"

namespace game::records {

ENUM(EventBannerLocation, PlayPopup, LevelFail, LevelComplete, LevelGoals, LossAversion)
ENUM(LeaguesEventState, Active, MaintenanceWithTimer, MaintenanceWithoutTimer, OldLeaderboardState, Ended,
     TutorialState, LockedState, EventJoinFlowState, EventWaitForJoinState, EventForceJoinState)
ENUM(MedalTypes, gold, silver, bronze)
ENUM(ScoreSource, WinNormalLevel, WinHardLevel, WinExtremeLevel, UseBooster, UsePowerUp, MovesLeft, FirstTryWin)
ENUM(StoryBeatRevealMode, MaskReveal, StoriesList)

}  // namespace game::records
