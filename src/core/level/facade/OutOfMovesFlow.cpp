#include "core/level/facade/OutOfMovesFlow.h"

#include "core/boosters/prelevel/PreLevelBoosters.h"
#include "core/hud/popups/OutOfMovesExtraMovesHelper.h"
#include "core/level/facade/CoreManager.h"
#include "core/level/facade/LevelLostFlow.h"
#include "core/level/format/LevelGoalsDataRuntime.h"
#include "engine/core/Game.h"
#include "foundation/records/GameModes.h"
#include "shared/bases/AttemptsHistory.h"
#include "shared/bases/LifeManagerBase.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/ICheckout.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/ILossAversion.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IWinStreak.h"
#include "shared/contracts/LoadedLevelInfo.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/parameters/BuildConfig.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/services/PrePurchaseCoreModel.h"

namespace game::level {

using namespace contracts;
using records::InventoryStrings;
using records::ItemType;

constexpr double PURCHASE_PAUSE = 2;  // The real seconds between two purchases, so that a doubled tap buys once.

// --- an attempt counts, and costs a life

void OutOfMovesFlow::BeginAttempts() { m_extraMovesAdShownCount = 0; }

void OutOfMovesFlow::OnLevelStartMoveLimitReached() {
    bool consume = m_gameModeService->Rules().ConsumesLife && !m_lifeManager->IsUnlimitedLivesEnabled() &&
                   !m_core->IsRewardLevel();
    m_countOOMSeenThisAttempt = m_extraMovesPurchasesThisAttempt = m_countPinchesThisAttempt = 0;
    m_wasLifeConsumed = consume;
    Signals::Send<LevelAttemptCounted>();
    if (!consume) return;
    m_lifeManager->ConsumeLife();
    m_core->SendItemUseAnalytics(ItemType::Progress, InventoryStrings::LifeReward);
}

void OutOfMovesFlow::RestoreLivesIfNeeded() {
    if (std::exchange(m_wasLifeConsumed, false))
        m_lifeManager->AddLives(1, /*callLivesChangedEvent=*/true, /*ignoreMaxLives=*/true,
                                /*callLivesChangedOnFloatingEvent=*/false);
}

// --- no moves left

void OutOfMovesFlow::StartOutOfMovesFlow() {
    Signals::Send<LevelOutOfMovesEvent>();
    m_playerStatistics->ExtraMovesScreenStats()->OnExtraMovesShown(m_core->TevikLevelInstance()->CurrentScreenIndex());
    bool showSafetyNetAd = false;
    if (auto& chances = m_gameParameters->Data()->safetyNetAdChances; !chances.empty()) {
        int attempts =
            m_playerStatistics->GetAttemptsHistory()->GetAttemptsAmount(m_coreProgress->CurrentLevelNumber());
        int index = Clamp(attempts - 1, 0, static_cast<int>(chances.size()) - 1);
        float percent = Clamp(chances[static_cast<std::size_t>(index)], 0.0f, 100.0f);
        showSafetyNetAd = Random::Shared().Chance(percent / 100);
    }
    StartLossAversionFlow(showSafetyNetAd);
}

void OutOfMovesFlow::StartLossAversionFlow(bool showSafetyNetAd) {
    ++m_countOOMSeenThisAttempt;
    int price;
    if (!CanAffordExtraMoves(price)) ++m_countPinchesThisAttempt;
    if (m_countOOMSeenThisAttempt == 1)
        m_playerStatistics->ProcessOutOfMovesStats(m_core->CurrentLevelNumber(), m_core->CurrentLevelType(),
                                                   m_core->IsRewardLevel());
    OfferExtraMoves(showSafetyNetAd);
}

void OutOfMovesFlow::OfferExtraMoves(bool showSafetyNetAd) {
    auto endLevel = [this] {
        if (auto& level = m_core->TevikLevelInstance()) level->LevelFailed();
    };
    auto popup = m_popups->Show<IOutOfMovesPopup>();
    if (!popup) return endLevel();
    popup->SelectAdPlacement(CanShowExtraMovesAd(), showSafetyNetAd);
    int failedAttempts = m_playerStatistics->GetAttemptsHistory()->GetOutOfMovesSeen(m_core->CurrentLevelNumber());
    popup->SetupExtraMovesAsync(failedAttempts, m_extraMovesPurchasesThisAttempt, m_playerStatistics).Forget();
    popup->SetDifficultySkin(m_core->CurrentDifficultyLabel());
    if (popup->IsAdsButtonAvailable())
        m_playerStatistics->ExtraMovesScreenStats()->OnExtraMovesAdsShown(
            m_core->TevikLevelInstance()->CurrentScreenIndex());
    Signals::Send(OfferBannerEvent{.ParentPopup = popup,
                                   .ScreenName = parameters::ProjectConstants::LevelFailOfferScreenName,
                                   .OfferGroup = "LevelFail"});

    auto flow = popup->LossAversionFlowHandler();
    flow->InitLossAversionFlow(m_playerStatistics, endLevel, m_core->CurrentDifficultyLabel(),
                               records::LossAversionState::OutOfMoves);
    popup->Callback1().Add([this, popup] { BuyExtraMoves(popup); });
    popup->Callback2().Add([this, popup, flow, showSafetyNetAd] {
        flow->SendAnalytics(records::LossAversionPlayerAction::Close);
        flow->AdvanceState();
        popup->SelectAdPlacement(CanShowExtraMovesAd(), showSafetyNetAd);
    });
    popup->CallbackExtraMoves().Add([this, popup, flow](bool watched) {
        if (!watched) return;
        flow->SendAnalytics(records::LossAversionPlayerAction::ExtraMovesVideo);
        ApplyVideoAdMoves();
        popup->Close();
    });
}

bool OutOfMovesFlow::ShouldShowLossAversion() {
    auto& rules = m_gameModeService->Rules();
    return !rules.ConsumesLife || !m_lifeManager->IsUnlimitedLivesEnabled() ||
           m_lossAversionChecker->CheckForWagerLossAversion(m_playerStatistics) ||
           m_lossAversionChecker->CheckForLossAversion(m_playerStatistics, {}) ||
           (rules.WinStreakLostOnFail && m_winStreak->HasWinStreak());
}

// --- more moves, for coins or for a video

bool OutOfMovesFlow::CanAffordExtraMoves(int& price) {
    price = m_gameParameters->ExtraMovesPurchasePrice(m_extraMovesPurchasesThisAttempt);
    return m_inventory->GetCoins() >= price;
}

bool OutOfMovesFlow::CanShowExtraMovesAd() {
    int most = m_gameParameters->Data()->extraMovesAdMaxCount;
    return m_gameModeService->Rules().AdMovesAllowed && (most < 0 || m_extraMovesAdShownCount < most);
}

int OutOfMovesFlow::GetPlusMovesAmount() { return GetPlusMovesAmount(m_gameParameters->ExtraMovesPurchaseAmount()); }

int OutOfMovesFlow::GetPlusMovesAmount(int baseMoves) {
    return hud::OutOfMovesExtraMovesHelper::TotalPlusMovesToGive(
        m_playerStatistics->GetAttemptsHistory()->GetOutOfMovesSeen(m_core->CurrentLevelNumber()),
        m_gameParameters->GetOutofMovesProgressionParameters(), *m_coreProgress, baseMoves,
        m_gameModeService->Rules().DynamicDifficultyModifiersAllowed);
}

bool OutOfMovesFlow::PurchaseOperationThrottleAllowed() {
    if (Time::Real() - m_lastExtraMovesPurchase < PURCHASE_PAUSE) return false;
    m_lastExtraMovesPurchase = Time::Real();
    return true;
}

void OutOfMovesFlow::BuyExtraMoves(const Ref<IOutOfMovesPopup>& popup) {
    int price;
    if (!CanAffordExtraMoves(price)) return m_levelLost->OutOfCoins("level_movesplus5", {});
    auto onAnswer = [this, popup](bool isConfirmed) {
        if (!isConfirmed) return;
        popup->LossAversionFlowHandler()->SendAnalytics(records::LossAversionPlayerAction::ExtraMovesPurchase);
        popup->CloseWithCelebration(Action<>(this, &OutOfMovesFlow::PurchaseExtraMoves), /*showFlyingMoves=*/true);
    };
    m_checkout->Confirm(
        New<services::PrePurchaseCoreModel>(onAnswer, std::to_string(price), GetPlusMovesAmount(), "out_of_moves"));
}

void OutOfMovesFlow::PurchaseExtraMoves() {
    if (auto& level = m_core->TevikLevelInstance(); level && level->IsWon()) return;  // The last piece came home.
    // Its popup has closed, and without moves nothing else happens.
    if (!TryPurchaseExtraMoves()) OfferExtraMoves(false);
}

bool OutOfMovesFlow::TryPurchaseExtraMoves() {
    if (!PurchaseOperationThrottleAllowed()) {
        LogError("Was trying to purchase extra moves too frequently. Throttling the operation.");
        return false;
    }
    int price, moves = GetPlusMovesAmount();
    if (!CanAffordExtraMoves(price)) return false;
    if (m_inventory->ApplyInventoryOperation(ItemType::Currency, -price, InventoryStrings::CurrencyHardCoin, {}) !=
        records::ClientOperationResult::Succeed)
        return false;
    m_inventory->SendCurrencyUseAnalytics(price, 1, InventoryStrings::CurrencyHardCoin, "extra_moves",
                                          "level_movesplus" + std::to_string(moves), std::to_string(moves), "");
    Signals::Send(MoveCountEvent{
        .Moves = moves, .Type = records::MoveEventType::Add, .Source = records::MoveEventSource::Purchase});
    auto extraBoosters = m_gameParameters->GetOutofMovesProgressionParameters()
                             .GetOomOfferModifier(m_extraMovesPurchasesThisAttempt)
                             .extraBoosters;
    if (!extraBoosters.empty()) Signals::Send(boosters::PreLevelBoosters::ExtraBoostersEvent{extraBoosters});
    ++m_extraMovesPurchasesThisAttempt;  // The next one has another price.
    return true;
}

void OutOfMovesFlow::ApplyVideoAdMoves() {
    m_rewardManager->ApplyCustomReward(nullptr, "ExtraMovesFromVideoAd", 0, /*autoClaimReward=*/true);
    ++m_extraMovesAdShownCount;
    Signals::Send(MoveCountEvent{.Moves = m_gameParameters->ExtraMovesAmount(),
                                 .Type = records::MoveEventType::Add,
                                 .Source = records::MoveEventSource::VideoAd});
}

static void InstallOutOfMovesFlow(Container& c) { c.Single<OutOfMovesFlow, IExtraMovesOffer>(); }

INSTALLER("App", InstallOutOfMovesFlow);

}  // namespace game::level
