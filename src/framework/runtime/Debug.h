// Debug: the developers' log, which tells where each line was written, and measures how long things take.
//   CHEATS_ONLY(Debug::StartTimer("load"));   ...   CHEATS_ONLY(Debug::LogTiming("load", "bundle " + name));
// CHEATS_ONLY keeps the call, with the making of its arguments, out of all builds but those for developers.
#pragma once
#include <string>

#include "engine/Forward.h"
#include "engine/core/Ref.h"

#ifdef CHEATS
#define CHEATS_ONLY(call) call
#else
#define CHEATS_ONLY(call) static_cast<void>(0)
#endif

namespace game::runtime {

class Debug {
public:
    static inline bool EnableLogging = false;  // Timers run without it, too.

    static void Log(const std::string& message, const char* memberName = __builtin_FUNCTION(),
                    const char* sourceFilePath = __builtin_FILE(), int sourceLineNumber = __builtin_LINE());
    static void Log(const std::string& message, const Ref<Entity>& context);
    static void LogWarning(const std::string& message, const char* memberName = __builtin_FUNCTION(),
                           const char* sourceFilePath = __builtin_FILE(), int sourceLineNumber = __builtin_LINE());
    static void LogWarning(const std::string& message, const Ref<Entity>& context);

    static void StartTimer(const std::string& timerName);  // It starts at zero.
    // What went by since the timer was started or last told; nothing for one that was never started.
    static void LogTiming(const std::string& timerName, const std::string& operation,
                          const char* memberName = __builtin_FUNCTION(), const char* sourceFilePath = __builtin_FILE(),
                          int sourceLineNumber = __builtin_LINE());

    static std::string FormatMessage(const std::string& message, std::string_view memberName,
                                     std::string_view sourceFilePath, int sourceLineNumber);
};

}  // namespace game::runtime
