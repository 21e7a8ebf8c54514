/*
 * Writes the developers' log lines, marked with the place of the call or the path of a scene
 * object, and measures time by named timers. Every line depends on EnableLogging, but StartTimer
 * does not: a timer begun while logging was off can be told once it is on.
 */
#include "framework/runtime/Debug.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"

namespace game::runtime {

static std::map<std::string, double> s_started;  // The keys are the timers' names.

STATIC_RESET(ResetDebug) {
    Debug::EnableLogging = false;
    s_started.clear();
}

static std::string About(const Ref<Entity>& context, const std::string& message) {
    return context ? message + " (" + context->Path() + ")" : message;
}

void Debug::Log(const std::string& message, const char* memberName, const char* sourceFilePath, int sourceLineNumber) {
    if (EnableLogging) LogInfo(FormatMessage(message, memberName, sourceFilePath, sourceLineNumber));
}

void Debug::Log(const std::string& message, const Ref<Entity>& context) {
    if (EnableLogging) LogInfo(About(context, message));
}

void Debug::LogWarning(const std::string& message, const char* memberName, const char* sourceFilePath,
                       int sourceLineNumber) {
    // Without the game:: qualifier the name would find this class's own overloads instead of the
    // engine's function.
    if (EnableLogging) game::LogWarning(FormatMessage(message, memberName, sourceFilePath, sourceLineNumber));
}

void Debug::LogWarning(const std::string& message, const Ref<Entity>& context) {
    if (EnableLogging) game::LogWarning(About(context, message));
}

void Debug::StartTimer(const std::string& timerName) { s_started[timerName] = Time::Real(); }

void Debug::LogTiming(const std::string& timerName, const std::string& operation, const char* memberName,
                      const char* sourceFilePath, int sourceLineNumber) {
    auto timer = s_started.find(timerName);
    // With logging off the timer is left as it was, so the next time told also covers this
    // stretch.
    if (!EnableLogging || timer == s_started.end()) return;
    int milliseconds = ToInt((Time::Real() - timer->second) * 1000);
    Log(operation + " - took " + std::to_string(milliseconds) + "ms", memberName, sourceFilePath, sourceLineNumber);
    // Restarting makes each line tell its own step: calls 2 s and 3.5 s after the start log 2000ms
    // and 1500ms.
    StartTimer(timerName);
}

std::string Debug::FormatMessage(const std::string& message, std::string_view memberName,
                                 std::string_view sourceFilePath, int sourceLineNumber) {
    // Without a slash rfind gives npos, and npos + 1 wraps to 0, so the whole path stays.
    auto file = sourceFilePath.substr(sourceFilePath.rfind('/') + 1);
    return "[" + std::string(file) + ":" + std::to_string(sourceLineNumber) + " " + std::string(memberName) + "()] " +
           message;
}

}  // namespace game::runtime
