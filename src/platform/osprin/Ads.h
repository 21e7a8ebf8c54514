// Ads fills named placements with adverts. In this stand-in each is a test advert, with a cap on its frequency.
#pragma once
#include "engine/core/Enum.h"
#include "engine/core/Math.h"
#include "platform/osprin/OsprinSDK.h"

namespace game::osprin {

struct AdDismissalResult {
    bool Completed = false, ForceCloseClicked = false, ForceCloseShown = false;
    int64_t AdDuration = 0, ForceCloseDelay = 0, BackgroundDuration = 0;

    static AdDismissalResult FromDictionary(const Json& dictionary);
};

class Ads : public OsprinService {
public:
    ENUM_MEMBER(State, Hidden, Shown, Expanded, Ready, Failed)
    ENUM_MEMBER(EventType, Impression, Click, Available, Unavailable)
    ENUM_MEMBER(RewardResult, RewardCanceled, RewardCompleted, RewardConfirmed, RewardFailed)

    struct Revenue {
        std::string AdType, NetworkName, EcpmSource;
        double Ecpm = 0;
    };

    // The first argument of each handler is the placement.
    using RendererHandler = Func<bool, const std::string&, const std::string&, const std::string&>;  // Type and bytes.
    using StateChangedHandler = Action<const std::string&, State>;
    using RewardResultHandler = Action<const std::string&, RewardResult, const std::string&>;
    using NewContentHandler = Action<const std::string&, int>;
    using RevenueHandler = Action<const std::string&, const Revenue&>;

    // A presenter draws the advert of a placement. It calls back once, with whether the advert ran to its end.
    using Presenter = Action<const std::string&, Action<bool>>;

    using OsprinService::OsprinService;
    void Dispose() override;

    // Without a presenter, an advert is a pause of two seconds.
    void SetPresenter(Presenter presenter) { m_presenter = std::move(presenter); }

    void AddPlacement(const std::string& placement, RendererHandler handler = {});
    void AddPlacementNormalized(const std::string& placement, float x, float y, float width, float height);

    // The handlers then hear Shown, the reward's result and Hidden. Ready follows, after Failed while a cap holds.
    bool Show(const std::string& placement);
    void Hide(const std::string& placement);
    void HandleClick(const std::string& placement);
    void RefreshNativePlacement(const std::string& placement);
    void TrackEvent(const std::string& placement, EventType type, const std::string& id = "");

    void SetStateChangedHandler(StateChangedHandler handler) { m_onStateChanged = std::move(handler); }

    void SetRewardResultHandler(RewardResultHandler handler) { m_onRewardResult = std::move(handler); }

    void SetNewContentHandler(NewContentHandler handler) { m_onNewContent = std::move(handler); }

    void SetRevenueHandler(RevenueHandler handler) { m_onRevenue = std::move(handler); }

    static void SetAudioMuted(bool muted);
    static bool IsAudioMuted();

private:
    struct Placement {
        RendererHandler renderer{};
        Area area{};  // In fractions of the screen.
        bool isLoading = false, hasAd = false;
        std::optional<CompletionSource<bool>> showing{};
    };

    Placement& Registered(const std::string& placement);
    Task<> Load(std::string placement);
    Task<> Play(std::string placement, CompletionSource<bool> ended);
    void Announce(const std::string& placement, State state);

    std::map<std::string, Placement> m_placements;
    Presenter m_presenter;
    StateChangedHandler m_onStateChanged;
    RewardResultHandler m_onRewardResult;
    NewContentHandler m_onNewContent;
    RevenueHandler m_onRevenue;
    CancelSource m_lifetime;
};

}  // namespace game::osprin
