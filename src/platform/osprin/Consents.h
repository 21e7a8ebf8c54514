// The player's consents, and the SDK's dialogs about terms, erasure, tracking and push messages.
#pragma once
#include "engine/core/Enum.h"
#include "platform/osprin/OsprinSDK.h"
#include "shared/contracts/IOsprinServices.h"

namespace game::osprin {

struct ConsentsOperationResult;

class Consents : public OsprinService {
public:
    ENUM_MEMBER(ErrorCode, None, NetworkError, InvalidParameters, OtherError)
    ENUM_MEMBER(Fev, AccountMarketing, AccountReadable, ATT, Login3rdParty, PushMessages, MlExperiments, SocialSharing,
                Surveys, TextChat, TextInput, PersonalizedOffers, MaxMediation)
    ENUM_MEMBER(LocalCacheState, NotChecked, NotPresent, Loaded)
    using Answer = contracts::ConsentAnswer;
    using Consent = osprin::Consent;
    using ConsentsOperationResult = osprin::ConsentsOperationResult;
    using List = std::vector<Ref<Consent>>;
    using ConsentsSuccessCallback = Action<const List&>;  // It receives the player's complete set.
    using ErrorCallback = Action<ErrorCode, const std::string&>;

    struct Section {
        std::string Id{}, Text{}, Locale{}, Url{};
    };

    struct ConsentUpdate {
        std::string ConsentId{}, ConsentVersion{};
        Consents::Answer Answer = Consents::Answer::NotAnswered;
        osprin::Properties Properties{};

        static ConsentUpdate ForPlayerAge(int age);
    };

    using OsprinService::OsprinService;

    void GetConsents(const std::string& locale, ConsentsSuccessCallback onSuccess, ErrorCallback onError);
    void UpdateAnswer(const std::string& consentId, const std::string& consentVersion, Answer answer,
                      ConsentsSuccessCallback onSuccess, ErrorCallback onError);
    void SetPlayerAge(int age, ConsentsSuccessCallback onSuccess, ErrorCallback onError);
    Task<ConsentsOperationResult> GetConsentsAsync(std::string locale, CancelToken ct = {});
    Task<ConsentsOperationResult> UpdateAnswerAsync(std::string consentId, std::string consentVersion, Answer answer,
                                                    Properties properties, CancelToken ct = {});
    Task<ConsentsOperationResult> UpdateAnswersAsync(std::vector<ConsentUpdate> consentUpdates, std::string locale,
                                                     CancelToken ct = {});

    // These read the consents of the player who signed in last.
    static LocalCacheState CacheState();
    static bool IsFeatureEligible(Fev fev);
    static bool ShouldPromptForAgeCheck();
    static bool IsGameExperienceLimitedByAge(const std::vector<Fev>& fevs);  // An empty list means every feature.
    static bool IsTcfConsentReady();
    static Ref<Consent> GetTcfConsent();
    static bool TcfConsentApplies();
    static Ref<Consent> GetPaymentServicesActConsent();
    static bool IsPaymentServicesActApplicable();

private:
    Task<ConsentsOperationResult> Exchange(std::string operation, std::vector<ConsentUpdate> updates, CancelToken ct);
    void Report(const char* operation, std::vector<ConsentUpdate> updates, ConsentsSuccessCallback onSuccess,
                ErrorCallback onError);
};

struct Consent {
    std::string Id{}, Version = "1.0";
    Consents::Answer Answer = Consents::Answer::NotAnswered;
    std::vector<Consents::Section> Sections{};
    osprin::Properties Properties{}, AnswerProperties{};
    std::vector<std::string> Grants{};
    int64_t Modified = 0;  // Seconds since 1970.
    bool AnswerEnabled = true;
};

struct ConsentsOperationResult : OperationResult {
    osprin::Consents::List Consents;
    osprin::Consents::ErrorCode ErrorCode = osprin::Consents::ErrorCode::None;
};

class TosDialog : public OsprinService {
public:
    ENUM_MEMBER(TosState, TosStateUnknown, TosStateNotAccepted, TosStateAccepted)
    ENUM_MEMBER(ErrorCode, None, NetworkError, OtherError)

    struct TosDialogOperationResult : OperationResult {
        TosDialogOperationResult(TosDialog::TosState state = TosDialog::TosState::TosStateUnknown) : TosState(state) {}

        TosDialog::TosState TosState;
        TosDialog::ErrorCode ErrorCode = TosDialog::ErrorCode::None;
    };

    TosDialog(Ref<osprin::Session> session, const std::string& locale);
    Task<TosDialogOperationResult> InitializeAsync(CancelToken ct = {});
    Task<TosDialogOperationResult> ShowAsync(CancelToken ct = {});

private:
    Task<TosDialogOperationResult> Answer(bool isShown, CancelToken ct);
};

class ErasureDialog : public OsprinService {
public:
    ENUM_MEMBER(ErrorCode, None, NetworkError, NotScheduledError, AlreadyErasedError, OtherError)

    struct ErasureDialogOperationResult : OperationResult {
        ErasureDialog::ErrorCode ErrorCode = ErasureDialog::ErrorCode::None;
    };

    using OsprinService::OsprinService;
    Task<ErasureDialogOperationResult> InitializeAsync(CancelToken ct = {});
    Task<ErasureDialogOperationResult> ShowAsync(CancelToken ct = {});

private:
    Task<ErasureDialogOperationResult> Answer(std::string operation, CancelToken ct);
};

class Browser {
public:
    ENUM_MEMBER(State, Shown, Hidden)
    static void Open(const std::string& url, Action<State> onStateChanged = {});  // It opens http and https only.
};

class PrivacyWeb {
public:
    static void Open(const Ref<Session>& session, const std::string& locale, const Properties& args = {});
};

class TrackingAuthorization : public Object {
public:
    ENUM_MEMBER(Status, NotDetermined, Restricted, Denied, Authorized)
    static bool IsAvailable();
    static Status GetStatus();
    void RequestAuthorization(Action<Status> onComplete);  // There is no callback after Dispose.

    void Dispose() { m_lifetime.Cancel(); }

private:
    CancelSource m_lifetime;
};

class PushNotifications : public OsprinService {
public:
    using SuccessCallback = Action<>;
    using ErrorCallback = Action<int, const std::string&>;

    PushNotifications(Ref<osprin::Session> session, std::string deviceToken);
    void RegisterDevice(SuccessCallback onSuccess, ErrorCallback onError);
    void UnregisterDevice(SuccessCallback onSuccess, ErrorCallback onError);
    void NotificationClicked(const std::string& campaignId, SuccessCallback onSuccess, ErrorCallback onError);

private:
    void Request(const char* operation, const std::string& subject, SuccessCallback onSuccess, ErrorCallback onError);

    std::string m_deviceToken;
};

}  // namespace game::osprin
