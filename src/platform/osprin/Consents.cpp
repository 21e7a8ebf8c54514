#include "platform/osprin/Consents.h"

#include "engine/app/Machine.h"
#include "engine/core/Game.h"
#include "engine/net/UrlText.h"
#include "platform/osprin/Script.h"
#include "platform/osprin/Session.h"

namespace game::osprin {
namespace {

using Answer = Consents::Answer;

constexpr const char *AGE_CHECK = "agecheck", *ANSWERS = "consentAnswers";
constexpr const char* PRIVACY_PAGE = "https://corvane.example/privacy";
const std::string CHOSEN_FAILURE = "The test chose this failure.";

// The consent that decides each feature, in the order of Consents::Fev.
constexpr const char* FEATURE_CONSENTS[] = {
    "agecheck-account-marketing", "agecheck-account-readable", "agecheck-att",
    "agecheck-login-3rd-party",   "agecheck-push-messages",    "agecheck-ml-experiments",
    "agecheck-social-sharing",    "agecheck-surveys",          "agecheck-text-chat",
    "agecheck-text-input",        "gdpr.personalised-offers",  "agecheck-max-mediation"};

Ref<Consent> WithStoredAnswer(const Consent& question) {
    auto consent = New<Consent>(question);
    auto& stored = OsprinSDK::Stored(ANSWERS)[question.Id];
    if (!TryParseEnum(stored["answer"].AsText(), consent->Answer)) return consent;
    if (stored["version"].AsText() != question.Version) consent->Answer = Answer::Obsolete;
    consent->Modified = stored["modified"].AsInt();
    for (auto& [name, value] : stored["properties"].Members()) consent->AnswerProperties[name] = value.AsText();
    return consent;
}

Ref<Consent> Cached(std::string_view id) {
    auto& questions = Script::Current().consents;
    auto question = std::ranges::find(questions, id, &Consent::Id);
    return question == questions.end() ? nullptr : WithStoredAnswer(*question);
}

void StoreAnswers(const std::vector<Consents::ConsentUpdate>& updates) {
    Json answers = OsprinSDK::Stored(ANSWERS);
    if (answers.GetKind() != Json::Object) answers = {};
    for (auto& update : updates) {
        auto& stored = answers.Set(update.ConsentId, {});
        stored.Set("answer", ToString(update.Answer));
        stored.Set("version", update.ConsentVersion);
        stored.Set("modified", static_cast<int64_t>(Time::Utc()));
        stored.Set("properties", WriteJson(update.Properties));
    }
    if (!updates.empty()) OsprinSDK::Store(ANSWERS, std::move(answers));
}

}  // namespace

// --- Consents

Consents::ConsentUpdate Consents::ConsentUpdate::ForPlayerAge(int age) {
    auto known = Cached(AGE_CHECK);
    return {AGE_CHECK, known ? known->Version : "1.0", Consents::Answer::Yes, {{"age", std::to_string(age)}}};
}

Task<ConsentsOperationResult> Consents::Exchange(std::string operation, std::vector<ConsentUpdate> updates,
                                                 CancelToken ct) {
    ThrowIfDisposed();
    bool isAlive = CheckSession();
    ConsentsOperationResult result;
    result.ErrorCode = isAlive ? Script::Current().Begin<ErrorCode>(operation) : ErrorCode::OtherError;
    co_await NextFrame(ct);
    if (result.ErrorCode != ErrorCode::None) {
        result.Fail(isAlive ? CHOSEN_FAILURE : SESSION_DISPOSED, result.ErrorCode == ErrorCode::NetworkError);
        co_return result;
    }
    StoreAnswers(updates);
    for (auto& question : Script::Current().consents) result.Consents.push_back(WithStoredAnswer(question));
    co_return result;
}

void Consents::Report(const char* operation, std::vector<ConsentUpdate> updates, ConsentsSuccessCallback onSuccess,
                      ErrorCallback onError) {
    ThrowIfDisposed();
    Require(onSuccess, "onSuccess");
    Require(onError, "onError");
    Run([=, exchange = Exchange(operation, std::move(updates), {})](Async) -> Task<> {
        auto result = co_await exchange;
        result ? onSuccess(result.Consents) : onError(result.ErrorCode, result.DebugMessage);
    }).Forget();
}

void Consents::GetConsents(const std::string&, ConsentsSuccessCallback onSuccess, ErrorCallback onError) {
    Report("GetConsents", {}, onSuccess, onError);
}

void Consents::UpdateAnswer(const std::string& consentId, const std::string& consentVersion, Answer answer,
                            ConsentsSuccessCallback onSuccess, ErrorCallback onError) {
    Report("UpdateAnswers", {{consentId, consentVersion, answer}}, onSuccess, onError);
}

void Consents::SetPlayerAge(int age, ConsentsSuccessCallback onSuccess, ErrorCallback onError) {
    Report("UpdateAnswers", {ConsentUpdate::ForPlayerAge(age)}, onSuccess, onError);
}

Task<ConsentsOperationResult> Consents::GetConsentsAsync(std::string, CancelToken ct) {
    return Exchange("GetConsents", {}, ct);
}

Task<ConsentsOperationResult> Consents::UpdateAnswerAsync(std::string consentId, std::string consentVersion,
                                                          Answer answer, Properties properties, CancelToken ct) {
    return Exchange("UpdateAnswers", {{consentId, consentVersion, answer, properties}}, ct);
}

Task<ConsentsOperationResult> Consents::UpdateAnswersAsync(std::vector<ConsentUpdate> consentUpdates, std::string,
                                                           CancelToken ct) {
    return Exchange("UpdateAnswers", std::move(consentUpdates), ct);
}

// The answers live on the device, so they are known as soon as the SDK has read its state.
Consents::LocalCacheState Consents::CacheState() {
    return OsprinSDK::IsInitialized() ? LocalCacheState::Loaded : LocalCacheState::NotChecked;
}

bool Consents::IsFeatureEligible(Fev fev) {
    if (CacheState() != LocalCacheState::Loaded) return false;
    if (!Cached(AGE_CHECK)) return true;
    auto consent = Cached(FEATURE_CONSENTS[static_cast<int>(fev)]);
    if (!consent || consent->Answer == Answer::No) return false;
    return consent->Answer == Answer::Yes || consent->Properties["default-answer"] == "answer-yes";
}

bool Consents::ShouldPromptForAgeCheck() {
    auto consent = Cached(AGE_CHECK);
    return consent && consent->Answer == Answer::NotAnswered;
}

bool Consents::IsGameExperienceLimitedByAge(const std::vector<Fev>& fevs) {
    if (!fevs.empty()) return !std::ranges::all_of(fevs, &IsFeatureEligible);
    return std::ranges::any_of(EnumOf(Fev()).values, [](int64_t fev) { return !IsFeatureEligible(Fev(fev)); });
}

bool Consents::IsTcfConsentReady() { return CacheState() == LocalCacheState::Loaded; }

Ref<Consent> Consents::GetTcfConsent() { return Cached("tcf"); }

bool Consents::TcfConsentApplies() { return GetTcfConsent() != nullptr; }

Ref<Consent> Consents::GetPaymentServicesActConsent() { return Cached("payment-services-act"); }

bool Consents::IsPaymentServicesActApplicable() {
    auto consent = GetPaymentServicesActConsent();
    return consent && (consent->Answer == Answer::NotAnswered || consent->Answer == Answer::Yes);
}

// --- Dialogs

TosDialog::TosDialog(Ref<osprin::Session> session, const std::string&) : OsprinService(std::move(session)) {}

Task<TosDialog::TosDialogOperationResult> TosDialog::InitializeAsync(CancelToken ct) {
    return Answer(/*isShown=*/false, ct);
}

Task<TosDialog::TosDialogOperationResult> TosDialog::ShowAsync(CancelToken ct) { return Answer(/*isShown=*/true, ct); }

Task<TosDialog::TosDialogOperationResult> TosDialog::Answer(bool isShown, CancelToken ct) {
    ThrowIfDisposed();
    auto& script = Script::Current();
    TosDialogOperationResult result;
    result.ErrorCode = script.Begin<ErrorCode>(isShown ? "TosDialog.Show" : "TosDialog.Initialize");
    co_await NextFrame(ct);
    if (result.ErrorCode != ErrorCode::None) {
        result.Fail(CHOSEN_FAILURE, result.ErrorCode == ErrorCode::NetworkError);
        co_return result;
    }
    if (isShown && script.acceptsTos) script.tosState = TosState::TosStateAccepted;
    result.TosState = script.tosState;
    co_return result;
}

Task<ErasureDialog::ErasureDialogOperationResult> ErasureDialog::InitializeAsync(CancelToken ct) {
    return Answer("ErasureDialog.Initialize", ct);
}

Task<ErasureDialog::ErasureDialogOperationResult> ErasureDialog::ShowAsync(CancelToken ct) {
    return Answer("ErasureDialog.Show", ct);
}

Task<ErasureDialog::ErasureDialogOperationResult> ErasureDialog::Answer(std::string operation, CancelToken ct) {
    ThrowIfDisposed();
    ErasureDialogOperationResult result;
    result.ErrorCode = Script::Current().Begin<ErrorCode>(operation);
    if (result.ErrorCode == ErrorCode::None && !Script::Current().isErasureScheduled)
        result.ErrorCode = ErrorCode::NotScheduledError;
    if (result.ErrorCode != ErrorCode::None)
        result.Fail(ToString(result.ErrorCode), result.ErrorCode == ErrorCode::NetworkError);
    co_await NextFrame(ct);
    co_return result;
}

// --- Web pages

void Browser::Open(const std::string& url, Action<State> onStateChanged) {
    if (auto lower = ToLower(url); lower.starts_with("https://") || lower.starts_with("http://"))
        Machine::OpenUrl(url);
    else
        LogWarning("The browser opens only http and https addresses.");
    if (!onStateChanged) return;
    OsprinSDK::Later([=] {
        OsprinSDK::Later([=] { onStateChanged(State::Hidden); });
        onStateChanged(State::Shown);
    });
}

void PrivacyWeb::Open(const Ref<Session>& session, const std::string& locale, const Properties& args) {
    if (!session) throw ArgumentError("session");
    auto url = std::string(PRIVACY_PAGE) + "?locale=" + EscapeUrl(locale);
    for (auto& [name, value] : args) url += "&" + EscapeUrl(name) + "=" + EscapeUrl(value);
    Browser::Open(url);
}

// --- Tracking and push messages

bool TrackingAuthorization::IsAvailable() { return Script::Current().hasTracking; }

TrackingAuthorization::Status TrackingAuthorization::GetStatus() { return Script::Current().trackingStatus; }

void TrackingAuthorization::RequestAuthorization(Action<Status> onComplete) {
    OsprinSDK::Later([=, lifetime = m_lifetime.Token()] {
        auto& script = Script::Current();
        if (script.trackingStatus == Status::NotDetermined) script.trackingStatus = script.trackingAnswer;
        if (onComplete && !lifetime.IsCancelled()) onComplete(script.trackingStatus);
    });
}

PushNotifications::PushNotifications(Ref<osprin::Session> session, std::string deviceToken)
    : OsprinService(std::move(session)), m_deviceToken(std::move(deviceToken)) {}

void PushNotifications::RegisterDevice(SuccessCallback onSuccess, ErrorCallback onError) {
    Request("RegisterDevice", m_deviceToken, onSuccess, onError);
}

void PushNotifications::UnregisterDevice(SuccessCallback onSuccess, ErrorCallback onError) {
    Request("UnregisterDevice", m_deviceToken, onSuccess, onError);
}

void PushNotifications::NotificationClicked(const std::string& campaignId, SuccessCallback onSuccess,
                                            ErrorCallback onError) {
    Request("NotificationClicked", campaignId, onSuccess, onError);
}

// Nobody sends push messages to a desktop, so a valid request is only acknowledged.
void PushNotifications::Request(const char* operation, const std::string& subject, SuccessCallback onSuccess,
                                ErrorCallback onError) {
    ThrowIfDisposed();
    int code = Script::Current().Begin<int>(operation);
    std::string problem = !m_session->IsAlive() ? SESSION_DISPOSED
                          : subject.empty()     ? "The token or the campaign is empty."
                          : code                ? CHOSEN_FAILURE
                                                : "";
    OsprinSDK::Later([=] {
        if (problem.empty() && onSuccess) onSuccess();
        if (!problem.empty() && onError) onError(code ? code : -1, problem);
    });
}

}  // namespace game::osprin
