/*
 * Asks for permission to track the player as a step of the landing screen. The event handler
 * checks eligibility and runs the check, which tests the rules, shows the game's own popup unless
 * the parameters skip it, then brings up the system's prompt and reports both answers. Progress is
 * kept as JSON in the user preferences under one key, and each step that changes it loads a copy
 * and saves it back. Init must run before a check, because it creates the object that asks the
 * system, and Dispose cancels the wait for that prompt.
 */
#include "platform/consent/TrackingAuthorizationHandler.h"

#include "engine/core/Game.h"
#include "framework/data/JsonHelper.h"
#include "framework/runtime/AsyncTaskExtensions.h"
#include "framework/ui/popups/PopupHost.h"
#include "platform/osprin/Consents.h"
#include "platform/sdk/FeatureEligibilityHelper.h"
#include "shared/analytics/AnalyticsText.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/TutorialSignals.h"
#include "shared/landing/LandingScreenRules.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/popups/NoticePopups.h"

namespace game::consent {

using osprin::TrackingAuthorization;
using Status = TrackingAuthorization::Status;

// These names are the keys of the saved JSON, so renaming one loses what players have already
// stored under the old name.
void TrackingState::Describe(Fields& f) {
    f("allowTracking", allowTracking)("lastCheckedLevelNumber", lastCheckedLevelNumber)("requestedTimes",
                                                                                        requestedTimes);
}

void TrackingAuthorizationHandler::Init() {
    m_trackingAuthorization = New<TrackingAuthorization>();
    // Dispose leaves the old source cancelled, so a later check needs a fresh one.
    m_cts = {};
}

void TrackingAuthorizationHandler::Dispose() {
    // Cancelling comes first, so a waiting check is told to stop before the object it asked
    // through is disposed of.
    m_cts.Cancel();
    if (auto authorization = std::exchange(m_trackingAuthorization, nullptr)) authorization->Dispose();
}

Task<bool> TrackingAuthorizationHandler::TrackingAuthorizationCheckAsync(Placement placement, CancelToken ct) {
    auto rules = m_gameParameters->Data()->trackingAuthorizationParameters;
    // The order matters: IsRequestDue reads the rules and saves the level, so it runs only when
    // the feature is available and the rules exist.
    if (!TrackingAuthorization::IsAvailable() || !rules || !IsRequestDue(placement, *rules)) co_return false;
    // Loaded only now, because IsRequestDue has just saved the level and an older copy would
    // overwrite it. The count is saved before anything is shown, so a request that is interrupted
    // still counts.
    auto state = LoadTrackingState();
    ++state.requestedTimes;
    SaveTrackingState(state);

    bool agrees = false;
    if (!rules->skipCustomPopup) {
        state.allowTracking = agrees = co_await AskPlayerAsync(rules->showCloseButton);
        SaveTrackingState(state);
    }
    // A refusal in the game's popup leaves the system's prompt unused, so a later level can ask
    // again until maximumRequestTimes is reached. With skipCustomPopup, agrees stays false and the
    // system is asked directly.
    if (agrees || rules->skipCustomPopup) co_await AskSystemAsync(ct);
    SendTrackingAnalytics(agrees, TrackingAuthorization::GetStatus() == Status::Authorized);
    co_return true;
}

// Tests the saved state first and the system's status last. With maximumRequestTimes 2, saved
// counts of 0 and 1 pass and 2 stops.
bool TrackingAuthorizationHandler::IsRequestDue(Placement placement,
                                                const parameters::TrackingAuthorizationParameters& rules) {
    auto state = LoadTrackingState();
    if (state.allowTracking || state.requestedTimes >= rules.maximumRequestTimes) return false;
    // A check from another placement returns before the level is saved, so it does not use up this
    // level's chance.
    if (placement != rules.requestPlacement) return false;
    int level = m_coreProgress->CurrentLevelNumber();
    // The exchange stores the current level and compares the previous one with it. With 10 saved,
    // a check at level 10 is a repeat, while one at level 11 passes and saves 11. If afterLevel is
    // 10, level 11 is also the first that is late enough.
    bool wasLevelChecked = std::exchange(state.lastCheckedLevelNumber, level) == level;
    SaveTrackingState(state);
    if (wasLevelChecked || (placement == Placement::AfterLevelComplete && level <= rules.afterLevel)) return false;
    return TrackingAuthorization::GetStatus() == Status::NotDetermined;
}

// Turns the popup's callback into a task. The lambda's copy of the source completes the same task,
// and TrySetResult ignores a second answer.
Task<bool> TrackingAuthorizationHandler::AskPlayerAsync(bool showCloseButton) {
    CompletionSource<bool> answer;
    ShowTrackingPermissionPopup(showCloseButton, [answer](bool agrees) { answer.TrySetResult(agrees); });
    return answer.Task();
}

// The system may call back before its prompt has been answered.
Task<> TrackingAuthorizationHandler::AskSystemAsync(CancelToken ct) {
    CompletionSource<> asked;
    m_trackingAuthorization->RequestAuthorization([asked](Status) { asked.TrySetResult(); });
    // Either the caller's token or Dispose ends both waits below.
    auto linked = CancelSource::Linked({ct, m_cts.Token()});
    co_await runtime::AttachExternalCancellation(asked.Task(), linked.Token());
    // Waiting for the status itself means the caller reads a final answer when it reports to
    // analytics.
    co_await WaitUntil([] { return TrackingAuthorization::GetStatus() != Status::NotDetermined; }, linked.Token());
}

void TrackingAuthorizationHandler::ShowTrackingPermissionPopup(bool showCloseButton, Action<bool> responseAction) {
    auto analytics = analytics::AnalyticsUtils::GeneratePopupAnalytics(
        "main_screen", "Meta", "", /*autoTriggered=*/true, "ask_tracking_permission");
    auto popup = ui::PopupHost::GetOpenedPopup<ui::TrackingPermissionPopup>(/*showIfNotOpen=*/true, analytics);
    // A popup that cannot open counts as a refusal. Without this answer, AskPlayerAsync would wait
    // forever.
    if (!popup) return responseAction(false);
    popup->SetupLayout(showCloseButton);
    popup->Callback1().Add([popup, responseAction] {
        // The popup is closed before the answer goes out, because a yes leads on to the system's
        // prompt.
        popup->CloseImmediate();
        responseAction(true);
    });
    popup->Callback2().Add([popup, responseAction] {
        responseAction(false);
        // The answer has already run other code, which may have destroyed the popup, so it is
        // tested again.
        if (popup) popup->Close();
    });
}

void TrackingAuthorizationHandler::SendTrackingAnalytics(bool ingameResponse, bool nativeResponse) {
    m_analyticsManager->SendAnalyticsEvent(
        "idfa_permission_request",
        {{"idfa_response", analytics::Text(ingameResponse)}, {"idfa_permission", analytics::Text(nativeResponse)}});
    Signals::Send(contracts::TutorialStepEvent{"Other", "ATT"});
}

TrackingState TrackingAuthorizationHandler::LoadTrackingState() const {
    // A missing entry reads as an empty object and gives the defaults, where level -1 cannot match
    // a real level.
    return data::JsonHelper::DeserializeNoThrow<TrackingState>(m_userPrefs->GetString(TRACKING_STATE, "{}"));
}

void TrackingAuthorizationHandler::SaveTrackingState(const TrackingState& state) {
    m_userPrefs->SetString(TRACKING_STATE, ToJson(state));
}

void TrackingAuthorizationHandler::StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) {
    OnLandingScreenEventAsync(evt).Forget();
}

Task<> TrackingAuthorizationHandler::OnLandingScreenEventAsync(Ref<contracts::LandingScreenEvent> evt) {
    bool wasShown = false;
    try {
        if (sdk::FeatureEligibilityHelper::IsEligible(sdk::FeatureEligibilityValue::ATT))
            wasShown = co_await TrackingAuthorizationCheckAsync(Placement::AfterLevelComplete, m_cts.Token());
    } catch (const CancelledError&) {
        // A new login has ended the check, which is no error.
    } catch (...) {
        LogError("[TrackingAuthorizationHandler] Exception in OnLandingScreenEventAsync: " +
                 Describe(std::current_exception()));
    }
    // This stands after the handlers, so the landing screen is also released after a cancellation
    // or an error.
    if (evt) evt->Complete(wasShown);
}

static void InstallTrackingAuthorization(Container& c) {
    c.Single<TrackingAuthorizationHandler>();
    // WantsToRun accepts every event, so this binding picks the step and the check itself decides
    // whether to ask.
    landing::BindDirectRule<TrackingAuthorizationHandler>(c,
                                                          contracts::LandingScreenEventTypes::TrackingPermissionCheck);
}

INSTALLER("App", InstallTrackingAuthorization);

}  // namespace game::consent
