// The signals of a level's life: requested, loaded, played, won or lost, and left.
#pragma once
#include <string>

#include "engine/Forward.h"
#include "engine/core/Ref.h"
#include "foundation/records/enums/LevelEnums.h"
#include "foundation/records/enums/MoveEnums.h"

namespace game::contracts {

class ILoadedLevelInfo;

// --- the meta game asks for a level

struct LoadCoreLevelEvent {  // Requests the saga level. Sent without data, it is not a retry.
    bool IsRetry = false;
};

struct LoadNimbraPeakLevelEvent {};

struct LoadExpertModeLevelEvent {
    int LevelNumber = 0;
};

// --- loading

struct BeforeGameStartEvent {};  // Sent before the first scene is activated.

struct BeforeLoadLevelScene {
    static constexpr bool GUARDED = true;
};

struct CoreSignals {
    struct LevelLoadingCompleted {};  // Sent when the level's data is available.
};

struct CoreLevelLoaded {  // Sent when the level starts to monitor play.
    static constexpr bool GUARDED = true;
};

struct LoadLevelInfoDoneEvent {
    Ref<ILoadedLevelInfo> LoadedLevelInfo;
    bool LevelGoalDataFound = false;
};

struct LevelsDownloadedEvent {
    bool DownloadSucceded = false;
};

// --- play

struct BeforeStartLevelEvent {
    static constexpr bool GUARDED = true;
    int CurrentLevel = 0;
    records::LevelType Mode = records::LevelType::Saga;
    bool IsRewardLevel = false;
};

struct PreLevelScrollCompleted {};

struct LastCameraWaypointReached {};

struct CameraMovementEvent {
    bool IsMoving = false;
    Ref<game::Camera> Camera;
    bool IsPreviewCompleted = false;
};

struct MoveCountEvent {
    int Moves = 0, MovesLeft = 0, CurrentLevel = 0;
    bool IsRewardLevel = false;
    records::LevelType Mode = records::LevelType::Saga;
    records::MoveEventType Type = records::MoveEventType::Total;
    records::MoveEventSource Source = records::MoveEventSource::None;
    bool InstantUpdateUI = false;
};

struct MovesThresholdReachedEvent {
    float ThresholdReached = 0;
};

struct FiveMovesLeftSignal {};

struct LevelOutOfMovesEvent {};

struct MoreMovesAcquiredEvent {
    int amount = 0;
};

// --- the end

struct LevelCompleted {  // Sent when a level is won. The same record holds the statistics of a loss.
    static constexpr bool GUARDED = true;
    std::string LevelName;
    int CurrentLevel = 0, MoveCount = 0, RemainingMoves = 0;
    float TimeSpent = 0;  // In seconds.
    records::LevelType Mode = records::LevelType::Saga;
    int CurrentNimbraPeakLevel = 0, CurrentExpertModeLevel = 0;
    bool IsRewardLevel = false;
    bool IsCompleted = false;  // True for a win.
    int CollectedCoins = 0;
    bool ConsideredAsAttempt = false;

    std::string Text() const {
        return "Current level " + std::to_string(CurrentLevel) + ", remaining moves " + std::to_string(RemainingMoves);
    }
};

struct LevelAttemptCounted {  // Sent at the move from which on a loss counts, also in levels that cost no life.
    static constexpr bool GUARDED = true;
};

struct LevelFailed {
    static constexpr bool GUARDED = true;
    bool MovesSpend = false;  // True if enough moves were made for the failure to count.
    bool Quit = false;
};

struct LevelFailStartEvent {
    static constexpr bool GUARDED = true;
};

struct LevelFailOutOfLivesEvent {};

struct LevelCompleteExitSignal {
    static constexpr bool GUARDED = true;
};

struct LevelCompletePopupSequenceStarted {};

struct LevelCompletePopupSequenceEnded {};

struct BeforeExitLevel {
    static constexpr bool GUARDED = true;
};

struct LoadMetaSceneEvent {};

// --- around it

struct CloudTransitionEndEvent {};

struct CoreLevelTransitionStart {};  // Sent when the play button is pressed.

struct PlayPopupButtonCloseClick {};

struct LandingSequenceExit {};

struct LevelSafeguardIssueLoggedEvent {
    std::string Message;
};

}  // namespace game::contracts
