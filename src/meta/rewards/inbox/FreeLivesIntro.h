// The first time that lives wait in the inbox, this introduction points at the button that collects them.
#pragma once
#include "framework/signals/Disposables.h"
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"

namespace game::contracts {
class ILandingScreenPopupCountSource;
class INimbraAlbumEventManager;
}  // namespace game::contracts

namespace game::rewards {

// Darkens the screen, and lifts the lives of the top bar above the darkening.
class FreeLivesLocationIntroPopup : public ui::Popup {
public:
    void Describe(Fields& f) override;

protected:
    void OnAppeared() override;
    void OnDisappearing() override;
    void OnDisabled() override;

private:
    void SetupHighlight();
    void AddTapCatcher();
    void OnButtonTapped();
    void RestoreButton();

    Ref<Image> m_overlay;
    Ref<Entity> m_finger, m_tutorialTipBubble;
    Vec2 m_tutorialTipBubbleOffset;

    Ref<Entity> m_highlightedHud, m_originalParent, m_tapCatcher;
    std::vector<Ref<Button>> m_coveredButtons;
    std::size_t m_originalSiblingIndex = 0;
};

class FreeLivesLocationIntroStep : public Object {
public:
    static constexpr const char* SeenKey = "NimbraAlbum.FreeLivesLocationIntroShown";

    bool IsSeen();
    bool HasPendingWork();
    void MarkSeen();
    Task<> RunAsync(CancelToken ct);

private:
    bool IsAlbumStartPopupDue();

    Inject<contracts::INimbraAlbumDataProvider> m_albumDataProvider{Optional};
    Inject<contracts::INimbraAlbumEventManager> m_albumEventManager{Optional};
    Inject<contracts::IInboxManager> m_inboxManager;
    Inject<contracts::ITeamManager> m_teamManager;
    Inject<contracts::IUserPrefs> m_userPrefs;
};

// Tries the introduction at the start, after each change of the inbox, and after each change of the page.
class FreeLivesIntroFlowListener : public Object, public IInitialize, public IDisposable {
public:
    void Initialize() override;
    void Dispose() override;

private:
    void OnScreenChanged(int /*screenIndex*/) { OnRetrigger(); }

    void OnRetrigger();
    Task<> TryRunAsync(CancelToken ct);
    bool IsScreenFree();

    Inject<contracts::IInboxManager> m_inboxManager;
    Inject<contracts::ICoreManager> m_coreManager;
    Inject<contracts::ILandingScreenPopupCountSource> m_popupCountSource;
    Inject<contracts::ILandingScreenSequenceCoordinator> m_sequenceCoordinator;
    Inject<FreeLivesLocationIntroStep> m_step;
    signals::CompositeDisposable m_subscriptions;
    CancelSource m_cts;
    bool m_isRunning = false;
};

}  // namespace game::rewards
