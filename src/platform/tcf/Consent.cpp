/*
 * Runs the consent flow on top of a library that answers through callbacks. Initialization loads
 * the consent record, syncs it with the device and then starts the library; only after it has
 * succeeded may a dialog be shown. Both library operations go through Ask, which turns the
 * callbacks into one task on the main thread. A successful dialog is followed by another sync, and
 * listeners then hear the new status. Dispose cancels a lifetime token that is linked into each
 * running operation.
 */
#include "platform/tcf/Consent.h"

#include "engine/core/Game.h"
#include "framework/runtime/AsyncTaskExtensions.h"
#include "platform/osprin/Analytics.h"
#include "platform/osprin/Consents.h"
#include "platform/tcf/ConsentsHelper.h"

namespace game::tcf {

static Status IntToStatus(int value) {
    // A number without a Status name throws, which ends the calling operation with an exception
    // instead of a Result. Callers therefore finish what must not be skipped before they convert.
    if (!EnumOf(Status()).Find(value)) throw ArgumentError("Value is not a valid Status.");
    return static_cast<Status>(value);
}

static std::string BoolText(bool flag) { return flag ? "true" : "false"; }

static Result Disposed() { return {ErrorCode::AlreadyDisposed, "Object has been disposed."}; }

// Fail is called whatever the code is, even for None, so a success has to come from the default
// constructor.
Result::Result(tcf::ErrorCode errorCode, const std::string& debugMessage) : ErrorCode(errorCode) { Fail(debugMessage); }

Consent::Consent(const Ref<osprin::Session>& session, Ref<ITcfLibrary> library)
    : m_library(library), m_helper(New<ConsentsHelper>(session, library)) {}

void Consent::Dispose() {
    if (std::exchange(m_isDisposed, true)) return;
    // Running operations wait on tokens linked to this one, so this ends their waits.
    m_lifetime.Cancel();
    m_helper->Dispose();
}

void Consent::SetIsLoggingEnabled(bool enabled) {
    // This switch is static: it also governs the helper's lines and those of any other Consent
    // object.
    Log::IsEnabled = enabled;
    m_library->SetLoggingEnabled(enabled);
}

// Only the waiting task owns this. The library's thread holds a weak pointer, so late callbacks find nothing.
struct Consent::Call {
    CompletionSource<Answer> answer;
    Action<> onDialogShowing;
};

Task<Consent::Answer> Consent::Ask(Action<ITcfLibrary::Listener> call, Action<> onDialogShowing, CancelToken ct) {
    // An operation that is already cancelled must not reach the library, or a dialog could open
    // with nobody waiting for it.
    ct.ThrowIfCancelled();
    auto pending = std::make_shared<Call>(CompletionSource<Answer>(), onDialogShowing);
    auto post = [weak = std::weak_ptr(pending)](std::function<void(Call&)> step) {
        // The weak pointer is locked inside the posted step, not when the callback arrives. A wait
        // that is cancelled between the two is therefore noticed, and the step is dropped.
        PostToMain([weak, step] {
            if (auto waiting = weak.lock()) step(*waiting);
        });
    };
    auto onShowing = [post] {
        post([](Call& waiting) {
            if (waiting.onDialogShowing) waiting.onDialogShowing();
        });
    };
    auto onSuccess = [post](int status) {
        post([=](Call& waiting) { waiting.answer.TrySetResult(status, Result()); });
    };
    auto onError = [post](int status, int error, std::string message) {
        // Unlike the status, the error number is cast without a check, so unnamed numbers survive
        // into the Result.
        post([=](Call& waiting) { waiting.answer.TrySetResult(status, Result(ErrorCode(error), message)); });
    };
    call({onShowing, onSuccess, onError});
    // Cancelling ends only this wait. The library is not told, and its later callbacks find the
    // weak pointer expired.
    co_return co_await runtime::AttachExternalCancellation(pending->answer.Task(), ct);
}

Task<Result> Consent::InitializeAsync(CancelToken ct) {
    if (m_isDisposed) {
        Log::Error("Failed to initialize TCF consent because class has already been disposed.");
        return FromResult(Disposed());
    }
    // Callers that overlap share one task, so the library is started once for them. The token of
    // the later caller is not used; only the first one can cancel the run. Once it is done, a new
    // call starts a fresh run.
    if (m_initialization && !m_initialization.IsDone())
        Log::Info("Another initialization operation is in progress and its result will be returned.");
    else
        m_initialization = RunInitialization(ct);
    return m_initialization;
}

Task<Result> Consent::RunInitialization(CancelToken ct) {
    // Cleared first, so that dialogs are refused during a repeated initialization and also after
    // one that throws.
    m_isInitialized = false;
    auto linked = CancelSource::Linked({m_lifetime.Token(), ct});
    co_await m_helper->InitializeAsync(linked.Token());
    // IsChild reads the record that the helper has just loaded. Asked earlier, it could find no
    // record and answer true.
    bool isChild = ConsentsHelper::IsChild();
    co_await m_helper->SyncTcfDataAsync(linked.Token());
    auto initialize = [this, isChild](ITcfLibrary::Listener listener) { m_library->Initialize(isChild, listener); };
    auto [number, result] = co_await Ask(initialize, /*onDialogShowing=*/{}, linked.Token());
    // Converted before the flag is set, so an unknown status leaves the object uninitialized.
    auto status = IntToStatus(number);
    m_isInitialized = result.IsSuccessful();
    if (m_isInitialized)
        Log::Info("Successfully initialized TCF consent.");
    else
        Log::Error("Failed to initialize TCF consent: " + ToString(result.ErrorCode) + ": " + result.DebugMessage +
                   ".");
    NotifyStatus(status);
    co_return result;
}

// Returns nothing if a dialog may be shown. Disposal is tested first, so an object that was
// initialized and then disposed reports AlreadyDisposed.
std::optional<Result> Consent::RefuseDialog() const {
    auto refuse = [](const std::string& reason, Result result) {
        Log::Error("Failed to show TCF consent dialog because " + reason + ".");
        return result;
    };
    if (m_isDisposed) return refuse("class has already been disposed", Disposed());
    if (!m_isInitialized)
        return refuse("TCF consent has not been initialized",
                      {ErrorCode::NotInitialized, "Consent has not been initialized."});
    if (m_isDialogShowing)
        return refuse("a dialog is already showing", {ErrorCode::DialogAlreadyShowing, "Dialog is already showing"});
    return {};
}

Task<Result> Consent::ShowDialogAsync(bool isOptionsDialog, CancelToken ct) {
    if (auto refusal = RefuseDialog()) co_return *refusal;
    Log::Info(std::string("Showing TCF ") + (isOptionsDialog ? "options" : "onboarding") + " consent dialog.");
    auto linked = CancelSource::Linked({m_lifetime.Token(), ct});
    auto show = [=, this](ITcfLibrary::Listener listener) { m_library->ShowDialog(isOptionsDialog, listener); };
    // The dialog counts as showing only from this callback on. If the library fails before it,
    // NotifyDialogDismissed finds the flag false and sends nothing.
    auto onShowing = [=, this] {
        NotifyDialogShowing(isOptionsDialog);
        RecordDialogShown(isOptionsDialog);
    };
    auto [number, result] = co_await Ask(show, onShowing, linked.Token());
    if (result)
        Log::Info("Successfully showed and dismissed TCF consent dialog.");
    else
        Log::Error("Failed to show or dismiss TCF consent dialog: " + ToString(result.ErrorCode) + ": " +
                   result.DebugMessage);
    // Comes before IntToStatus, which may throw, so that listeners still learn that the dialog is
    // gone.
    NotifyDialogDismissed(isOptionsDialog);
    osprin::Analytics::LogStatic("sdk_tcf_consent_closed", {{"is_options_dialog", BoolText(isOptionsDialog)}});
    auto status = IntToStatus(number);
    // Synced before the status is announced, so that listeners to StatusChanged run after the new
    // answer has been compared with the backend. A failed dialog skips this.
    if (result) co_await m_helper->SyncTcfDataAsync(linked.Token());
    NotifyStatus(status);
    co_return result;
}

Task<Result> Consent::ShowDialogIfRequiredAsync(CancelToken ct) {
    // A dialog that is showing or not needed counts as success. A disposed object skips these
    // questions and gets its refusal from ShowDialogAsync.
    if (!m_isDisposed && (m_isDialogShowing || !IsDialogRequired())) return FromResult(Result());
    return ShowDialogAsync(/*isOptionsDialog=*/false, ct);
}

bool Consent::IsDialogRequired() {
    if (!m_isInitialized)
        Log::Error(
            "Attempting to check if TCF consent dialog is required before TCF consent is initialized. This operation "
            "is not supported and might return wrong or invalid information.");
    auto status = IntToStatus(m_library->GetStatus());
    // These two win over everything below: with NotRequired, even a forced prompt is not shown.
    // With Obtained, a forced or unanswered record still asks the player again.
    if (status == Status::NotRequired || ConsentsHelper::IsDialogDisabled()) return false;
    return status == Status::Required || ConsentsHelper::IsTcfDialogRequired();
}

bool Consent::IsOptionsDialogRequired() {
    if (!m_isInitialized)
        Log::Error(
            "Attempting to check if TCF options consent dialog is required before TCF consent is initialized. This "
            "operation is not supported and might return wrong or invalid information.");
    return m_library->IsOptionsDialogRequired();
}

void Consent::NotifyStatus(Status status) {
    // Only a repeated Unknown is silent. Going from Obtained to Obtained is still announced, since
    // the player may have changed details.
    if (status == Status::Unknown && m_lastStatus == Status::Unknown) return;
    Log::Info("Notifying TCF consent status change from " + ToString(m_lastStatus) + " to " + ToString(status) + ".");
    m_lastStatus = status;
    StatusChanged(status);
}

void Consent::NotifyDialogShowing(bool isOptionsDialog) {
    // A second report for the same dialog is logged but not passed on, so each DialogShowing pairs
    // with at most one DialogDismissed.
    if (std::exchange(m_isDialogShowing, true))
        return Log::Error("Failed to notify TCF consent is ready to show again because it is already showing.");
    Log::Info("Notifying TCF consent dialog is ready to show.");
    DialogShowing(isOptionsDialog);
}

void Consent::NotifyDialogDismissed(bool isOptionsDialog) {
    if (!std::exchange(m_isDialogShowing, false)) return;
    Log::Info("Notifying TCF consent dialog has been dismissed.");
    DialogDismissed(isOptionsDialog);
}

// Runs while the dialog opens, so cmp_status is the status from before the player's answer.
// Without a record the answer is sent as "unknown" and the version as empty.
void Consent::RecordDialogShown(bool isOptionsDialog) const {
    auto record = osprin::Consents::GetTcfConsent();
    osprin::Analytics::LogStatic("sdk_tcf_check_show_consent",
                                 {{"consent_answer", record ? ToLower(ToString(record->Answer)) : "unknown"},
                                  {"popup_version", record ? record->Version : ""},
                                  {"cmp_status", ToLower(ToString(m_lastStatus))},
                                  {"consent_shown", BoolText(true)},
                                  {"prompt_disabled", BoolText(ConsentsHelper::IsDialogDisabled())},
                                  {"prompt_forced", BoolText(ConsentsHelper::IsDialogForced())},
                                  {"is_options_dialog", BoolText(isOptionsDialog)}});
}

}  // namespace game::tcf
