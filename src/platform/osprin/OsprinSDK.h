// The entry of the platform's SDK, the result of its operations and the base of its services.
// This library is our stand-in for the SDK. It answers in a later frame, on the main thread, exactly once.
#pragma once
#include "engine/core/Json.h"
#include "engine/core/Task.h"

namespace game::osprin {

class Session;

using Properties = std::map<std::string, std::string>;

class OsprinSDK {
public:
    static void InitializeCompat(const std::string& publisher, const std::string& product);
    static void InitializeWithPath(const std::string& absolutePath);
    static void SetRequestTimeout(int milliseconds);  // 0 restores the default.

    // The rest is for the SDK's own services.
    static bool IsInitialized();
    static const std::string& Folder();  // Throws before the SDK is initialised.
    static double RequestTimeoutSeconds();
    static const Json& Stored(std::string_view key);  // The state file holds no secrets.
    static void Store(std::string_view key, Json value);
    static void Later(Action<> callback);  // Runs it in the next frame.
};

struct NetworkException : Error {
    using Error::Error;
};

struct OperationResult {
    std::exception_ptr Exception;
    std::string DebugMessage;

    bool IsSuccessful() const { return !Exception; }

    explicit operator bool() const { return IsSuccessful(); }

    bool IsNetworkError() const;
    void Fail(const std::string& message, bool isNetworkError = false);
};

class OsprinService : public Object {
public:
    explicit OsprinService(Ref<osprin::Session> session);
    virtual void Dispose();  // Later operations throw.

    bool IsDisposed() const { return m_isDisposed; }

protected:
    static inline const std::string SESSION_DISPOSED = "Session was disposed";

    void ThrowIfDisposed() const;
    bool CheckSession() const;  // Logs an error and returns false if the session was disposed.

    template <class Callback> static void Require(const Callback& callback, const char* name) {
        if (!callback) throw ArgumentError(name);
    }

    Ref<osprin::Session> m_session;

private:
    bool m_isDisposed = false;
};

}  // namespace game::osprin
