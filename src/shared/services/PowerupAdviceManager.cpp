#include "shared/services/PowerupAdviceManager.h"

#include "engine/core/Game.h"
#include "framework/data/JsonHelper.h"
#include "framework/runtime/StartUp.h"
#include "shared/contracts/IEventServices.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/contracts/signals/PlaySignals.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::services {

using namespace contracts;
using PowerUp = records::InventoryEnums::PowerUpItemID;

void PowerupAdviceManager::Init() {
    if (m_isInit) return;
    m_isInit = true;
    using This = PowerupAdviceManager;
    m_subscriptions.Add(Signals::Connect<bases::PowerupAdviceShown>(this, &This::OnAdviceShown));
    m_subscriptions.Add(Signals::Connect<LoadCoreLevelEvent>(this, &This::OnLevelLoading));
    m_subscriptions.Add(Signals::Connect<LoadNimbraPeakLevelEvent>(this, &This::OnLevelLoading));
    m_subscriptions.Add(Signals::Connect<PreLevelScrollCompleted>(this, &This::OnPreLevelScrollCompleted));
    m_subscriptions.Add(Signals::Connect<LastCameraWaypointReached>(this, &This::OnLastCameraWaypointReached));
    m_subscriptions.Add(Signals::Connect<MoveCountEvent>(this, &This::OnMoveCount));
    m_subscriptions.Add(Signals::Connect<MatchablesMatchedEvent>(this, &This::OnPlayerActed));
    m_subscriptions.Add(Signals::Connect<BoosterActivatedEvent>(this, &This::OnPlayerActed));
    m_subscriptions.Add(Signals::Connect<PowerUpUsedEvent>(this, &This::OnPlayerActed));
    m_subscriptions.Add(Signals::Connect<LevelFailed>(this, &This::OnLevelFailed));
    m_subscriptions.Add(Signals::Connect<LevelCompleted>(this, &This::OnLevelCompleted));
    m_subscriptions.Add(Signals::Connect<InventoryItemsConsumed>(this, &This::OnItemsConsumed));
    m_stats = data::JsonHelper::DeserializeNoThrow<Stats>(m_userPrefs->GetString(PowerupAdviceStatsKey));
}

void PowerupAdviceManager::Reset() {
    m_subscriptions.Clear();
    m_isInit = false;
}

// --- the record

void PowerupAdviceManager::SaveStats() {
    m_userPrefs->SetString(PowerupAdviceStatsKey, data::JsonHelper::Serialize(m_stats));
}

void PowerupAdviceManager::ResetStats() {
    m_userPrefs->DeleteKey(PowerupAdviceStatsKey);
    m_stats = {};
}

void PowerupAdviceManager::SetFailedAttempts(int count) {
    m_stats.failedAttempts = count;
    SaveStats();
}

void PowerupAdviceManager::SetFailedAttemptsSinceLastHighlight(int count) {
    m_stats.failedAttemptsSinceLastHighlight = count;
    SaveStats();
}

void PowerupAdviceManager::SetLastHighlightTime() {
    m_stats.lastHighlightTime = m_trustedTimeProvider->GetTimeMinutes();
    SaveStats();
}

void PowerupAdviceManager::SetLastUsedPowerupTime() {
    m_stats.lastUsedPowerupTime = m_trustedTimeProvider->GetTimeMinutes();
    SaveStats();
}

// --- what happens in levels

void PowerupAdviceManager::OnAdviceShown() {
    m_level.shown = true;
    SetLastHighlightTime();
    SetFailedAttemptsSinceLastHighlight(0);
}

void PowerupAdviceManager::OnMoveCount(const MoveCountEvent& e) { m_level.movesLeft = e.Moves; }

void PowerupAdviceManager::OnPlayerActed() { m_level.lastActionTime = Time::SinceSceneLoad(); }

void PowerupAdviceManager::OnLevelFailed() {
    SetFailedAttempts(m_stats.failedAttempts + 1);
    SetFailedAttemptsSinceLastHighlight(m_stats.failedAttemptsSinceLastHighlight + 1);
}

