// LogInfo: one typed entry of the audio log.
//   Logger::logger().Warning({.Type = InfoType::FailedToFindAudioEvent, .AudioEventName = name});
#pragma once
#include <optional>

#include "audio/Clock.h"
#include "audio/log/LogLevel.h"
#include "engine/core/Ref.h"

namespace game::audio {

class AudioNode;
class NodeAction;

// The names are printed in the log, so they are part of its format.
ENUM(InfoType, GenericInfo, GenericWarning, GenericError, DebugInformationError, CancelledAudioEvent,
     AudioEventExecuted, CooldownBlockedAudioEvent, CooldownBlockedBranch, NodeLimitBlockedAudioEvent,
     NodeLimitDiscardedAudioEvent, NodeLimitFadeOutAudioEvent, SceneObjectLimitBlockedAudioEvent,
     SceneObjectLimitDiscardedAudioEvent, SceneObjectLimitFadeOutAudioEvent, BranchLimitBlockedAudioEvent,
     BranchLimitDiscardedAudioEvent, BranchLimitFadeOutAudioEvent, InstanceLimitDiscardedAudioEvent,
     InstanceLimitFadeOutAudioEvent, FailedToFindAudioEvent, FailedToFindAudioContent, FailedToFindAudioClip,
     FailedToFindAudioClipHandle, FailedToFindAudioClipKey, AudioEventCategoryError, UnknownAudioEventFailure,
     AudioEmitterPlayStarted, AudioEmitterPlayStartedWithFadeIn, AudioEmitterFadeInCompleted,
     AudioEmitterFadingOutToPause, AudioEmitterFadingOutToStop, AudioEmitterPaused, AudioEmitterStopped,
     AudioEmitterPlayingEnded, AudioEmitterUnknownState, TopLevelMuteSet, AudioCoreActivated, AudioCoreReset,
     HierarchyUpdated, SoundBankRegistered, SoundBankAlreadyLoaded, SoundBankAlreadyLoading, SoundBankAlreadyDownloaded,
     SoundBankDownloaded, SoundBankLoaded, LocalSoundBankLoaded, RemoteSoundBankLoaded, SoundBankUnloading,
     SoundBankUnloaded, LocalSoundBankUnloaded, RemoteSoundBankUnloaded, SoundBankNotFound, SoundBankOpeningFailed,
     SoundBankLoadingFailed, SoundBankDownloadingFailed, SoundBankLoadingTimedOut, SoundBankNotReady,
     NoSoundBankForAudioClip, NoSoundBanksForAudioEvent, AudioClipRegistered, AudioClipUsed,
     PlaybackExceededMaxRealVoices, PlaybackUsedMaxVirtualVoices, AudioTimelineItemStarted, AudioTimelineItemEnded,
     AudioTimelinePlaybackStopped, FailedToFindRealTimeParameter, FailedToFindAudioGroup)

struct LogInfo {
    InfoType Type = InfoType::GenericInfo;
    std::optional<std::string> AudioClipKey, AudioEventName, RealtimeParameterName, SoundBankName, AudioGroupName;
    Ref<AudioNode> Node;
    Ref<NodeAction> Action;
    std::optional<std::string> Description;
    std::optional<double> Number;
    double Timestamp = Clock::Now();
    int64_t SequenceNumber = NextSequenceNumber();
    LogLevel Level = LogLevel::Debug;  // The sink that keeps the entry sets this.

    double GetNumericalValue() const { return Number.value_or(0); }

    // Returns the entry as it is kept: it refers to content nodes only, because an emitter's node is soon reused.
    LogInfo ForStorage(LogLevel level) const;

    static int64_t NextSequenceNumber();
    static void ResetSequenceNumber();
};

}  // namespace game::audio
