// OutOfMovesPopup: extra moves for watching a video.
#include "audio/radio/RadioChannel.h"
#include "core/hud/popups/OutOfMovesPopup.h"
#include "core/level/facade/CoreManager.h"
#include "engine/core/Game.h"
#include "engine/net/Network.h"
#include "engine/ui/Button.h"
#include "shared/bases/AttemptsHistory.h"
#include "shared/bases/ErrorHandlerBase.h"
#include "shared/contracts/IAdsCrashProtection.h"
#include "shared/contracts/IEventServices.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/IOsprinAds.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/IShop.h"
#include "shared/contracts/signals/PlatformSignals.h"
#include "shared/sound/sessions/VideoAdRadioSession.h"

namespace game::hud {

using contracts::AdFinishedEvent;
using VideoAdEnded = audio::RadioChannel<sound::VideoAdRadioSession::OnVideoAdEnded>;

static const std::string EXTRA_TURNS = "RewardVideo.ExtraTurns", SAFETY_NET = "RewardVideo.SafetyNet";

void OutOfMovesPopup::SelectAdPlacement(bool canShowExtraMovesAd, bool showSafetyNetAd) {
    m_showSafetyNetAd = showSafetyNetAd;
    m_adPlacement = canShowExtraMovesAd ? FindReadyPlacement() : "";
    auto& protection = m_adsCrashProtectionAvailabilityHandler;
    m_isAdsButtonAvailable = !m_adPlacement.empty() && (!protection->IsProtectionEnabled() ||
                                                        protection->IsProtectionAvailable(
                                                            m_trustedTimeProvider->GetTimeMs(),
                                                            m_levelCompletionStatistics->AttemptsHistory()->Last()));
    m_videoButton->Owner()->SetActive(m_isAdsButtonAvailable);
    if (m_isAdsButtonAvailable) m_osprinServices->OsprinAds()->AdsPlacementShown(m_adPlacement);
}

std::string OutOfMovesPopup::FindReadyPlacement() const {
    if (!m_osprinServices->IsLoggedIn() || m_osprinServices->InternetReachability() == Reachability::None) return "";
    auto ads = m_osprinServices->OsprinAds();
    if (ads->IsAdsReady(EXTRA_TURNS)) return EXTRA_TURNS;
    return m_showSafetyNetAd && ads->IsAdsReady(SAFETY_NET) ? SAFETY_NET : "";
}

void OutOfMovesPopup::ExtraMovesButtonClicked() {
    if (m_adPlacement.empty()) return LogError("No ad placement set for extra moves button.");
    if (!m_buttonsInteractable) return;
    SetButtonsInteractable(false);
    ExtraMovesButtonClickedAsync().Forget();
}

Task<> OutOfMovesPopup::ExtraMovesButtonClickedAsync() {
    try {
        Signals::Send(contracts::BeforeAdCoreEvent(m_coreProgress->CurrentLevelNumber(), m_coreManager->IsRewardLevel(),
                                                   m_gameModeService->ActiveMode() == records::LevelType::NimbraPeak));
        co_await m_osprinServices->GdprConsentFlowAsync(contracts::GdprConsentPlacement::BeforeRewardVideoAd,
                                                        DestroyToken());
        audio::RadioChannel<sound::VideoAdRadioSession::OnVideoAdStarted>::Send();
        m_osprinServices->OsprinAds()->ShowVideoForReward(
            m_adPlacement, [callbacks = m_callbackExtraMoves] { OnVideoRewardComplete(callbacks); },
            [self = Ref(this), callbacks = m_callbackExtraMoves] { OnVideoRewardFailed(self, callbacks); });
        co_return;
    } catch (const CancelledError&) {
        // The consent flow was given up, which is no error.
    } catch (...) {
        LogError("[OutOfMovesPopup] Exception in ExtraMovesButtonClickedAsync: " +
                 game::Describe(std::current_exception()));
    }
    if (Ref(this)) RestoreButtons();
}

void OutOfMovesPopup::OnVideoRewardComplete(const Ref<VideoCallbacks>& callbacks) {
    VideoAdEnded::Send();
    Guarded("The reward of a video", [&] { std::exchange(*callbacks, {})(/*watched=*/true); });
    Signals::Send(AdFinishedEvent{AdFinishedEvent::AdTypes::ExtraMoves, /*completed=*/true});
}

void OutOfMovesPopup::OnVideoRewardFailed(const Ref<OutOfMovesPopup>& popup, const Ref<VideoCallbacks>& callbacks) {
    VideoAdEnded::Send();
    (*callbacks)(/*watched=*/false);
    Signals::Send(bases::ErrorHandlerBase::NetworkError(Action<>([popup] {
        if (popup) popup->SelectAdPlacement(/*canShowExtraMovesAd=*/true, popup->m_showSafetyNetAd);
    })));
    if (popup) popup->RestoreButtons();
    Signals::Send(AdFinishedEvent{AdFinishedEvent::AdTypes::ExtraMoves, /*completed=*/false});
}

}  // namespace game::hud
