// PlayerConsents mirrors the player's consent records from the SDK, and runs the dialogs that ask for them.
#pragma once
#include "engine/core/Container.h"
#include "platform/osprin/Consents.h"
#include "shared/Forward.h"
#include "shared/contracts/IAnalyticsSources.h"
#include "shared/contracts/ILandingScreen.h"

namespace game::crashes {
class CorvaneFirebaseServices;
}

namespace game::social {
class IFacebookClient;
}

namespace game::tcf {
class IConsent;
class ITcfLibrary;
}  // namespace game::tcf

namespace game::consent {

class PlayerConsents : public Object, public contracts::IAgeRestrictions {
public:
    using Consent = Ref<osprin::Consent>;
    using Answer = contracts::ConsentAnswer;
    using Placement = contracts::GdprConsentPlacement;

    void SetService(const Ref<osprin::Consents>& consents);  // Each new session brings its own.

    // Each record is null while it is unknown.
    Consent TosConsent, AgeCheckConsent, GdprConsent, FirebaseConsent;
    Ref<tcf::IConsent> TcfConsent;

    // --- The records. A failed request leaves them as they are, and its caller is still answered.
    void CheckUserConsents();  // Starts a refresh, unless one is running.
    void UpdateConsents(const osprin::Consents::List& consents);
    void UpdateConsentAnswer(const Consent& consent, Answer answer, Action<> onComplete);
    void SetPlayerAge(int age, Action<bool> onComplete);
    Task<Ref<osprin::ConsentsOperationResult>> HandleAgeAndTosCombinedAcceptance(Consent tosConsent, int age,
                                                                                 CancelToken ct = {});
    void InitialiseFirebase();

    bool IsGameExperienceLimitedByAge() override { return osprin::Consents::IsGameExperienceLimitedByAge({}); }

    // --- The erasure notice and the terms. Both return whether a dialog was shown.
    Task<bool> CheckConsentsAsync(bool isNewUser, CancelToken ct = {});
    Task<bool> TosDialogAsync(CancelToken ct = {});

    // --- Personalised advertising
    bool IsGdprConsentAnswerPending(Placement placement) const;
    Task<> GdprConsentFlowAsync(Placement placement, CancelToken ct = {});  // It ends at once if nothing is pending.
    Task<> ObtainTcfConsentAsync();
    bool ShouldShowTcfOptionsDialog() const;
    Task<> ShowTcfOptionsDialogAsync();

private:
    Task<bool> ErasureDialogAsync(CancelToken ct);
    Task<bool> AskForTermsAsync(Ref<osprin::TosDialog> dialog, CancelToken ct);
    Task<> WaitForTosConsent(CancelToken ct);
    Task<> AskForGdprConsentAsync(CancelToken ct);

    Inject<contracts::IOsprinServices> m_services;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<social::IFacebookClient> m_facebook;
    Inject<crashes::CorvaneFirebaseServices> m_firebase;
    Inject<tcf::ITcfLibrary> m_tcfLibrary;
    Ref<osprin::Consents> m_consents;
    bool m_isUpdatingConsent = false;
};

// Runs the consent check for a returning player, as the first step of the landing screen, once in each run.
class ConsentEventSource : public Object, public contracts::ILandingScreenEventSource {
public:
    bool WantsToRun(contracts::LandingScreenEventTypes type) override;
    void StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) override;

private:
    Task<> CheckAsync(Ref<contracts::LandingScreenEvent> evt);

    Inject<contracts::IOsprinServices> m_osprinServices;
    bool m_hasRunThisLaunch = false;
};

}  // namespace game::consent
