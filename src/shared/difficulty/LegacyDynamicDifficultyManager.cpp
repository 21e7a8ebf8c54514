/*
 * Grants a temporary bonus after repeated failures and keeps it in the user preferences between
 * runs. Init loads the saved bonus and subscribes to config, payment and level signals. Depending
 * on the trigger type in the config, those handlers call CheckNewMultiplier, which keeps a valid
 * bonus or else clears it and may grant another from the recent fail count. Readers go through
 * CurrentBonus, which tests validity on each call, so an expired bonus yields zeros even while
 * m_state still holds it.
 */
#include "shared/difficulty/LegacyDynamicDifficultyManager.h"

#include <fmt/format.h>

#include "engine/core/Game.h"
#include "framework/data/JsonHelper.h"
#include "framework/runtime/StartUp.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/difficulty/DifficultyConfigs.h"

namespace game::difficulty {

using namespace contracts;
using data::JsonHelper;
using records::LevelType;

static constexpr const char* STATE_KEY = "BonusMultiplierState";
static constexpr const char* LAST_START_KEY = "LastBonusMultiplierLevelStart";

// These names are the keys under which the bonus is stored, so renaming one loses that value from
// bonuses already saved.
void BonusMultiplierState::Describe(Fields& f) {
    f("ConfigId", ConfigId)("PremiumConfig", PremiumConfig).Number("LevelType", LevelType);
    f("BonusMovesMultiplier", BonusMovesMultiplier)("BonusBoosterWidth", BonusBoosterWidth);
    f("BonusGuskSize", BonusGuskSize)("BonusStartLevel", BonusStartLevel);
}

void LegacyDynamicDifficultyManager::Init() {
    using This = LegacyDynamicDifficultyManager;
    // The flag is set and tested in one step, so a second Init cannot subscribe the handlers
    // twice. Reset lowers it again, which lets the next Init reload the state.
    if (std::exchange(m_isInit, true)) return;
    // Also without a stored state the cache is replaced, since another player may have logged in.
    m_state = JsonHelper::DeserializeNoThrow<std::optional<BonusMultiplierState>>(m_userPrefs->GetString(STATE_KEY));
    m_subscriptions.Add(m_osprinServices->OnAppConfigFetched().Add(this, &This::OnAppConfigFetched));
    m_subscriptions.Add(Signals::Connect<PaymentMessage>(this, &This::OnPayment));
    m_subscriptions.Add(Signals::Connect<LevelCompleted>(this, &This::OnLevelCompleted));
    m_subscriptions.Add(Signals::Connect<LevelFailed>(this, &This::OnLevelFailed));
}

void LegacyDynamicDifficultyManager::Reset() {
    m_isInit = false;
    m_subscriptions.Clear();
}

void LegacyDynamicDifficultyManager::OnAppConfigFetched() {
    auto& config = m_config->Data();
    // The reference is to the shared config data, so a fetched section replaces it in place for
    // later readers too. Without a section the earlier data stays.
    if (auto section = m_osprinServices->DynamicMovesConfigData().As<DynamicDifficultyConfigData>()) config = *section;
    // A bonus belongs to the config that granted it. Once the feature is off or the id differs, it
    // is dropped before the new session check below runs.
    if (m_state && (!config.FeatureEnabled || m_state->ConfigId != config.Id)) ClearState();
    if (config.TriggerType == TriggerType::NewSession) CheckNewMultiplier();
}

void LegacyDynamicDifficultyManager::OnPayment(const PaymentMessage& payment) {
    if (payment.HasSucceeded) m_purchasedThisSession = true;
}

void LegacyDynamicDifficultyManager::OnLevelCompleted() {
    // Levels won count as a trigger for every type except NewSession, unless the values for this
    // player say to skip them.
    auto values = m_config->GetDynamicMovesData(m_purchasedThisSession);
    if (values && !values->SkipOnLevelComplete && m_config->Data().TriggerType != TriggerType::NewSession)
        CheckNewMultiplier();
}

void LegacyDynamicDifficultyManager::OnLevelFailed() {
    if (m_config->Data().TriggerType == TriggerType::NewAttempt) CheckNewMultiplier();
}

BonusMultiplierState LegacyDynamicDifficultyManager::CurrentBonus() {
    // Validity has to be tested first, because it is what guarantees that m_state may be
    // dereferenced.
    return IsStateValid(m_attempts.CurrentProgress()) ? *m_state : BonusMultiplierState();
}

// Not a pure test: in the peak mode it can also reset the stored start level, so even reading the
// current bonus may write a preference.
bool LegacyDynamicDifficultyManager::IsStateValid(int levelNumber) {
    if (!m_state) return false;
    if (m_attempts.IsPeakMode() && levelNumber < LastBonusStart()) {  // A new peak event counts from the start again.
        m_userPrefs->SetInt(LAST_START_KEY, -1);
        return false;
    }
    auto& config = m_config->Data();
    // The values are chosen by the flag saved with the bonus, not by the purchases of this
    // session, so a later payment does not change the limits of a running bonus.
    auto values = m_config->GetDynamicMovesData(m_state->PremiumConfig);
    if (!values || m_state->BonusMovesMultiplier == 0 || m_state->ConfigId != config.Id) return false;
    if (!(m_state->LevelType == LevelType::NimbraPeak ? config.EnabledForNimbraPeak : config.EnabledForSaga))
        return false;
    // A MaxLevel below 1 means that there is no upper limit.
    if (values->MaxLevel >= 1 && levelNumber > values->MaxLevel) return false;
    // The start level counts as the first one. With a start at 40 and a duration of 3, levels 40,
    // 41 and 42 are valid and 43 is not.
    return levelNumber - m_state->BonusStartLevel < values->LevelsDuration;
}

void LegacyDynamicDifficultyManager::CheckNewMultiplier() {
    auto& config = m_config->Data();
    // With the NewLevel trigger the bonus is meant for the level after the current progress, so
    // progress 41 is checked, and stored, as 42.
    int level = m_attempts.CurrentProgress() + (config.TriggerType == TriggerType::NewLevel ? 1 : 0);
    if (IsStateValid(level)) return;
    // This removes the bonus but not LAST_START_KEY, so the cooldown below still knows when the
    // last one began.
    ClearState();

    auto values = m_config->GetDynamicMovesData(m_purchasedThisSession);
    if (!values) return;
    // The cooldown runs from the start of the last bonus, not from its end. After a start at 40
    // with a window of 5, levels up to 44 are refused and 45 is allowed. A negative start means
    // none is recorded.
    bool isCoolingDown = LastBonusStart() >= 0 && level < LastBonusStart() + values->LevelWindowSize;
    bool helps = values->MovesMultiplier > 0 || values->BonusBoosterWidth > 0 || values->BonusGuskSize > 0;
    // LevelWindowSize also sets how many recent levels are summed, and reaching FailAmountTrigger
    // exactly is enough.
    if (isCoolingDown || !helps || m_attempts.SumOfLast(values->LevelWindowSize).Fails < values->FailAmountTrigger)
        return;

    m_state = {.ConfigId = config.Id,
               .PremiumConfig = m_purchasedThisSession,
               .LevelType = m_attempts.IsPeakMode() ? LevelType::NimbraPeak : LevelType::Saga,
               .BonusMovesMultiplier = values->MovesMultiplier,
               .BonusBoosterWidth = values->BonusBoosterWidth,
               .BonusGuskSize = values->BonusGuskSize,
               .BonusStartLevel = level};
    m_userPrefs->SetString(STATE_KEY, JsonHelper::Serialize(*m_state));
    m_userPrefs->SetInt(LAST_START_KEY, level);
}

void LegacyDynamicDifficultyManager::ClearState() {
    m_state.reset();
    m_userPrefs->DeleteKey(STATE_KEY);
}

// The default of -1 stands for no earlier bonus, the same value that IsStateValid writes when a
// peak starts over.
int LegacyDynamicDifficultyManager::LastBonusStart() const { return m_userPrefs->GetInt(LAST_START_KEY, -1); }

std::string LegacyDynamicDifficultyManager::GetDebugInfo() const {
    bool premium = m_state ? m_state->PremiumConfig : m_purchasedThisSession;
    auto values = m_config->GetDynamicMovesData(premium).value_or(DynamicDifficultyData());
    if (!m_state)
        return fmt::format(
            "No Active Safety Net\nAccumulated Fails Amount : {}\nLast Bonus Start Level: {}\nCooldown: {}\n",
            m_attempts.SumOfLast(values.LevelWindowSize).Fails, LastBonusStart(), values.LevelWindowSize);
    // The stored bonus is printed without a validity test. With a start at 40 and a duration of 3,
    // progress 41 shows 2 left, and progress 44 shows -1.
    return fmt::format(
        "Bonus Moves Multiplier: {}\nBonus Booster Width : {}\nBonus Gusk Size: {}\nBonus Started Level: {}\n"
        "Duration Left: {}\n",
        m_state->BonusMovesMultiplier, m_state->BonusBoosterWidth, m_state->BonusGuskSize, m_state->BonusStartLevel,
        values.LevelsDuration + m_state->BonusStartLevel - m_attempts.CurrentProgress());
}

static void InstallLegacyDifficulty(Container& c) {
    c.Single<LegacyDynamicDifficultyManager, ILegacyDifficultyManagerForCore>();
}

INSTALLER("App", InstallLegacyDifficulty);
START_UP(39, LegacyDynamicDifficultyManager);

}  // namespace game::difficulty
