#include "devtools/cheats/log/LogCapture.h"

#include <fmt/format.h>

#include "engine/files/Files.h"
#include "shared/parameters/BuildConfig.h"

namespace game::devtools {

std::string LogEntry::Text() const {
    // The engine gives no stack traces, so the last part stays empty.
    return fmt::format("{} [{}]\n\n{}\n\n", timeStamp.Text(), ToString(type), message);
}

std::string LogCapture::CurrentFile() { return Files::UserFolder() + "/gamelog.txt"; }

std::string LogCapture::PreviousFile() { return Files::UserFolder() + "/gamelog_previous_session.txt"; }

void LogCapture::Initialize() {
    if (!parameters::BuildConfig::Cheats || m_listener) return;
    // A file that cannot be renamed is added to, so that no session is lost.
    bool isKept = Files::Exists(CurrentFile());
    if (isKept) m_hasPreviousSessionLog = bool(Files::Rename(CurrentFile(), PreviousFile()));
    if (auto made = Files::MakeFolder(Files::UserFolder()); !made) LogWarning(made.message);
    m_file.reset(std::fopen(CurrentFile().c_str(), "a"));
    m_listener =
        std::make_unique<LogListener>([this](LogLevel level, const std::string& message) { Hear(level, message); });
}

void LogCapture::Dispose() {
    m_listener = nullptr;
    m_file = nullptr;
}

void LogCapture::Hear(LogLevel level, const std::string& message) {
    static constexpr LogType TYPES[] = {LogType::Log, LogType::Warning, LogType::Error, LogType::Exception};
    LogEntry entry{data::DateTime::Now(), message, TYPES[static_cast<int>(level)]};
    std::lock_guard lock(m_lock);
    if (m_file) {
        std::fputs((entry.Text() + "\n").c_str(), m_file.get());
        std::fflush(m_file.get());  // The lines before a crash matter most.
    }
    m_new.push_back(std::move(entry));
}

std::vector<LogEntry> LogCapture::TakeNew() {
    std::lock_guard lock(m_lock);
    return std::exchange(m_new, {});
}

static void InstallLogCapture(Container& c) { c.Single<LogCapture>(); }

INSTALLER("App", InstallLogCapture);

}  // namespace game::devtools
