#include "shared/difficulty/CoreModifiersManager.h"

#include "engine/core/Game.h"
#include "foundation/records/GameModes.h"
#include "framework/data/DateTime.h"
#include "framework/data/JsonHelper.h"
#include "framework/runtime/StartUp.h"
#include "shared/bases/ClientOperationManagerBase.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/difficulty/DifficultyConfigs.h"

namespace game::difficulty {

using namespace contracts;
using data::DateTime;
using data::DateTimeUtils;
using records::LevelType;
using This = CoreModifiersManager;

namespace {
constexpr const char* SESSION_START_KEY = "CodeModifiers_SessionStartTime";
constexpr const char* SUPER_BOMB_KEY = "CodeModifiers_SuperBombActive";
constexpr std::array KINDS = {CoreModifierTypes::DynamicMoves, CoreModifierTypes::BoosterSize,
                              CoreModifierTypes::DynamicSequencer};

bool IsEnabledFor(const CoreModifierBase& modifier, LevelType levelType) {
    switch (levelType) {
        case LevelType::Saga: return modifier.EnabledForSaga;
        case LevelType::NimbraPeak: return modifier.EnabledForNimbraPeak;
        default: return levelType == LevelType::EditorMode;
    }
}

// The local clock's reading, counted as if it were UTC. The session start is stored in this form.
int64_t LocalMilliseconds() { return DateTimeUtils::ToMillisSinceEpoch({DateTime::Now().ticks, DateTime::Kind::Utc}); }

template <class Kind> void AppendStored(IUserPrefs& prefs, std::vector<Ref<CoreModifierBase>>& to) {
    std::string key = ToString(Kind().ModifierType()), json = prefs.GetString(key);
    if (json.empty()) return;
    try {
        for (auto& modifier : data::JsonHelper::Deserialize<std::vector<Kind>>(json)) to.push_back(New<Kind>(modifier));
    } catch (const Error& e) { LogError("Cannot deserialize " + json + " to " + key + ", error = " + e.what()); }
}

template <class Kind> void Store(IUserPrefs& prefs, const std::vector<Ref<CoreModifierBase>>& active) {
    std::vector<Kind> lasting;
    for (auto& modifier : active)
        if (auto ofKind = modifier.As<Kind>(); ofKind && !ofKind->NoTimeOrLevelLimitation()) lasting.push_back(*ofKind);
    std::string key = ToString(Kind().ModifierType());
    try {
        lasting.empty() ? prefs.DeleteKey(key) : prefs.SetString(key, data::JsonHelper::Serialize(lasting));
    } catch (const Error& e) { LogError("Error serializing modifier list of type " + key + " . " + e.what()); }
}
}  // namespace

void CoreModifiersManager::Init() {
    if (std::exchange(m_isInit, true)) return;
    m_subscriptions.Add(Signals::Connect<PaymentMessage>(this, &This::OnPayment));
    m_subscriptions.Add(Signals::Connect<LevelCompleteExitSignal>(this, &This::OnLevelCompleteExit));
    m_subscriptions.Add(Signals::Connect<LevelFailed>(this, &This::UpdateActiveModifiersHelp));
    m_subscriptions.Add(Signals::Connect<BeforeStartLevelEvent>(this, &This::OnBeforeStartLevel));
    m_subscriptions.Add(Signals::Connect<MoveCountEvent>(this, &This::OnMoveCount));
    m_subscriptions.Add(m_osprinServices->OnAppConfigFetched().Add(this, &This::OnAppConfigFetched));
}

void CoreModifiersManager::Reset() {
    m_isInit = false;
    m_subscriptions.Clear();
    m_activeModifiers.clear();
    m_appliedModifiersForAnalytics.clear();
}

// --- The moments at which modifiers are triggered or end.

void CoreModifiersManager::OnAppConfigFetched() {
    if (auto section = m_osprinServices->CoreModifiersConfigData().As<CoreModifiersConfigData>())
        m_config->SetData(*section);
    m_newSession = true;
}

void CoreModifiersManager::OnBeforeStartLevel() {
    m_appliedModifiersForAnalytics.clear();
    ClearExpiredModifiers();
    if (m_coreManager->HasTevikLevelInstance())
        m_coreManager->AdjustSpawnDefinitions(records::SpawnDefinitionsAdjustType::Reset);

    bool isNewSession = std::exchange(m_newSession, false);
    if (isNewSession && !IsFeatureEnabled()) ClearAllActiveModifiers();
    // Every trigger saves the active list. So all stored modifiers are read first, or they would be overwritten.
    try {
        for (auto& stored : LoadStoredModifiers()) TryTriggerModifier(stored, /*restoring=*/true);
    } catch (const Error& e) { LogError(std::string("Exception when deserializing Modifiers data: ") + e.what()); }
    if (isNewSession) {
        CheckForModifierTrigger(TriggerTypes::NewSession);
        CheckForModifierTrigger(TriggerTypes::FirstDailySession);
        m_userPrefs->SetLong(SESSION_START_KEY, LocalMilliseconds());
    }

    using enum TriggerTypes;
    std::erase_if(m_activeModifiers, [](auto& m) { return m->TriggerType == NewAttempt || m->CountsOutOfMoves(); });
    for (auto judgedForEachAttempt : {NewAttempt, FirstAttemptOOMLess, FirstAttemptOOMMore})
        CheckForModifierTrigger(judgedForEachAttempt);
}

void CoreModifiersManager::OnMoveCount(const MoveCountEvent& e) {
    // The total is also announced while the level is set up, and in answer to a modifier's own moves.
    if (e.Type == records::MoveEventType::Total && m_coreManager->IsLevelRunning() && !m_isApplying)
        CheckForModifierTrigger(TriggerTypes::MovesLeft, e.Moves);
    if (e.Type == records::MoveEventType::Add && e.Source == records::MoveEventSource::Purchase)
        CheckForModifierTrigger(TriggerTypes::PurchasePlusMoves);
}

void CoreModifiersManager::OnPayment(const PaymentMessage& payment) {
    if (payment.HasSucceeded) CheckForModifierTrigger(TriggerTypes::PurchaseIAP);
}

void CoreModifiersManager::OnLevelCompleteExit() {
    m_appliedModifiersForAnalytics.clear();
    if (!DoesModeAllowModifiers()) return;
    for (auto& modifier : m_activeModifiers) ++modifier->LevelsCompleted;
    UpdateActiveModifiersHelp();
}

// --- Triggering.

bool CoreModifiersManager::IsFeatureEnabled() const { return m_config->Data().FeatureEnabled; }

bool CoreModifiersManager::DoesModeAllowModifiers() const {
    return m_gameModeService->Rules().DynamicDifficultyModifiersAllowed;
}

bool CoreModifiersManager::IsFirstDailySession() const {
    int64_t now = LocalMilliseconds();
    int64_t dayStart = now - now % DAY + m_config->Data().FirstDailySessionHourTrigger * HOUR;
    return m_userPrefs->GetLong(SESSION_START_KEY) < dayStart && dayStart < now;
}

RecentAttempts::Statistics CoreModifiersManager::GetAttemptStatistics(int levelWindow) const {
    return levelWindow == 0 ? m_attempts.OfCurrentLevel() : m_attempts.SumOfLast(levelWindow);
}

void CoreModifiersManager::CheckForModifierTrigger(TriggerTypes triggerType, std::optional<int> leftAmount) {
    if (!IsFeatureEnabled() || !DoesModeAllowModifiers()) return;
    for (auto& modifier : m_config->Data().CoreModifiersList()) {
        if (modifier->TriggerType != triggerType) continue;
        auto sequencer = modifier.As<DynamicSequencerModifier>();
        if (sequencer && !MaySequencerTrigger(*sequencer, leftAmount)) continue;
        if (!TryTriggerModifier(modifier, /*restoring=*/false)) continue;
        if (modifier->TriggerInLevel() && !WasApplied(*modifier)) ApplyModifier(modifier);
    }
}

bool CoreModifiersManager::MaySequencerTrigger(const DynamicSequencerModifier& sequencer,
                                               std::optional<int> leftAmount) const {
    if (m_coreManager->SequenceModifierFound()) return false;
    int initialMoves = m_coreManager->InitialMovesCount();
    // Only the MovesLeft trigger knows the moves left, and only for it does their number matter.
    return sequencer.MovesLeftValidate(m_coreManager->IsTevikLevelLoaded(), initialMoves,
                                       leftAmount.value_or(initialMoves));
}

bool CoreModifiersManager::TryTriggerModifier(const Modifier& modifier, bool restoring) {
    if (std::ranges::count(m_activeModifiers, modifier) > 0 || modifier->GroupName.empty()) return false;
    if (modifier->TriggerType == TriggerTypes::FirstDailySession && !restoring && !IsFirstDailySession()) return false;
    if (!IsEnabledFor(*modifier, m_attempts.IsPeakMode() ? LevelType::NimbraPeak : LevelType::Saga)) return false;
    if (!m_coreManager->CoreLevelLoaded()) return false;

    const Targeting* chosen = nullptr;
    for (auto& targeting : modifier->Targetings)
        if (Qualifies(*modifier, targeting, restoring) && (!chosen || targeting.Priority < chosen->Priority))
            chosen = &targeting;
    if (!chosen) return false;

    int fails = GetFailsAmount(0);
    auto difficulty = CoreModifierBase::DifficultyName(m_coreManager->CurrentDifficulty());
    if (!MakeRoomFor(*modifier, chosen->Priority, modifier->GetHelpAmount(fails, difficulty, *chosen))) return false;
    modifier->Initialize(fails, difficulty, *chosen);
    if (!restoring) {
        modifier->LevelsCompleted = 0;
        modifier->TriggerTime = bases::ClientOperationManagerBase::ServerUtcTimeSeconds();
    }
    m_activeModifiers.push_back(modifier);
    SaveCurrentState();
    Signals::Send<CoreModifiersUpdatedSignal>();
    return true;
}

bool CoreModifiersManager::Qualifies(const CoreModifierBase& modifier, const Targeting& t, bool restoring) {
    int sagaLevel = m_attempts.CurrentSagaLevel();
    if ((t.MaxSagaLevel >= 1 && sagaLevel > t.MaxSagaLevel) || sagaLevel < t.MinSagaLevel) return false;
    if (t.SuperBombLevelStartReq && !HadSuperBombAtLevelStart()) return false;
    if (!modifier.MatchDifficulty(CoreModifierBase::DifficultyName(m_coreManager->CurrentDifficulty()), t))
        return false;
    if (t.FailsToRelease >= 1 && GetLevelCountWithFailsWithinWindow(t.FailWindowSize) >= t.FailsToRelease) return false;

    auto [fails, outOfMoves] = GetAttemptStatistics(t.LevelWindowSize);
    bool neverReleased = t.EventsToRelease == -1;
    if (modifier.TriggerType == TriggerTypes::FirstAttemptOOMLess)
        return outOfMoves <= t.EventsToTrigger && (neverReleased || outOfMoves >= t.EventsToRelease);
    if (restoring && !modifier.CountsOutOfMoves()) return modifier.IsActive();
    int events = modifier.CountsOutOfMoves() ? outOfMoves : fails;
    return events >= t.EventsToTrigger && (neverReleased || events <= t.EventsToRelease);
}

// The super bomb is lost with the first failure, so the level at which it was last seen is remembered.
bool CoreModifiersManager::HadSuperBombAtLevelStart() {
    int progress = m_attempts.CurrentProgress();
    if (m_coreManager->IsSuperBombActive()) m_userPrefs->SetInt(SUPER_BOMB_KEY, progress);
    return m_userPrefs->GetInt(SUPER_BOMB_KEY, -1) == progress;
}

// Removes the active modifiers of the same kind, unless one of them takes precedence.
bool CoreModifiersManager::MakeRoomFor(const CoreModifierBase& modifier, int priority, float helpAmount) {
    auto isRival = [&](const Modifier& active) { return active->ModifierType() == modifier.ModifierType(); };
    auto takesPrecedence = [&](const Modifier& active) {
        if (!isRival(active)) return false;
        if (active->GroupName == modifier.GroupName) return active->CurrentTargeting->Priority < priority;
        return helpAmount <= active->CurrentModifierAmount();
    };
    if (std::ranges::any_of(m_activeModifiers, takesPrecedence)) return false;
    std::erase_if(m_activeModifiers, isRival);
    return true;
}

// --- Applying.

void CoreModifiersManager::ApplyCoreModifiers() {
    if (!m_coreManager->IsTevikLevelLoaded() || !DoesModeAllowModifiers()) return;
    for (auto kind : KINDS)
        if (auto modifier = GetActiveModifier(kind)) ApplyModifier(modifier);
}

CoreModifiersManager::Modifier CoreModifiersManager::GetActiveModifier(CoreModifierTypes type) const {
    Modifier best;
    for (auto& modifier : m_activeModifiers) {
        if (modifier->ModifierType() != type || !modifier->IsActive()) continue;
        if (!IsEnabledFor(*modifier, m_coreManager->CurrentLevelType())) continue;
        if (!best || modifier->CurrentModifierAmount() > best->CurrentModifierAmount()) best = modifier;
    }
    return best;
}

// A restored modifier is a copy of the configured one, so kind and group are compared.
bool CoreModifiersManager::WasApplied(const CoreModifierBase& modifier) const {
    return std::ranges::any_of(m_appliedModifiersForAnalytics, [&](auto& applied) {
        return applied->ModifierType() == modifier.ModifierType() && applied->GroupName == modifier.GroupName;
    });
}

void CoreModifiersManager::ApplyModifier(const Modifier& modifier) {
    if (std::exchange(m_isApplying, true)) return;
    Guarded("CoreModifiersManager", [&] {
        if (modifier->Apply(*m_coreManager) && !WasApplied(*modifier))
            m_appliedModifiersForAnalytics.push_back(modifier);
    });
    m_isApplying = false;
}

// --- Keeping.

void CoreModifiersManager::ClearExpiredModifiers() {
    std::erase_if(m_activeModifiers, [](auto& m) { return m->IsExpired() || m->NoTimeOrLevelLimitation(); });
}

void CoreModifiersManager::UpdateActiveModifiersHelp() {
    ClearExpiredModifiers();
    SaveCurrentState();
}

void CoreModifiersManager::ClearAllActiveModifiers() {
    m_activeModifiers.clear();
    SaveCurrentState();
}

void CoreModifiersManager::SaveCurrentState() {
    Store<DynamicMovesModifier>(*m_userPrefs, m_activeModifiers);
    Store<BoosterSizeModifier>(*m_userPrefs, m_activeModifiers);
    Store<DynamicSequencerModifier>(*m_userPrefs, m_activeModifiers);
}

std::vector<CoreModifiersManager::Modifier> CoreModifiersManager::LoadStoredModifiers() {
    std::vector<Modifier> stored;
    AppendStored<DynamicMovesModifier>(*m_userPrefs, stored);
    AppendStored<BoosterSizeModifier>(*m_userPrefs, stored);
    AppendStored<DynamicSequencerModifier>(*m_userPrefs, stored);
    return stored;
}

static void InstallCoreModifiers(Container& c) { c.Single<CoreModifiersManager, ICoreModifiersManagerForCore>(); }

INSTALLER("App", InstallCoreModifiers);
START_UP(24, CoreModifiersManager);

}  // namespace game::difficulty
