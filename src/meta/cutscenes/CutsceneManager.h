// CutsceneManager plays cutscenes: scenes of their own, which signals open and close, and popups from content bundles.
#pragma once
#include "framework/runtime/Initializable.h"
#include "shared/Forward.h"
#include "shared/contracts/signals/MetaSignals.h"

namespace game::cutscenes {

class CutsceneManager : public Object, public runtime::IInitializableWithInit {
public:
    ENUM_MEMBER(CutsceneState, Loading, Open, Closing, Closed)

    void Init() override;

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override {}

    void Reset() override;

    // The callback tells whether the player skipped it. It also runs when the cutscene cannot be shown.
    void ShowCutscenePopup(const std::string& assetBundleName, Action<bool> onClose);

    static Task<> CoverScreen(CancelToken ct = {});  // Ends when the transition hides the scene.

private:
    void OpenCutscene(contracts::OpenCutsceneEvent& e) { OpenAsync(e, m_untilReset.Token()).Forget(); }

    void CloseCutscene(contracts::CloseCutsceneEvent& e) { CloseAsync(e, m_untilReset.Token()).Forget(); }

    Task<> OpenAsync(contracts::OpenCutsceneEvent e, CancelToken ct);
    Task<> CloseAsync(contracts::CloseCutsceneEvent e, CancelToken ct);
    void SendAnalytics(const contracts::CloseCutsceneEvent& e);
    void Finish();
    Ref<ui::Popup> ShowFromBundle(const std::string& name);

    bool m_isInit = false;
    CutsceneState m_state = CutsceneState::Closed;
    contracts::OpenCutsceneEvent m_openCutsceneEvent;
    CancelSource m_untilReset;
    Inject<bundles::AssetBundleManager> m_assetBundleManager;
    Inject<contracts::IAssetBundleLocalRepository> m_localRepository;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::IPopupService> m_popupService;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
};

}  // namespace game::cutscenes
