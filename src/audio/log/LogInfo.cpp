/*
 * Prepares log entries for keeping and numbers them from one atomic counter, starting at 0.
 */
#include "audio/log/LogInfo.h"

#include <atomic>

#include "audio/nodes/AudioNode.h"

namespace game::audio {
namespace {

std::atomic<int64_t> s_nextSequenceNumber = 0;

STATIC_RESET(ForgetSequenceNumber) { LogInfo::ResetSequenceNumber(); }

}  // namespace

LogInfo LogInfo::ForStorage(LogLevel level) const {
    LogInfo kept = *this;
    kept.Level = level;
    // A playback instance is replaced by its parent, while an action that belongs to such an
    // instance is dropped.
    if (Node && Node->IsPlaybackInstance) kept.Node = Node->Parent();
    if (auto owner = Action ? Action->Node() : nullptr; owner && owner->IsPlaybackInstance) kept.Action = nullptr;
    return kept;
}

int64_t LogInfo::NextSequenceNumber() { return s_nextSequenceNumber++; }

void LogInfo::ResetSequenceNumber() { s_nextSequenceNumber = 0; }

}  // namespace game::audio