void PowerupAdviceManager::OnLevelCompleted() {
    SetFailedAttempts(0);
    SetFailedAttemptsSinceLastHighlight(0);
}

void PowerupAdviceManager::OnItemsConsumed(const InventoryItemsConsumed& e) {
    if (e.ItemType == records::ItemType::PowerUp && e.ItemId != ToString(PowerUp::ChargedBooster))
        SetLastUsedPowerupTime();
}

// --- the decision

Ref<parameters::PowerupAdviceParameters> PowerupAdviceManager::Settings() const {
    return m_gameParameters->Data()->PowerupAdvice;
}

float PowerupAdviceManager::HighlightDuration() const {
    auto settings = Settings();
    return settings ? static_cast<float>(settings->HighlightDurationSeconds) : 0;
}

bool PowerupAdviceManager::IsSoundEnabled() const {
    auto settings = Settings();
    return !settings || settings->IsSoundEnabled;
}

bool PowerupAdviceManager::ShouldShowPowerupAdvice(int highestPowerupCount, bool isDynamicCamera) {
    if (!m_level.preLevelScrollCompleted) return false;
    auto decision = Decide(highestPowerupCount, isDynamicCamera);
    if (std::exchange(m_level.lastReason, decision.reason) != decision.reason && LogsReasons) {
        std::string line = "ShouldShowPowerupAdvice: " + std::string(decision.reason);
        if (line.back() != '.')
            line += ": " + std::to_string(decision.measured) + "/" + std::to_string(decision.threshold);
        LogInfo(line);
    }
    return decision.advise;
}

PowerupAdviceManager::Decision PowerupAdviceManager::Decide(int highestPowerupCount, bool isDynamicCamera) const {
    auto settings = Settings();
    if (!settings) return {false, "PowerupAdvice is null."};
    if (!settings->IsFeatureEnabled) return {false, "IsFeatureEnabled is false."};

    struct Minimum {
        std::string_view reason;
        int64_t measured, threshold;
    };

    const int64_t now = m_trustedTimeProvider->GetTimeMinutes();
    for (auto& [reason, measured, threshold] : {
             Minimum{"Powerup count is too low", highestPowerupCount, settings->MinPowerupCount},
             Minimum{"Failed attempts is too low", m_stats.failedAttempts, settings->MinFailedAttempts},
             Minimum{"Failed attempts since last advice is too low", m_stats.failedAttemptsSinceLastHighlight,
                     settings->MinFailedAttemptsSinceLastHighlight},
             Minimum{"Time since last highlight is too low", now - m_stats.lastHighlightTime,
                     settings->MinTimeSinceLastHighlightMins},
             Minimum{"Time since last used power-up is too low", now - m_stats.lastUsedPowerupTime,
                     settings->MinTimeSinceLastUsedPowerupMins},
         })
        if (measured < threshold) return {false, reason, measured, threshold};

    bool onlyInLastScreen = isDynamicCamera ? settings->IsOnlyInLastScreenWithDynamicCamera
                                            : settings->IsOnlyInLastScreenWithWaypointCamera;
    if (onlyInLastScreen && !m_level.lastCameraWaypointReached)
        return {false, isDynamicCamera ? "Last screen not reached yet with dynamic camera."
                                       : "Last screen not reached yet with waypoint camera."};
    if (int most = settings->MaxAmountOfMovesLeft; most >= 0 && m_level.movesLeft > most)
        return {false, "Moves left is too high", m_level.movesLeft, most};
    if (int idle = ToInt(Time::SinceSceneLoad() - m_level.lastActionTime); idle < settings->MinSecondsSinceLastAction)
        return {false, "Time since last action is too low", idle, settings->MinSecondsSinceLastAction};
    return {true, "All conditions were met."};
}

static void InstallPowerupAdvice(Container& c) { c.Single<PowerupAdviceManager, bases::PowerupAdviceManagerBase>(); }

INSTALLER("App", InstallPowerupAdvice);
START_UP(27, bases::PowerupAdviceManagerBase);

}  // namespace game::services
