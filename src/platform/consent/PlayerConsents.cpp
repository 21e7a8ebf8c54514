#include "platform/consent/PlayerConsents.h"

#include <fmt/format.h>

#include "engine/core/Game.h"
#include "engine/net/Network.h"
#include "framework/runtime/AsyncTaskExtensions.h"
#include "framework/ui/localisation/Localizer.h"
#include "framework/ui/popups/PopupHost.h"
#include "platform/consent/AgePopups.h"
#include "platform/consent/GdprConsentPopup.h"
#include "platform/crashes/FirebaseServices.h"
#include "platform/osprin/Session.h"
#include "platform/social/SignInClients.h"
#include "platform/tcf/Consent.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/contracts/signals/TutorialSignals.h"
#include "shared/landing/LandingScreenRules.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/popups/NoticePopups.h"

namespace game::consent {

using osprin::Consents;
using osprin::TosDialog;
using osprin::TrackingAuthorization;

template <class Result> static void LogFailure(const char* what, const Result& result) {
    LogError(fmt::format("{}: Code {}: {}", what, ToString(result.ErrorCode), result.DebugMessage));
}

// Disposes of the dialog when the task ends, however it ends.
static Task<bool> Using(Ref<osprin::OsprinService> dialog, Task<bool> task) {
    co_await Settled(task);
    dialog->Dispose();
    co_return task.Result();
}

// --- The records

void PlayerConsents::SetService(const Ref<Consents>& consents) {
    m_consents = consents;
    m_isUpdatingConsent = false;
}

void PlayerConsents::CheckUserConsents() {
    if (m_isUpdatingConsent || !m_consents || !m_services->IsLoggedIn()) return;
    m_isUpdatingConsent = true;
    // An answer to an earlier session may belong to another player.
    auto isCurrent = [self = Ref(this), asked = m_consents] { return self && self->m_consents == asked; };
    m_consents->GetConsents(
        ui::Localizer::DetectUnlocalizedLocale(),
        [=, this](const Consents::List& consents) {
            if (!isCurrent()) return;
            m_isUpdatingConsent = false;
            UpdateConsents(consents);
        },
        [=, this](Consents::ErrorCode, const std::string&) {
            if (isCurrent()) m_isUpdatingConsent = false;
        });
}

void PlayerConsents::UpdateConsents(const Consents::List& consents) {
    auto find = [&](const char* id) -> Consent {
        auto found = std::ranges::find_if(consents, [&](auto& consent) { return consent->Id == id; });
        return found == consents.end() ? nullptr : *found;
    };
    if (m_facebook->IsInitialized()) {
        auto selling = find("sell-personal-info");
        bool limitsDataUse = !selling || selling->Answer == Answer::No;
        m_facebook->SetDataProcessingOptions(limitsDataUse ? std::vector<std::string>{"LDU"}
                                                           : std::vector<std::string>{});
    }
    TosConsent = find("tos");
    AgeCheckConsent = find("agecheck");
    GdprConsent = find("personalised-ads-and-ua");
    FirebaseConsent = find("vendor-firebase");
    if (GdprConsent) Signals::Send(contracts::GdprConsentUpdated{GdprConsent->Answer});
}

void PlayerConsents::UpdateConsentAnswer(const Consent& consent, Answer answer, Action<> onComplete) {
    m_consents->UpdateAnswer(
        consent->Id, consent->Version, answer,
        [self = Ref(this), onComplete](const Consents::List& consents) {
            if (self) self->UpdateConsents(consents);
            if (onComplete) onComplete();
        },
        [id = consent->Id, answer, onComplete](Consents::ErrorCode code, const std::string& message) {
            LogError(
                fmt::format("UpdateConsentAnswer: {} - {} - {} - {}", id, ToString(answer), ToString(code), message));
            if (onComplete) onComplete();
        });
}

void PlayerConsents::SetPlayerAge(int age, Action<bool> onComplete) {
    m_consents->SetPlayerAge(
        age,
        [self = Ref(this), onComplete](const Consents::List& consents) {
            if (self) self->UpdateConsents(consents);
            if (onComplete) onComplete(true);
        },
        [onComplete](Consents::ErrorCode code, const std::string& message) {
            LogError(fmt::format("SetPlayerAge: errorCode: {}, message: {}", ToString(code), message));
            if (onComplete) onComplete(false);
        });
}

Task<Ref<osprin::ConsentsOperationResult>> PlayerConsents::HandleAgeAndTosCombinedAcceptance(Consent tosConsent,
                                                                                             int age, CancelToken ct) {
    std::vector<Consents::ConsentUpdate> updates = {{tosConsent->Id, tosConsent->Version, Answer::Yes},
                                                    Consents::ConsentUpdate::ForPlayerAge(age)};
    auto result = co_await m_consents->UpdateAnswersAsync(updates, /*locale=*/"", ct);
    if (!result) LogFailure("Combined consent update failed", result);
    co_return New<osprin::ConsentsOperationResult>(result);
}

void PlayerConsents::InitialiseFirebase() {
    if (!m_services->IsLoggedIn() || m_services->InternetReachability() == Reachability::None) return;
    if (!m_gameParameters->Data()->FirebaseServiceEnabled) return;
    m_firebase->InitialiseFirebase(FirebaseConsent && FirebaseConsent->Answer == Answer::Yes, m_userPrefs->GetUserId());
}

// --- The erasure notice and the terms

Task<bool> PlayerConsents::CheckConsentsAsync(bool isNewUser, CancelToken ct) {
    bool showedErasure = !isNewUser && co_await ErasureDialogAsync(ct);
    co_return co_await TosDialogAsync(ct) || showedErasure;
}

Task<bool> PlayerConsents::ErasureDialogAsync(CancelToken ct) {
    auto dialog = New<osprin::ErasureDialog>(m_services->Session());
    return Using(dialog, Run([dialog, ct](Async) -> Task<bool> {
                     if (!co_await dialog->InitializeAsync(ct)) co_return false;
                     auto shown = co_await dialog->ShowAsync(ct);
                     if (!shown) LogFailure("GDPR Erasure dialog show failed", shown);
                     co_return shown.IsSuccessful();
                 }));
}

Task<bool> PlayerConsents::TosDialogAsync(CancelToken ct) {
    auto dialog = New<TosDialog>(m_services->Session(), /*locale=*/"");
    return Using(dialog, AskForTermsAsync(dialog, ct));
}

// The dialog returns until the terms are accepted. If it cannot be shown, the next start asks again.
Task<bool> PlayerConsents::AskForTermsAsync(Ref<TosDialog> dialog, CancelToken ct) {
    auto result = co_await dialog->InitializeAsync(ct);
    if (!result) LogFailure("ToS dialog init failed", result);
    bool wasShown = false;
    while (result && result.TosState != TosDialog::TosState::TosStateAccepted) {
        bool isCombined = m_gameParameters->Data()->UseAgeCheckCombinedWithTos();
        if (isCombined) co_await WaitForTosConsent(ct);
        if (isCombined && Consents::ShouldPromptForAgeCheck()) {
            result = co_await AgeAndTosPopup::AgeAndTosCheckAsync(m_services, ct);
        } else {
            Signals::Send(contracts::TutorialStepEvent{"Other", "TermsOfService"});
            result = co_await dialog->ShowAsync(ct);
        }
        if (!result) LogWarning("The terms of service could not be shown: " + result.DebugMessage);
        wasShown = wasShown || result;
    }
    co_return wasShown;
}

Task<> PlayerConsents::WaitForTosConsent(CancelToken ct) {
    constexpr double LONGEST_WAIT_SECONDS = 3;
    for (double end = Time::Now() + LONGEST_WAIT_SECONDS; m_isUpdatingConsent && !TosConsent && Time::Now() < end;)
        co_await NextFrame(ct);
}

// --- Personalised advertising

bool PlayerConsents::IsGdprConsentAnswerPending(Placement placement) const {
    auto parameters = m_gameParameters->Data();
    if (parameters->GdprConsentDialog == 0 || static_cast<int>(placement) != parameters->GdprConsentPlacement)
        return false;
    bool mayTrack = !TrackingAuthorization::IsAvailable() ||
                    TrackingAuthorization::GetStatus() == TrackingAuthorization::Status::Authorized;
    if (!mayTrack && !parameters->GdprConsentSkipATTCheck) return false;
    return GdprConsent && GdprConsent->Answer != Answer::Yes && GdprConsent->Answer != Answer::No;
}

Task<> PlayerConsents::GdprConsentFlowAsync(Placement placement, CancelToken ct) {
    if (!IsGdprConsentAnswerPending(placement)) co_return;
    auto blocker = ui::PopupHost::Show<ui::InputBlockerPopup>();
    auto question = AskForGdprConsentAsync(ct);
    co_await Settled(question);
    if (blocker) blocker->CloseImmediate();
    question.Result();
}

Task<> PlayerConsents::AskForGdprConsentAsync(CancelToken ct) {
    auto popup = ui::PopupHost::Show<GdprConsentPopup>();
    if (!popup) return CompletedTask();
    CompletionSource<> answered;  // Only the popup keeps it, so the flow is cancelled if that is closed from outside.
    auto finish = [answered] { answered.TrySetResult(); };
    auto store = [self = Ref(this), consent = GdprConsent, finish](Answer answer) -> Action<> {
        return [=] { self->UpdateConsentAnswer(consent, answer, finish); };
    };
    auto parameters = m_gameParameters->Data();
    if (!popup->Setup(*GdprConsent, parameters->GdprConsentDialog, parameters->GdprConsentPlacement, store(Answer::Yes),
                      store(Answer::No), finish))
        finish();
    return runtime::AttachExternalCancellation(answered.Task(), ct);
}

Task<> PlayerConsents::ObtainTcfConsentAsync() {
    if (auto earlier = std::exchange(TcfConsent, nullptr)) earlier->Dispose();
    if (!m_services->IsLoggedIn()) co_return;
    auto consent = TcfConsent = tcf::ConsentFactory::Create(m_services->Session(), m_tcfLibrary);
    consent->SetIsLoggingEnabled(false);
    if (auto result = co_await consent->InitializeAsync(); !result)
        co_return LogError("TCF consent init error: " + result.DebugMessage);
    if (!m_gameParameters->Data()->TcfConsentDialogEnabled) co_return;
    if (auto result = co_await consent->ShowDialogIfRequiredAsync(); !result)
        LogError("TCF consent dialog error: " + result.DebugMessage);
}

bool PlayerConsents::ShouldShowTcfOptionsDialog() const {
    return Consents::IsTcfConsentReady() && Consents::TcfConsentApplies() && TcfConsent &&
           TcfConsent->IsOptionsDialogRequired();
}

Task<> PlayerConsents::ShowTcfOptionsDialogAsync() {
    if (ShouldShowTcfOptionsDialog()) co_await TcfConsent->ShowDialogAsync(/*isOptionsDialog=*/true);
}

// --- The landing screen

bool ConsentEventSource::WantsToRun(contracts::LandingScreenEventTypes) {
    auto session = m_osprinServices->OsprinSessionManager();
    return !m_hasRunThisLaunch && session && session->ShouldRunStartupConsentCheck();
}

void ConsentEventSource::StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) {
    m_hasRunThisLaunch = true;
    CheckAsync(evt).Forget();
}

Task<> ConsentEventSource::CheckAsync(Ref<contracts::LandingScreenEvent> evt) {
    bool wasShown = false;
    try {
        wasShown = co_await m_osprinServices->RunConsentCheckAsync();
    } catch (const CancelledError&) {
        // A new login has ended the check, which is no error.
    } catch (...) { LogError("[ConsentEventSource] consent check failed: " + Describe(std::current_exception())); }
    if (evt) evt->Complete(wasShown);
}

static void InstallPlayerConsents(Container& c) {
    c.Single<PlayerConsents, contracts::IAgeRestrictions>();
    c.Single<ConsentEventSource>();
    landing::BindDirectRule<ConsentEventSource>(c, contracts::LandingScreenEventTypes::ConsentCheck);
}

INSTALLER("App", InstallPlayerConsents);

}  // namespace game::consent
