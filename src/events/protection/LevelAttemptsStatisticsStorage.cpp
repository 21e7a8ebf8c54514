#include "events/protection/LevelAttemptsStatisticsStorage.h"

#include "engine/core/Game.h"
#include "framework/signals/Reactive.h"
#include "shared/contracts/IPlayerProfile.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/MetaSignals.h"

namespace game::events {

constexpr auto HISTORY_KEY = "AttemptsHistory", SESSION_PROGRESS_KEY = "last_session_progress";
constexpr auto LAST_ATTEMPT_KEY = "last_attempt", LAST_RESET_ATTEMPT_KEY = "last_reset_attempt";

static void InstallAttemptsStorage(Container& c) {
    c.Single<LevelAttemptsStatisticsStorage, contracts::ILevelAttemptsStatisticsStorage>();
}

INSTALLER("App", InstallAttemptsStorage);

void LevelAttemptsStatisticsStorage::Initialize() {
    m_modeChanged = Signals::Connect<contracts::ActiveGameModeChangedSignal>(
        this, &LevelAttemptsStatisticsStorage::OnActiveGameModeChanged);
    m_beforeReset = m_userPrefs->OnBeforeResetObservable()->Subscribe(
        {this, &LevelAttemptsStatisticsStorage::SaveLoadedAttemptsHistories});
}

void LevelAttemptsStatisticsStorage::Dispose() {
    m_modeChanged.Dispose();
    if (auto subscription = std::exchange(m_beforeReset, nullptr)) subscription->Dispose();
}

void LevelAttemptsStatisticsStorage::OnActiveGameModeChanged(contracts::ActiveGameModeChangedSignal& signal) {
    m_activeMode = signal.Mode;
    m_activeScope = signal.Rules.LevelHistoryScope;
}

LevelAttemptsStatisticsStorage::PlayerRecords& LevelAttemptsStatisticsStorage::Records() {
    auto userId = m_userPrefs->IsInit() ? m_userPrefs->GetUserId() : "";
    if (userId != m_records.userId) m_records = {userId, {}, {}};
    return m_records;
}

// --- the histories

std::string LevelAttemptsStatisticsStorage::KeyOf(Scope scope) const {
    return scope == Scope::Shared ? HISTORY_KEY : HISTORY_KEY + std::string("_") + ToString(m_activeMode);
}

LevelAttemptsStatisticsStorage::History LevelAttemptsStatisticsStorage::GetAttemptsHistory(Scope scope) {
    auto key = KeyOf(scope);
    auto& history = Records().histories[key];
    if (history) return history;
    auto stored =
        ReadStoredRecord<bases::AttemptsHistory>(m_userPrefs->IsInit() ? m_userPrefs->GetString(key) : "",
                                                 "[Level attempts logger] Could not process stored level history file");
    return history = New<bases::AttemptsHistory>(stored.value_or(bases::AttemptsHistory()));
}

// The counters for analytics decide nothing. They also change during start-up, when no operation can be signed yet.
static bool IsNews(LevelAttemptsStatisticsStorage::Attempt attempt,
                   const std::optional<LevelAttemptsStatisticsStorage::Attempt>& mirrored) {
    if (!mirrored) return true;
    attempt.AttempsAnalytics = mirrored->AttempsAnalytics;
    attempt.NeedToIncreaseAttemptsAnalytics = mirrored->NeedToIncreaseAttemptsAnalytics;
    return ToJson(attempt) != ToJson(*mirrored);
}

void LevelAttemptsStatisticsStorage::SaveAttemptsHistory(Scope scope) {
    if (!m_userPrefs->IsInit()) return;
    Guarded("[Level attempts logger] Could not save attempts History stats to user prefs", [&] {
        auto history = GetAttemptsHistory(scope);
        if (auto* last = history->Last(); scope == Scope::Shared && last && IsNews(*last, LastAttemptRemote()))
            WriteRemote(LAST_ATTEMPT_KEY, *last);
        m_userPrefs->SetString(KeyOf(scope), ToJson(*history));
        m_userPrefs->Save();
    });
}

// The preferences are about to be saved and closed, so nothing that was read from them stays valid.
void LevelAttemptsStatisticsStorage::SaveLoadedAttemptsHistories() {
    for (auto& [key, history] : Records().histories)
        if (history) m_userPrefs->SetString(key, ToJson(*history));
    m_records = {};
}

void LevelAttemptsStatisticsStorage::ResetConsecutiveLevelsCompleted() {
    if (std::exchange(GetAttemptsHistory(Scope::Shared)->LevelsCompletedConsecutive, 0) != 0)
        SaveAttemptsHistory(Scope::Shared);
}

void LevelAttemptsStatisticsStorage::UpdateSessionCompletedLevels() {
    int completed = std::exchange(GetAttemptsHistory(Scope::Shared)->LevelsCompletedLastSession, 0);
    m_userPrefs->SetInt(SESSION_PROGRESS_KEY, completed);
    // The newest attempt is unchanged, and mirroring it could hide a later one that another device made.
    if (completed != 0) m_userPrefs->SetString(HISTORY_KEY, ToJson(*GetAttemptsHistory(Scope::Shared)));
}

// --- the server's copies

std::optional<LevelAttemptsStatisticsStorage::Attempt> LevelAttemptsStatisticsStorage::ReadRemote(
    const std::string& key) {
    // An absent one is looked for again, because a new device gets the player's data only with the first answer.
    auto& attempt = Records().remoteAttempts[key];
    if (!attempt)
        attempt =
            ReadStoredRecord<Attempt>(m_userData->GetString(key), "[Level attempts logger] Could not read " + key);
    return attempt;
}

void LevelAttemptsStatisticsStorage::WriteRemote(const std::string& key, const Attempt& attempt) {
    Records().remoteAttempts[key] = attempt;
    m_userData->Set(key, ToJson(attempt));
}

std::optional<LevelAttemptsStatisticsStorage::Attempt> LevelAttemptsStatisticsStorage::LastAttemptRemote() {
    return ReadRemote(LAST_ATTEMPT_KEY);
}

std::optional<LevelAttemptsStatisticsStorage::Attempt> LevelAttemptsStatisticsStorage::LastResetRemoteAttempt() {
    return ReadRemote(LAST_RESET_ATTEMPT_KEY);
}

void LevelAttemptsStatisticsStorage::UpdateLastResetRemoteAttempt(const Attempt& lastResetAttempt) {
    WriteRemote(LAST_RESET_ATTEMPT_KEY, lastResetAttempt);
}

std::optional<LevelAttemptsStatisticsStorage::Attempt> LevelAttemptsStatisticsStorage::GetMostRecentAttempt() {
    auto history = GetAttemptsHistory(Scope::Shared);
    auto remote = LastAttemptRemote();
    auto* local = history->Last();
    return local && (!remote || local->CompareTo(*remote) > 0) ? *local : remote;
}

}  // namespace game::events
