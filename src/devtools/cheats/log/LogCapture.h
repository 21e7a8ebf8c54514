// LogCapture keeps every line of the log, of all threads, for the log console. It also writes them to a file, which
// the next start keeps as that of the previous session.
#pragma once
#include <cstdio>
#include <mutex>

#include "engine/core/Container.h"
#include "framework/data/DateTime.h"

namespace game::devtools {

ENUM(LogType, Error, Assert, Warning, Log, Exception)

struct LogEntry {
    data::DateTime timeStamp;  // Local time.
    std::string message;
    LogType type = LogType::Log;

    bool IsError() const { return type != LogType::Warning && type != LogType::Log; }

    std::string Text() const;
};

class LogCapture : public Object, public IInitialize, public IDisposable {
public:
    void Initialize() override;  // Does nothing without cheats.
    void Dispose() override;

    std::vector<LogEntry> TakeNew();  // Those since the last call, the oldest first.

    bool HasPreviousSessionLog() const { return m_hasPreviousSessionLog; }

    static std::string CurrentFile();
    static std::string PreviousFile();

private:
    void Hear(LogLevel level, const std::string& message);

    struct Closer {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };

    std::mutex m_lock;  // It guards the next two.
    std::vector<LogEntry> m_new;
    std::unique_ptr<std::FILE, Closer> m_file;
    std::unique_ptr<LogListener> m_listener;
    bool m_hasPreviousSessionLog = false;
};

}  // namespace game::devtools
