// The error types and the log.
#pragma once
#include <exception>
#include <functional>
#include <stdexcept>
#include <string>
#include <typeinfo>

namespace game {

std::string TypeName(const std::type_info&);  // Returns a readable name without the project's namespaces.

template <class T> std::string TypeName() { return TypeName(typeid(T)); }

// Exceptions mean a mistake in the program or its content. They are caught and logged where a hook, routine, task or
// flow begins; results that a caller must weigh are enumerations instead.
struct Error : std::runtime_error {
    using runtime_error::runtime_error;
};

struct NullReferenceError : Error {
    using Error::Error;
};

struct ArgumentError : Error {
    using Error::Error;
};

struct CancelledError : Error {
    CancelledError() : Error("cancelled") {}
};

enum class LogLevel { Info, Warning, Error, Exception };

// It may be called from any thread.
void Log(LogLevel level, const std::string& message);

inline void LogInfo(const std::string& message) { Log(LogLevel::Info, message); }

inline void LogWarning(const std::string& message) { Log(LogLevel::Warning, message); }

inline void LogError(const std::string& message) { Log(LogLevel::Error, message); }

void LogException(const std::string& where, std::exception_ptr);  // A CancelledError is not logged.
std::string Describe(std::exception_ptr);                         // Returns "Type: message".

// A LogListener receives every line, on the thread that wrote it. The crash reporter and the tests use it.
class LogListener {
public:
    using Hear = std::function<void(LogLevel, const std::string&)>;
    explicit LogListener(Hear hear);
    ~LogListener();
    LogListener(const LogListener&) = delete;
    LogListener& operator=(const LogListener&) = delete;

private:
    int m_id;
};

// Runs game code and logs its failure, so that the frame goes on. Returns false after a failure.
template <class F> bool Guarded(const char* where, F&& run) {
    try {
        run();
        return true;
    } catch (...) {
        LogException(where, std::current_exception());
        return false;
    }
}

}  // namespace game
