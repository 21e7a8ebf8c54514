/*
 * Passes each report to three sinks: the console, the log of the active session and the summary.
 * CombinedLogger forwards without filtering, and each sink applies its own threshold.
 * FormatLogInfo gives the console and the text export the same wording.
 */
#include "audio/log/Logger.h"

#include <fmt/format.h>

#include "audio/Core.h"
#include "audio/log/AudioLogger.h"
#include "audio/log/Information.h"
#include "audio/nodes/NodeAction.h"

namespace game::audio {
namespace {

class CombinedLogger : public ILogger {
public:
    // The lower threshold counts, so ShouldLog is true if at least one sink wants the entry. With
    // Warning (4) and Info (2) the result is Info.
    LogLevel GetUsedLogLevel() const override { return std::min(Core::LogLevelAudioLog, Core::LogLevelDeviceConsole); }

    void Log(LogLevel level, std::string_view message, const LogInfo* info, std::string_view source) override {
        m_console.Log(level, message, info, source);
        // Looked up for each report, because the active session can change.
        Logger::AudioLogger().Log(level, message, info, source);
        m_summary.Log(level, message, info, source);
    }

private:
    DeviceConsoleLogger m_console{"Audio"};
    AudioSummaryLogger m_summary;
};

}  // namespace

std::string_view LogSource::Name() const {
    // Without a slash, rfind returns npos, and adding 1 wraps to 0, which keeps the whole name.
    // "src/audio/Core.cpp" becomes "Core.cpp" and then "Core".
    auto file = m_path.substr(m_path.rfind('/') + 1);
    return file.substr(0, file.find('.'));
}

LogLevel DeviceConsoleLogger::GetUsedLogLevel() const { return Core::LogLevelDeviceConsole; }

void DeviceConsoleLogger::Log(LogLevel level, std::string_view message, const LogInfo* info, std::string_view source) {
    if (!ShouldLog(level)) return;
    auto line = FormatMessage(message, info, source);
    switch (level) {
        case LogLevel::Debug:
        // The qualifier is needed because LogInfo alone means the struct in this namespace.
        case LogLevel::Info: return game::LogInfo(line);
        case LogLevel::Warning: return LogWarning(line);
        case LogLevel::Error: return LogError(line);
    }
}

std::string DeviceConsoleLogger::FormatMessage(std::string_view message, const LogInfo* info,
                                               std::string_view source) const {
    // Joining only the parts that exist avoids stray spaces, as in "[Audio] (Core) Ready".
    std::vector<std::string> parts;
    if (!m_moduleName.empty()) parts.push_back("[" + m_moduleName + "]");
    if (!source.empty()) parts.push_back(fmt::format("({})", source));
    if (!message.empty()) parts.emplace_back(message);
    if (info) parts.push_back(Logger::FormatLogInfo(info));
    return fmt::to_string(fmt::join(parts, " "));
}

LogLevel AudioSummaryLogger::GetUsedLogLevel() const { return Core::LogLevelAudioLog; }

void AudioSummaryLogger::Log(LogLevel level, std::string_view, const LogInfo* info, std::string_view) {
    // Plain messages have no type to be filed under, so the summary skips them.
    if (info && ShouldLog(level)) Information::StoreInformation(info->ForStorage(level));
}

ILogger& Logger::logger() {
    static CombinedLogger combined;
    return combined;
}

AudioLogger& Logger::AudioLogger() { return LogSession::GetOrCreateNewActiveLogSession().Entries; }

std::string Logger::FormatLogInfo(const LogInfo* info) {
    if (!info) return "";
    auto text = ToString(info->Type);
    // A label appears only with its value, as in "FailedToFindAudioEvent, Audio Event: Jump".
    auto append = [&](const char* label, const std::optional<std::string>& value) {
        if (value) text += label + *value;
    };
    append(", ", info->Description);
    if (info->Action) text += fmt::format(", {} ({})", ToString(info->Action->ExecutedAction), info->Action->EventName);
    append(", Audio Event: ", info->AudioEventName);
    append(", Audio Clip Key: ", info->AudioClipKey);
    append(", Realtime Parameter Name: ", info->RealtimeParameterName);
    append(", Sound Bank Name: ", info->SoundBankName);
    append(", Audio Group Name: ", info->AudioGroupName);
    if (info->Number) text += fmt::format(" {}", *info->Number);
    return text;
}

}  // namespace game::audio
