// Obtains the player's consent under the Transparency and Consent Framework (TCF), through the phone's dialog.
//   auto consent = tcf::ConsentFactory::Create(session, library);
//   if (co_await consent->InitializeAsync()) co_await consent->ShowDialogIfRequiredAsync();
#pragma once
#include <memory>

#include "engine/core/Container.h"
#include "platform/osprin/OsprinSDK.h"
#include "platform/tcf/ITcfLibrary.h"

namespace game::tcf {

class ConsentsHelper;

ENUM(Status, Unknown, NotRequired, Required, Obtained)
// The library may also report numbers that have no name here.
ENUM(ErrorCode, None, AlreadyDisposed, NotInitialized, DialogNotAvailable, DialogNotRequired, DialogAlreadyShowing,
     Native = 2147483647)

struct Result : osprin::OperationResult {
    Result() = default;  // A success.
    Result(tcf::ErrorCode errorCode, const std::string& debugMessage);

    tcf::ErrorCode ErrorCode = tcf::ErrorCode::None;
};

// No operation has a time limit. After Dispose, those that still run end as cancelled.
class IConsent : public virtual IDisposable {
public:
    virtual void SetIsLoggingEnabled(bool enabled) = 0;
    virtual Task<Result> InitializeAsync(CancelToken ct = {}) = 0;
    virtual Task<Result> ShowDialogAsync(bool isOptionsDialog, CancelToken ct = {}) = 0;
    virtual Task<Result> ShowDialogIfRequiredAsync(CancelToken ct = {}) = 0;
    virtual bool IsOptionsDialogRequired() = 0;
};

class Consent : public Object, public IConsent {
public:
    Consent(const Ref<osprin::Session>& session, Ref<ITcfLibrary> library);
    void Dispose() override;

    void SetIsLoggingEnabled(bool enabled) override;
    Task<Result> InitializeAsync(CancelToken ct = {}) override;
    Task<Result> ShowDialogAsync(bool isOptionsDialog, CancelToken ct = {}) override;
    Task<Result> ShowDialogIfRequiredAsync(CancelToken ct = {}) override;
    bool IsOptionsDialogRequired() override;
    bool IsDialogRequired();

    Actions<Status> StatusChanged;
    Actions<bool> DialogShowing, DialogDismissed;  // Both pass whether it is the options dialog.

private:
    struct Answer {  // What the library reported at the end of a call.
        int status = 0;
        Result result;
    };

    struct Call;

    // Makes a call of the library, and waits for its answer on the main thread.
    Task<Answer> Ask(Action<ITcfLibrary::Listener> call, Action<> onDialogShowing, CancelToken ct);
    Task<Result> RunInitialization(CancelToken ct);
    std::optional<Result> RefuseDialog() const;
    void NotifyStatus(Status status);
    void NotifyDialogShowing(bool isOptionsDialog);
    void NotifyDialogDismissed(bool isOptionsDialog);
    void RecordDialogShown(bool isOptionsDialog) const;

    Ref<ITcfLibrary> m_library;
    Ref<ConsentsHelper> m_helper;
    CancelSource m_lifetime;
    Task<Result> m_initialization;
    bool m_isDisposed = false, m_isInitialized = false, m_isDialogShowing = false;
    Status m_lastStatus = Status::Unknown;
};

struct ConsentFactory {
    static Ref<IConsent> Create(const Ref<osprin::Session>& session, const Ref<ITcfLibrary>& library) {
        return New<Consent>(session, library);
    }
};

}  // namespace game::tcf
