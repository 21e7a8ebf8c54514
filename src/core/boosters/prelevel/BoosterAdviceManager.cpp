#include "core/boosters/prelevel/BoosterAdviceManager.h"

#include "engine/core/Game.h"
#include "framework/data/JsonHelper.h"
#include "framework/runtime/StartUp.h"
#include "shared/bases/ClientOperationManagerBase.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/contracts/signals/PlaySignals.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::boosters {

using namespace contracts;
using records::InventoryStrings;
using records::PreLevelBoosterID;

static int64_t Now() { return bases::ClientOperationManagerBase::ServerUtcTimeMinutes(); }

void BoosterAdviceManager::Stats::Describe(Fields& f) {
    f("failedAttempts", failedAttempts)("failedAttemptsSinceLastAdvice", failedAttemptsSinceLastAdvice);
    f("lastAdviceTime", lastAdviceTime)("lastUsedBoosterTime", lastUsedBoosterTime);
}

void BoosterAdviceManager::Init() {
    if (std::exchange(m_isInit, true)) return;
    using This = BoosterAdviceManager;
    m_subscriptions.Add(Signals::Connect<BoosterAdviceShown>(this, &This::OnAdviceShown));
    m_subscriptions.Add(Signals::Connect<LevelFailed>(this, &This::OnLevelFailed));
    m_subscriptions.Add(Signals::Connect<LevelCompleted>(this, &This::OnLevelCompleted));
    m_subscriptions.Add(Signals::Connect<InventoryItemsConsumed>(this, &This::OnItemsConsumed));
    m_stats = data::JsonHelper::DeserializeNoThrow<Stats>(m_userPrefs->GetString(BoosterAdviceStatsKey));
}

void BoosterAdviceManager::Reset() {
    m_isInit = false;
    m_subscriptions.Clear();
}

// --- The statistics.

void BoosterAdviceManager::SaveStats() {
    m_userPrefs->SetString(BoosterAdviceStatsKey, data::JsonHelper::Serialize(m_stats));
}

void BoosterAdviceManager::ResetStats() {
    m_userPrefs->DeleteKey(BoosterAdviceStatsKey);
    m_stats = {};
}

void BoosterAdviceManager::SetFailedAttempts(int count) {
    m_stats.failedAttempts = count;
    SaveStats();
}

void BoosterAdviceManager::SetFailedAttemptsSinceLastAdvice(int count) {
    m_stats.failedAttemptsSinceLastAdvice = count;
    SaveStats();
}

void BoosterAdviceManager::SetLastAdviceTime() {
    m_stats.lastAdviceTime = Now();
    SaveStats();
}

void BoosterAdviceManager::SetLastUsedBoosterTime() {
    m_stats.lastUsedBoosterTime = Now();
    SaveStats();
}

void BoosterAdviceManager::OnAdviceShown() {
    SetLastAdviceTime();
    SetFailedAttemptsSinceLastAdvice(0);
}

void BoosterAdviceManager::OnLevelFailed() {
    SetFailedAttempts(m_stats.failedAttempts + 1);
    SetFailedAttemptsSinceLastAdvice(m_stats.failedAttemptsSinceLastAdvice + 1);
}

void BoosterAdviceManager::OnLevelCompleted() {
    SetFailedAttempts(0);
    SetFailedAttemptsSinceLastAdvice(0);
}

void BoosterAdviceManager::OnItemsConsumed(const InventoryItemsConsumed& e) {
    if (e.ItemType == records::ItemType::PreLevelBooster) SetLastUsedBoosterTime();
}

// --- The decision.

bool BoosterAdviceManager::ShouldShowBoosterAdvice(bool isExitLevel) {
    auto parameters = m_gameParameters->Data();
    auto rules = parameters->PreLevelBoosterAdvice;
    return rules && m_coreProgress->CurrentLevelNumber() >= parameters->UnlockPreLevelBoosterAtSagaLevel &&
           (isExitLevel ? rules->IsEnabledForExitLevel : rules->IsEnabledForOutOfMoves) &&
           HighestBoosterCount() >= rules->MinBoosterCount && m_stats.failedAttempts >= rules->MinFailedAttempts &&
           m_stats.failedAttemptsSinceLastAdvice >= rules->MinFailedAttemptsSinceLastAdvice &&
           Now() - m_stats.lastAdviceTime >= rules->MinTimeSinceLastAdviceMins &&
           Now() - m_stats.lastUsedBoosterTime >= rules->MinTimeSinceLastUsedBoosterMins;
}

int BoosterAdviceManager::HighestBoosterCount() const {
    return std::max({BoosterCountOrZeroIfUnlimited(PreLevelBoosterID::Booster1, InventoryStrings::UnlimitedBooster1),
                     BoosterCountOrZeroIfUnlimited(PreLevelBoosterID::Booster2, InventoryStrings::UnlimitedBooster2),
                     BoosterCountOrZeroIfUnlimited(PreLevelBoosterID::Booster3, InventoryStrings::UnlimitedBooster3)});
}

int BoosterAdviceManager::BoosterCountOrZeroIfUnlimited(PreLevelBoosterID id, const std::string& timedItemId) const {
    if (m_inventory->GetRemainingSecForTimedItem(timedItemId) >= 1) return 0;
    return std::max(0, m_inventory->GetPreLevelBoosterCount(id));
}

static void InstallBoosterAdvice(Container& c) {
    c.Single<BoosterAdviceManager, IBoosterAdviceManager, IBoosterAdviceManagerCheats>();
}

INSTALLER("App", InstallBoosterAdvice);
START_UP(28, IBoosterAdviceManagerCheats);

}  // namespace game::boosters
