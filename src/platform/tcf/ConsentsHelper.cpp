/*
 * Compares the TCF data on the device with the copy kept in the answer properties of the player's
 * consent record, and moves the newer one across. InitializeAsync has to make the record available
 * before SyncTcfDataAsync can work. The sync then either imports the backend's backup into the
 * library or sends the device's data through UploadBackup. Failed requests are logged rather than
 * returned, so the caller carries on.
 */
#include "platform/tcf/ConsentsHelper.h"

#include "engine/core/Game.h"
#include "platform/osprin/Consents.h"
#include "platform/osprin/Session.h"
#include "platform/tcf/ITcfLibrary.h"

namespace game::tcf {

using osprin::Consents;

static constexpr const char *TC_STRING = "tcstring", *ADDITIONAL_CONSENTS = "addtlconsents", *TC_DATA = "tcdata";
static const std::string LOG_PREFIX = "[OsprinConsentSDK]: ";

STATIC_RESET(EnableTcfLog) { Log::IsEnabled = true; }

// A missing record and a missing property look the same to callers: both give no value.
static std::optional<std::string> AnswerProperty(const std::string& name) {
    auto record = Consents::GetTcfConsent();
    if (!record || !record->AnswerProperties.contains(name)) return {};
    return record->AnswerProperties.at(name);
}

static bool IsTrue(const std::string& property) {
    // Case and surrounding spaces do not matter, so " True " counts as true. A missing property
    // counts as false.
    return EqualsIgnoreCase(Trim(AnswerProperty(property).value_or("")), "true");
}

static std::string Problem(const osprin::ConsentsOperationResult& result) {
    return ToString(result.ErrorCode) + ": " + result.DebugMessage;
}

void Log::Info(const std::string& message) {
    if (IsEnabled) LogInfo(LOG_PREFIX + message);
}

void Log::Error(const std::string& message) { LogError(LOG_PREFIX + message); }

ConsentsHelper::ConsentsHelper(const Ref<osprin::Session>& session, Ref<ITcfLibrary> library)
    : m_consents(New<Consents>(session)), m_library(std::move(library)) {}

void ConsentsHelper::Dispose() {
    if (std::exchange(m_isDisposed, true)) return;
    m_lifetime.Cancel();
    m_consents->Dispose();
}

bool ConsentsHelper::IsDialogDisabled() { return IsTrue("prompt-disabled"); }

bool ConsentsHelper::IsDialogForced() { return IsTrue("prompt-forced"); }

bool ConsentsHelper::IsTcfDialogRequired() {
    auto record = Consents::GetTcfConsent();
    // Without a record this is false, because IsDialogForced reads the same record and finds
    // nothing either.
    return (record && record->Answer == Consents::Answer::NotAnswered) || IsDialogForced();
}

bool ConsentsHelper::IsChild() {
    auto record = Consents::GetTcfConsent();
    // A missing record counts as a child, so the stricter case applies until an answer is known.
    // NotAnswered does not count as one.
    return !record || record->Answer == Consents::Answer::No;
}

// A TC string begins with 6 bits of version and 36 bits of tenths of a second.
int64_t ConsentsHelper::DecodeBase64Time(std::string_view tcString) {
    constexpr std::string_view ALPHABET = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_";
    // Each character carries 6 bits, so the first is the version and the next six are the 36 bits
    // of time. In "CAAAABA" the digits after the C are 0, 0, 0, 0, 1, 0, which makes 64 tenths, or
    // 6400 milliseconds.
    if (tcString.size() < 7) return 0;
    int64_t tenths = 0;
    for (char digit : tcString.substr(1, 6)) {
        auto value = ALPHABET.find(digit);
        // A character outside the alphabet makes the whole time 0, and the sync then treats the
        // string as absent.
        if (value == std::string_view::npos) return 0;
        tenths = tenths * 64 + static_cast<int64_t>(value);
    }
    return tenths * 100;
}

Task<> ConsentsHelper::InitializeAsync(CancelToken ct) {
    // Consents that are ready already are used as they are, without another request.
    if (m_isDisposed || m_isInitialized || Consents::IsTcfConsentReady()) {
        m_isInitialized = true;
        co_return;
    }
    Log::Info("Initializing Osprin consents helper.");
    auto linked = CancelSource::Linked({m_lifetime.Token(), ct});
    auto result = co_await m_consents->GetConsentsAsync(/*locale=*/"", linked.Token());
    // After a failure the flag stays false, so SyncTcfDataAsync refuses to run and a later call
    // here tries again.
    m_isInitialized = result.IsSuccessful();
    if (m_isInitialized)
        Log::Info("Successfully initialized Osprin consents helper.");
    else
        Log::Error("Failed to initialize Osprin consents helper: " + Problem(result));
}

Task<> ConsentsHelper::SyncTcfDataAsync(CancelToken ct) {
    // Besides disposal, this catches a failed InitializeAsync and consents that are not ready.
    // Clearing the flag lets the next InitializeAsync make its request again.
    if (m_isDisposed || !m_isInitialized || !Consents::IsTcfConsentReady()) {
        Log::Error(
            "Failed to synchronize TCF consents data with Osprin consents data because class has already been "
            "disposed.");
        m_isInitialized = false;
        co_return;
    }
    Log::Info("Synchronizing TCF consents data with Osprin consents data.");
    // Without a record there is nothing to compare with and nothing to attach an upload to.
    if (!Consents::GetTcfConsent()) co_return;
    std::string backend = AnswerProperty(TC_STRING).value_or(""), device = m_library->GetTcfString();
    // A missing or malformed string has time 0, so a backend string of 6400 beats an empty device
    // and is restored. If both are 0, nothing happens. With equal times the device wins: its data
    // is uploaded unless both texts match the backend's.
    if (DecodeBase64Time(backend) > DecodeBase64Time(device)) {
        // A newer string without a backup changes nothing, as the library can import only the full
        // data.
        if (auto backup = AnswerProperty(TC_DATA).value_or(""); !backup.empty()) {
            Log::Info("Synchronizing TCF consents data and restoring backup from Osprin consents data.");
            m_library->ImportBackup(backup);
        }
    } else if (DecodeBase64Time(device) == 0) {
        Log::Info("Synchronization of TCF consents data skipped because there is no TCF data on the device.");
    } else if (backend == device && AnswerProperty(ADDITIONAL_CONSENTS) == m_library->GetAdditionalConsentsString()) {
        Log::Info(
            "Synchronization of TCF consents data skipped because both the TCF string and non-TCF consents are the "
            "same as the ones in the Osprin backend.");
    } else {
        Log::Info("Synchronizing TCF consents data and uploading backup to Osprin backend.");
        co_await UploadBackup(ct);
    }
}

Task<> ConsentsHelper::UploadBackup(CancelToken ct) {
    auto record = Consents::GetTcfConsent();
    if (!record) {
        Log::Error(
            "Failed to upload TCF consents backup to Osprin backend because no TCF consent was found in Osprin "
            "consents.");
        co_return;
    }
    Log::Info("Uploading TCF consents backup to Osprin backend.");
    osprin::Properties backup = {{TC_DATA, m_library->ExportBackup()},
                                 {TC_STRING, m_library->GetTcfString()},
                                 {ADDITIONAL_CONSENTS, m_library->GetAdditionalConsentsString()}};
    // Properties that the library has no text for are left out instead of being sent empty.
    std::erase_if(backup, [](auto& property) { return property.second.empty(); });
    // The helper's own token is linked in as well, so its Dispose stops the upload even if the
    // caller's token does not.
    auto linked = CancelSource::Linked({m_lifetime.Token(), ct});
    // The answer sent is Yes in each case; the player's detailed choices travel in the backup
    // properties.
    auto result = co_await m_consents->UpdateAnswerAsync(record->Id, record->Version, Consents::Answer::Yes, backup,
                                                         linked.Token());
    // A failure is only logged. The next sync compares the two sides again and can repeat the
    // upload.
    if (result)
        Log::Info("Successfully uploaded TCF consents backup to Osprin backend.");
    else
        Log::Error("Failed to upload TCF consents backup to Osprin backend: " + Problem(result));
}

}  // namespace game::tcf
