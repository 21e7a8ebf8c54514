/*
 * Manages a slot that the caller owns and that holds one post at a time. A swap stops the old post
 * before it starts the new one, while a refill only replaces a post that has ended.
 */
#include "audio/radio/PostResultExtensions.h"

#include "audio/Core.h"
#include "engine/core/Game.h"

namespace game::audio {

// A launched instance that has lost its playback doesn't count, so a finished event can be posted
// again.
static bool IsPlayingEvent(const PostResult& result, const std::string& eventName) {
    return std::ranges::any_of(result.GetLaunchedPlaybackInstances(), [&](auto& instance) {
        return instance->HasPlayback() && instance->AudioEventName() == eventName;
    });
}

// The name is not compared: a slot that still plays a different event is left alone.
void PostResultExtensions::PostIfMissing(Ref<PostResult>& slot, const std::string& evt) {
    if (!slot || !slot->HasPlayback() || slot->IsCancelled()) slot = Core::PostEvent(evt);
}

bool PostResultExtensions::TrySwap(Ref<PostResult>& slot, const std::string& newEvent) {
    if (newEvent.empty() || (slot && IsPlayingEvent(*slot, newEvent))) return false;
    StopAndClear(slot);
    slot = Core::PostEvent(newEvent);
    return true;
}

void PostResultExtensions::StopAndClear(Ref<PostResult>& slot) {
    // The slot is emptied before the stop, so code that runs during the stop already finds it
    // null.
    if (auto result = std::exchange(slot, nullptr)) result->StopAllPlayback();
}

}  // namespace game::audio
