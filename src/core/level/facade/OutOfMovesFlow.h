// OutOfMovesFlow: an attempt that begins to count costs a life. Without moves left, the player may get more of them for
// coins or for a video.
#pragma once
#include "engine/core/Container.h"
#include "shared/Forward.h"
#include "shared/contracts/ICoreManager.h"

namespace game::contracts {
class ICheckout;
class ILossAversionChecker;
class IOutOfMovesPopup;
class IWinStreakForCore;
}  // namespace game::contracts

namespace game::level {

class CoreManager;
class LevelLostFlow;

class OutOfMovesFlow : public Object, public contracts::IExtraMovesOffer {
public:
    void BeginAttempts();  // A level was loaded.
    void OnLevelStartMoveLimitReached();
    void RestoreLivesIfNeeded();

    void StartOutOfMovesFlow();
    bool ShouldShowLossAversion();
    int GetPlusMovesAmount();
    int GetPlusMovesAmount(int baseMoves) override;

    int ExtraMovesPurchasesThisAttempt() const { return m_extraMovesPurchasesThisAttempt; }

    int ExtraMovesAdShownCount() const { return m_extraMovesAdShownCount; }

    int CountOOMSeenThisAttempt() const { return m_countOOMSeenThisAttempt; }

    int CountPinchesThisAttempt() const { return m_countPinchesThisAttempt; }

private:
    void StartLossAversionFlow(bool showSafetyNetAd);
    void OfferExtraMoves(bool showSafetyNetAd);
    bool CanShowExtraMovesAd();
    bool CanAffordExtraMoves(int& price);
    void BuyExtraMoves(const Ref<contracts::IOutOfMovesPopup>& popup);
    void PurchaseExtraMoves();
    bool TryPurchaseExtraMoves();
    bool PurchaseOperationThrottleAllowed();
    void ApplyVideoAdMoves();

    Inject<CoreManager> m_core;
    Inject<LevelLostFlow> m_levelLost;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<inventory::InventoryBase> m_inventory;
    Inject<bases::LifeManagerBase> m_lifeManager;
    Inject<contracts::IPopupService> m_popups;
    Inject<contracts::ICheckout> m_checkout;
    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<contracts::IGameModeService> m_gameModeService;
    Inject<contracts::ILossAversionChecker> m_lossAversionChecker;
    Inject<contracts::IPlayerStatistics> m_playerStatistics;
    Inject<contracts::IRewardManager> m_rewardManager;
    Inject<contracts::IWinStreakForCore> m_winStreak;

    double m_lastExtraMovesPurchase = -1000;  // In real time.
    bool m_wasLifeConsumed = false;
    // Of this attempt.
    int m_extraMovesAdShownCount = 0, m_countOOMSeenThisAttempt = 0, m_extraMovesPurchasesThisAttempt = 0;
    int m_countPinchesThisAttempt = 0;
};

}  // namespace game::level
