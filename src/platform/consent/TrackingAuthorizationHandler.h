// Decides when the operating system asks whether the game may track the player, and can explain the question first.
#pragma once
#include "engine/core/Container.h"
#include "shared/Forward.h"
#include "shared/contracts/ILandingScreen.h"
#include "shared/parameters/ParameterRecords.h"

namespace game::osprin {
class TrackingAuthorization;
}

namespace game::consent {

struct TrackingState {
    bool allowTracking = false;  // The player agreed in the game's own popup.
    int lastCheckedLevelNumber = -1;
    int requestedTimes = 0;

    void Describe(Fields& f);
};

class TrackingAuthorizationHandler : public Object, public IDisposable, public contracts::ILandingScreenEventSource {
public:
    using Placement = parameters::PermissionRequestPlacement;
    static constexpr const char* TRACKING_STATE = "TrackingState";

    void Init();
    void Dispose() override;  // Cancels a check that still waits.

    // Returns whether a popup or the system's prompt was shown. It asks at most once for each level.
    Task<bool> TrackingAuthorizationCheckAsync(Placement placement, CancelToken ct = {});

    bool WantsToRun(contracts::LandingScreenEventTypes) override { return true; }

    void StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) override;

    TrackingState LoadTrackingState() const;
    void SaveTrackingState(const TrackingState& state);
    void SendTrackingAnalytics(bool ingameResponse, bool nativeResponse);
    void ShowTrackingPermissionPopup(bool showCloseButton, Action<bool> responseAction);

private:
    bool IsRequestDue(Placement placement, const parameters::TrackingAuthorizationParameters& rules);
    Task<bool> AskPlayerAsync(bool showCloseButton);
    Task<> AskSystemAsync(CancelToken ct);
    Task<> OnLandingScreenEventAsync(Ref<contracts::LandingScreenEvent> evt);

    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
    Ref<osprin::TrackingAuthorization> m_trackingAuthorization;
    CancelSource m_cts;
};

}  // namespace game::consent
