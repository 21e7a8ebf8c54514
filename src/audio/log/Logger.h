// Logger: where the audio engine reports. Each report goes to the console, the audio log and the summary.
//   Logger::logger().Warning("The bundle has no root.");
//   if (Logger::logger().ShouldLog(LogLevel::Debug)) Logger::logger().Debug({.Type = InfoType::AudioClipUsed});
// Plain messages may come from any thread. Entries that name a node belong to the main thread.
#pragma once
#include <source_location>

#include "audio/log/LogInfo.h"

namespace game::audio {

// The module that reports. Unless it is named, it is the name of the calling source file.
class LogSource {
public:
    LogSource(const char* name) : m_path(name) {}

    LogSource(std::source_location where = std::source_location::current()) : m_path(where.file_name()) {}

    std::string_view Name() const;

private:
    std::string_view m_path;
};

class ILogger {
public:
    virtual ~ILogger() = default;
    virtual LogLevel GetUsedLogLevel() const = 0;
    virtual void Log(LogLevel level, std::string_view message, const LogInfo* info, std::string_view source) = 0;

    bool ShouldLog(LogLevel level) const { return level >= GetUsedLogLevel(); }

    // clang-format off
    void Debug(const std::string& message, LogSource s = {}) { Log(LogLevel::Debug, message, nullptr, s.Name()); }
    void Debug(const LogInfo& info, LogSource s = {}) { Log(LogLevel::Debug, "", &info, s.Name()); }
    void Info(const std::string& message, LogSource s = {}) { Log(LogLevel::Info, message, nullptr, s.Name()); }
    void Info(const LogInfo& info, LogSource s = {}) { Log(LogLevel::Info, "", &info, s.Name()); }
    void Warning(const std::string& message, LogSource s = {}) { Log(LogLevel::Warning, message, nullptr, s.Name()); }
    void Warning(const LogInfo& info, LogSource s = {}) { Log(LogLevel::Warning, "", &info, s.Name()); }
    void Error(const std::string& message, LogSource s = {}) { Log(LogLevel::Error, message, nullptr, s.Name()); }
    void Error(const LogInfo& info, LogSource s = {}) { Log(LogLevel::Error, "", &info, s.Name()); }

    // clang-format on
};

// Writes one line for each report to the game's own log.
class DeviceConsoleLogger : public ILogger {
public:
    explicit DeviceConsoleLogger(std::string moduleName) : m_moduleName(std::move(moduleName)) {}

    LogLevel GetUsedLogLevel() const override;
    void Log(LogLevel level, std::string_view message, const LogInfo* info, std::string_view source) override;
    std::string FormatMessage(std::string_view message, const LogInfo* info, std::string_view source) const;

private:
    std::string m_moduleName;
};

// Adds each typed entry to the summary that Information keeps.
class AudioSummaryLogger : public ILogger {
public:
    LogLevel GetUsedLogLevel() const override;
    void Log(LogLevel level, std::string_view message, const LogInfo* info, std::string_view source) override;
};

class AudioLogger;

class Logger {
public:
    static ILogger& logger();
    static audio::AudioLogger& AudioLogger();  // The audio log of the active session.
    static std::string FormatLogInfo(const LogInfo* info);
};

}  // namespace game::audio
