// LandingScreen: the hub of the home scene. It opens the resource bar, runs the sequence of landing-screen popups, and
// answers the back key. Everything reaches it through signals.
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "framework/signals/Disposables.h"
#include "shared/Forward.h"

namespace game::contracts {
class ILandingScreenIdleFlushHandler;
struct UIVisibilityEvent;
}  // namespace game::contracts

namespace game::landing {
class LandingScreenLifecycleHandler;
}

namespace game::server {
class ClientOperationManager;
}

namespace game::shell {

class PlayScreen;
class ScrollNavigationHandler;

class IBackKeyBlocker {  // A service bound as this keeps the back key from the home screen, for example in a tutorial.
public:
    virtual ~IBackKeyBlocker() = default;
    virtual bool BlocksBackKey() = 0;
};

class LandingScreen : public runtime::SceneBehaviour {
public:
    static constexpr const char* LandingScreenLoggingTag = "LandingScreen";

    struct LandingScreenVisibilityEvent {  // A popup that covers the whole screen sends this when it opens and closes.
        bool Visible = false, HideNavigationBar = false;
    };

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;
    void OnUpdate() override;

    void RunLandingScreenActionSequence();

private:
    void OpenBars();
    Task<> RunSequenceAsync(CancelToken ct);
    CancelToken SequenceToken();
    void CancelSequence();
    bool IsBackKeyBlocked();
    void OnServerResponse();
    void OnGameStartOfferTriggered();
    void OnReloggingIssued(bool relog);
    void OnLandingScreenVisibilityEvent(LandingScreenVisibilityEvent& e);
    void OnUIVisibilityEvent(contracts::UIVisibilityEvent& e);

    Ref<Camera> m_sceneCamera;
    Ref<Canvas> m_metaCanvas;
    Ref<PlayScreen> m_playScreen;
    Ref<Entity> m_interactionArea;
    Ref<ScrollNavigationHandler> m_navigationHandler;
    Ref<ui::FadeAnimator> m_navigationFadeAnimator;
    std::vector<std::string> m_readAhead;  // Large popups, which would hold up the frame that first opens them.

    Inject<Container> m_container;
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<server::ClientOperationManager> m_clientOperationManager;
    Inject<services::MetaLoadingTimeTracker> m_metaLoadingTimeTracker;
    Inject<contracts::ILandingScreenSequenceCoordinator> m_sequenceCoordinator;
    Inject<contracts::ILandingScreenIdleFlushHandler> m_idleFlushHandler;
    Inject<landing::LandingScreenLifecycleHandler> m_lifecycleHandler;

    bool m_canRunSequence = false;
    std::optional<CancelSource> m_sequenceCts;  // A level load or a new login ends it, and the next run makes another.
    Token m_reloginSubscription;
    signals::CompositeDisposable m_subscriptions;
};

}  // namespace game::shell
