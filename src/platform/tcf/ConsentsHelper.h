// ConsentsHelper keeps the TCF data on the device in step with the player's TCF consent record in the SDK.
#pragma once
#include "engine/core/Container.h"
#include "engine/core/Task.h"

namespace game::osprin {
class Consents;
class Session;
}  // namespace game::osprin

namespace game::tcf {

class ITcfLibrary;

struct Log {  // Every line gets the module's prefix. Errors are written even while it is not enabled.
    static inline bool IsEnabled = true;
    static void Info(const std::string& message);
    static void Error(const std::string& message);
};

class ConsentsHelper : public Object {
public:
    ConsentsHelper(const Ref<osprin::Session>& session, Ref<ITcfLibrary> library);
    void Dispose();

    // These read the SDK's record as it is now.
    static bool IsDialogDisabled();
    static bool IsDialogForced();
    static bool IsTcfDialogRequired();
    static bool IsChild();

    // Returns the creation time of a TC string in milliseconds since 1970, or 0 if it has none.
    static int64_t DecodeBase64Time(std::string_view tcString);

    Task<> InitializeAsync(CancelToken ct);
    Task<> SyncTcfDataAsync(CancelToken ct);  // The newer TC string replaces the older one.

private:
    Task<> UploadBackup(CancelToken ct);

    Ref<osprin::Consents> m_consents;
    Ref<ITcfLibrary> m_library;
    CancelSource m_lifetime;
    bool m_isDisposed = false, m_isInitialized = false;
};

}  // namespace game::tcf
