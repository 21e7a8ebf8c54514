// The states of a sound bank, and the ways to load one.
#pragma once
#include "engine/core/Enum.h"

namespace game::audio {

// No bank is downloaded yet, so the remote states only take part in the rules.
ENUM(SoundBankState, Unknown, Searching, LocalUnloaded, LocalLoading, LocalLoaded, RemoteSearching, RemoteDownloading,
     RemoteLoaded, RemoteUnloaded, DownloadingFailed, SoundBankNotFound)

ENUM(SoundBankLoading, Asynchronous, WaitIfLocal, Synchronous)

constexpr bool IsLoaded(SoundBankState state) {
    return state == SoundBankState::LocalLoaded || state == SoundBankState::RemoteLoaded;
}

constexpr bool IsInProgress(SoundBankState state) {
    using enum SoundBankState;
    return state == Searching || state == LocalLoading || state == RemoteSearching || state == RemoteDownloading;
}

}  // namespace game::audio
