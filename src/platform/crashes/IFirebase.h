// The phone's library for crash reports and analytics.
#pragma once
#include <string>

#include "engine/Forward.h"
#include "engine/core/Enum.h"
#include "engine/core/Task.h"

namespace game::crashes {

ENUM(DependencyStatus, Available, Unavailable)

class IFirebase {
public:
    virtual ~IFirebase() = default;
    virtual bool IsAvailable() = 0;                               // The other calls are made only if this is true.
    virtual Task<DependencyStatus> CheckDependenciesAsync() = 0;  // It also creates the library's application object.

    virtual void SetAnalyticsCollectionEnabled(bool enabled) = 0;
    virtual void SetAnalyticsUserId(const std::string& userHash) = 0;
    virtual void LogEvent(const std::string& name, const Json& parameters) = 0;

    virtual void SetCrashCollectionEnabled(bool enabled) = 0;
    virtual void SetCrashUserId(const std::string& userHash) = 0;
    virtual void SetCustomKey(const std::string& key, const std::string& value) = 0;
    virtual void AddBreadcrumb(const std::string& text) = 0;
    // Any thread may call this. The library takes the stack trace of the calling thread.
    virtual void LogHandledException(const std::string& message) = 0;
};

}  // namespace game::crashes
