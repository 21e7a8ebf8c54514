// The log entries that the player writes about a post.
#pragma once
#include "audio/log/Logger.h"
#include "audio/nodes/AudioNode.h"
#include "audio/playback/PostResult.h"

namespace game::audio {

inline void LogPost(LogLevel level, LogInfo info, const PostedAction& posted) {
    info.Action = posted.ExecutedNodeAction();
    info.AudioEventName = info.Action->EventName;
    Logger::logger().Log(level, "", &info, "AudioPlayer");
}

inline void DebugPost(InfoType type, const PostedAction& posted, AudioNode* node) {
    if (Logger::logger().ShouldLog(LogLevel::Debug)) LogPost(LogLevel::Debug, {.Type = type, .Node = node}, posted);
}

}  // namespace game::audio
