#include "meta/cutscenes/CutsceneManager.h"

#include "engine/scene/Scene.h"
#include "framework/runtime/StartUp.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/journey/JourneyPopups.h"
#include "shared/bundles/AssetBundleManager.h"
#include "shared/bundles/ContentBundle.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/IAssetBundleLocalRepository.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/signals/TutorialSignals.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/popups/CloudTransitionPopup.h"

namespace game::cutscenes {

using namespace contracts;
using ui::PopupHost;

void CutsceneManager::Init() {
    if (std::exchange(m_isInit, true)) return;
    m_state = CutsceneState::Closed;
    Signals::Connect<OpenCutsceneEvent>(this, &CutsceneManager::OpenCutscene);
    Signals::Connect<CloseCutsceneEvent>(this, &CutsceneManager::CloseCutscene);
}

void CutsceneManager::Reset() {
    m_isInit = false;
    std::exchange(m_untilReset, CancelSource()).Cancel();
    Signals::Disconnect<OpenCutsceneEvent>(this, &CutsceneManager::OpenCutscene);
    Signals::Disconnect<CloseCutsceneEvent>(this, &CutsceneManager::CloseCutscene);
}

// --- Cutscenes that are scenes

Task<> CutsceneManager::OpenAsync(OpenCutsceneEvent e, CancelToken ct) {
    if (m_state != CutsceneState::Closed) co_return;
    m_state = CutsceneState::Loading;
    m_openCutsceneEvent = e;
    auto loaded = Scenes::Load(e.SceneName)->Done();
    co_await Settled(loaded);
    if (ct.IsCancelled()) co_return;
    if (loaded.Status() == TaskStatus::Succeeded)
        m_state = CutsceneState::Open;
    else
        Finish();  // The engine has logged the reason. Nothing would ever close this cutscene.
}

Task<> CutsceneManager::CloseAsync(CloseCutsceneEvent e, CancelToken ct) {
    if (m_state != CutsceneState::Open) co_return;
    m_state = CutsceneState::Closing;
    co_await CoverScreen(ct);
    SendAnalytics(e);
    Finish();
}

// A transition that is still moving out, as after a very early skip, cannot be turned round.
Task<> CutsceneManager::CoverScreen(CancelToken ct) {
    using ui::CloudTransitionPopup;
    for (auto covered = New<bool>(false); !*covered;) {
        auto clouds = PopupHost::GetOpenedPopup<CloudTransitionPopup>(/*showIfNotOpen=*/true);
        co_await WaitUntil([clouds] { return !clouds || !(clouds->AreCloudsMoving() || clouds->IsDissappearing()); },
                           ct);
        if (!clouds) continue;
        clouds->Open([covered] { *covered = true; });
        co_await WaitUntil([clouds, covered] { return !clouds || *covered; }, ct);
    }
}

void CutsceneManager::Finish() {
    m_state = CutsceneState::Closed;
    if (auto onClose = std::exchange(m_openCutsceneEvent, {}).OnClose) onClose();
}

void CutsceneManager::SendAnalytics(const CloseCutsceneEvent& e) {
    Signals::Send(TutorialStepEvent{"MetaFeature", "IntroCutscene", 0});
    if (m_openCutsceneEvent.AnalyticsEventName.empty()) return;
    m_analyticsManager->SendAnalyticsEvent(m_openCutsceneEvent.AnalyticsEventName,
                                           {{"action", e.Skipped ? "skipped" : "viewed"},
                                            {"view_type", m_openCutsceneEvent.ActivatedByPlayer ? "menu" : "startup"},
                                            {"play_time", std::to_string(static_cast<int>(Time::SinceSceneLoad()))}});
}

// --- Cutscenes that are popups

Ref<ui::Popup> CutsceneManager::ShowFromBundle(const std::string& name) {
    auto loaded = m_assetBundleManager->LoadAssetBundle(name);
    auto bundle = loaded ? loaded->AssetBundle() : nullptr;
    if (!bundle) {
        LogError("Bundle " + name + " is not available.");
        return nullptr;
    }
    auto templates = bundle->LoadAllAssets<Entity>();
    auto original =
        std::ranges::find_if(templates, [](auto& object) { return bool(object->template Find<ui::Popup>()); });
    if (original == templates.end()) {
        LogError("No popup found in asset bundle " + name + ".");
        return nullptr;
    }
    auto popup = m_popupService->ShowFromBundle<ui::Popup>(*original);
    if (popup) return popup;
    LogError("CutsceneManager: Failed to show cutscene popup from bundle " + name + ".");
    m_localRepository->UnloadAssetBundle(name, /*forceUnload=*/true);
    return nullptr;
}

void CutsceneManager::ShowCutscenePopup(const std::string& assetBundleName, Action<bool> onClose) {
    auto popup = ShowFromBundle(assetBundleName);
    if (!popup) {
        if (onClose) onClose(/*skipped=*/false);
        return;
    }
    auto timed = popup.As<journey::TimedCutscenePopup>();
    if (timed && m_gameParameters->Data()->tapToContinue) PopupHost::CreateTapToContinue(popup->Owner());
    popup->OnCloseActions().push_back([this, timed, assetBundleName, onClose] {
        bool skipped = timed && timed->UserSkipped;
        m_localRepository->UnloadAssetBundle(assetBundleName, /*forceUnload=*/true);
        if (onClose) onClose(skipped);
    });
}

static void InstallCutscenes(Container& c) { c.Single<CutsceneManager>(); }

INSTALLER("App", InstallCutscenes);
START_UP(17, CutsceneManager);

}  // namespace game::cutscenes
