/*
 * Keeps the audio log in two stages. Log queues entries under a lock, and ProcessQueuedLogEntries
 * later moves them into the ring buffer and notifies listeners, so an entry is not visible before
 * that call. Each session owns one such log, and the last session in the list is the current one.
 */
#include "audio/log/AudioLogger.h"

#include <fmt/format.h>

#include "audio/Core.h"

namespace game::audio {
namespace {

// It is recursive because CreateNewLogSession locks it again while its callers here already hold
// it.
std::recursive_mutex s_sessionsLock;  // The first report creates a session, and it may come from any thread.
// A deque leaves its elements in place when it grows at the end, so references to sessions last
// until the list is cleared.
std::deque<LogSession> s_sessions;

STATIC_RESET(ForgetLogSessions) {
    s_sessions.clear();
    LogSession::OnLogEntriesUpdated = LogSession::OnLogSessionChanged = {};
}

InfoType GenericType(LogLevel level) {
    if (level == LogLevel::Warning) return InfoType::GenericWarning;
    return level == LogLevel::Error ? InfoType::GenericError : InfoType::GenericInfo;
}

}  // namespace

LogLevel AudioLogger::GetUsedLogLevel() const { return Core::LogLevelAudioLog; }

void AudioLogger::Log(LogLevel level, std::string_view message, const LogInfo* info, std::string_view) {
    if (!ShouldLog(level)) return;
    // A typed entry replaces the message. A plain message becomes the description of a generic
    // entry.
    auto entry = info ? info->ForStorage(level)
                      : LogInfo{.Type = GenericType(level), .Description = std::string(message), .Level = level};
    std::lock_guard lock(m_queueLock);
    m_queue.push_back(std::move(entry));
}

void AudioLogger::ProcessQueuedLogEntries() {
    {
        // The block releases the lock before the callback, so a listener may log without
        // deadlocking.
        std::lock_guard lock(m_queueLock);
        if (m_queue.empty()) return;
        for (auto& entry : m_queue) m_entries.Add(std::move(entry));
        m_queue.clear();
    }
    if (OnLogEntriesUpdated) OnLogEntriesUpdated();
}

void AudioLogger::ClearLogEntries() {
    m_entries.Clear();
    LogInfo::ResetSequenceNumber();
    if (OnLogEntriesUpdated) OnLogEntriesUpdated();
}

std::string AudioLogger::GetAudioLogAsText() const {
    std::string text;
    for (auto& entry : m_entries)
        text += fmt::format("#{}, t:{:.2f}s, l:{}, {}\n", entry.SequenceNumber, entry.Timestamp, ToString(entry.Level),
                            Logger::FormatLogInfo(&entry));
    return text;
}

LogSession& LogSession::CreateNewLogSession(LogSessionType type) {
    std::lock_guard lock(s_sessionsLock);
    if (!s_sessions.empty()) {
        s_sessions.back().Ended = true;
        s_sessions.back().EndDateTime = Time::Utc();
    }
    // Counted before the new session is added: after two Play sessions the next gets number 3.
    auto earlier = std::ranges::count(s_sessions, type, &LogSession::SessionType);
    auto& session = s_sessions.emplace_back();
    // The lambda reads the static list when it is called, so later subscribers are reached too.
    session.Entries.OnLogEntriesUpdated = +[] { OnLogEntriesUpdated(); };
    session.SessionType = type;
    session.Number = static_cast<int>(earlier) + 1;
    session.StartDateTime = session.EndDateTime = Time::Utc();
    OnLogSessionChanged();
    return session;
}

LogSession& LogSession::GetOrCreateNewActiveLogSession() {
    std::lock_guard lock(s_sessionsLock);
    bool isActive = !s_sessions.empty() && s_sessions.back().SessionType == GetRunningLogSessionType();
    return isActive ? s_sessions.back() : CreateNewLogSession();
}

const std::deque<LogSession>& LogSession::GetLogSessions() { return s_sessions; }

void LogSession::DeleteAllLogSessions() {
    std::lock_guard lock(s_sessionsLock);
    s_sessions.clear();
    CreateNewLogSession();
}

}  // namespace game::audio
