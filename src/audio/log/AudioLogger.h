// AudioLogger: the most recent entries of the audio log. LogSession: the stretch of the run that one such log covers.
#pragma once
#include <deque>
#include <mutex>

#include "audio/log/Logger.h"
#include "audio/log/RingBuffer.h"
#include "engine/core/Delegate.h"

namespace game::audio {

class AudioLogger : public ILogger {
public:
    static constexpr std::size_t CAPACITY = 10000;

    LogLevel GetUsedLogLevel() const override;
    // This only queues the entry. Everything else here is for the main thread.
    void Log(LogLevel level, std::string_view message, const LogInfo* info, std::string_view source) override;

    void ProcessQueuedLogEntries();
    void ClearLogEntries();
    std::string GetAudioLogAsText() const;

    const RingBuffer<LogInfo>& LogEntries() const { return m_entries; }

    Action<> OnLogEntriesUpdated;

private:
    std::mutex m_queueLock;
    std::vector<LogInfo> m_queue;
    RingBuffer<LogInfo> m_entries{CAPACITY};
};

ENUM(LogSessionType, Edit, Play)

class LogSession {
public:
    static LogSessionType GetRunningLogSessionType() { return LogSessionType::Play; }

    static LogSession& CreateNewLogSession(LogSessionType type = GetRunningLogSessionType());
    static LogSession& GetOrCreateNewActiveLogSession();
    static const std::deque<LogSession>& GetLogSessions();
    static void DeleteAllLogSessions();  // A new session takes their place.

    static inline Actions<> OnLogEntriesUpdated, OnLogSessionChanged;

    AudioLogger Entries;
    LogSessionType SessionType = LogSessionType::Play;
    int Number = 0;  // Counts from 1 among the sessions of the same type.
    bool Ended = false;
    double StartDateTime = 0, EndDateTime = 0;  // Seconds since 1970.
};

}  // namespace game::audio
