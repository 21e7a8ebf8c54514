/*
 * Decides whether an attempt may be forgiven, and remembers for each protection the last attempt
 * that was. A caller asks IsAvailable first and then calls TryTriggerProtection, which writes the
 * attempt and the time of the next use to the preferences. Later answers are worked out from that
 * record, so a forgiven attempt stays forgiven while its protection is switched on. The two crash
 * protections share a trigger that gives a life and starts a cool-down; the purchase protection
 * goes by what the attempt and the one before it say about buying.
 */
#include "events/protection/ProtectionAvailability.h"

#include "engine/core/Game.h"
#include "engine/core/Random.h"
#include "events/protection/LevelAttemptsStatisticsStorage.h"
#include "shared/bases/LifeManagerBase.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::events {

using Attempt = records::LevelAttemptData;
using records::LevelHistoryScope;

// The range has its own key beside the record, because it is drawn at random and has to stay the
// same until the next use.
constexpr auto LEVEL_RANGE_KEY = "generalWinstreakProtectionLevelRange";

static void InstallProtections(Container& c) {
    c.Single<AdsCrashProtectionAvailabilityHandler, contracts::IAdsCrashProtectionAvailabilityHandler,
             contracts::IProtectedAttempts>();
    c.Single<GeneralWinStreakProtectionAvailabilityHandler, contracts::IProtectedAttempts>();
    c.Single<PurchaseWSProtectionAvailabilityHandler>();
}

INSTALLER("App", InstallProtections);

// These names are the keys of the stored JSON, so a renamed one no longer matches the records that
// players already have.
void WinStreakProtectionData::Describe(Fields& f) {
    f("ProtectionAvailabilityTime", ProtectionAvailabilityTime)("LastProtectedAttempt", LastProtectedAttempt);
}

// It is read from the preferences each time, so that it is always that of the player who is signed in.
std::optional<WinStreakProtectionData> ProtectionAvailabilityHandler::LocalProtectionData() {
    auto text = m_userPrefs->GetString(m_prefsKey);
    auto record = ReadStoredRecord<WinStreakProtectionData>(text, "The record " + m_prefsKey + " cannot be read");
    // Text that is present but unreadable is removed, so that it counts as never used from now on
    // and does not fail again at the next read.
    if (!record && !text.empty()) m_userPrefs->DeleteKey(m_prefsKey);
    return record;
}

// Gives 0 without a record, which as a time is long past. WinStreakProtection also uses the value
// as an identifier for analytics.
int64_t ProtectionAvailabilityHandler::GetProtectionAvailabilityTime() {
    auto record = LocalProtectionData();
    return record ? record->ProtectionAvailabilityTime : 0;
}

void ProtectionAvailabilityHandler::Record(int64_t availabilityTime, const Attempt& attempt) {
    m_userPrefs->SetString(m_prefsKey, ToJson(WinStreakProtectionData{availabilityTime, attempt}));
    m_userPrefs->Save();  // Otherwise killing the game again would earn the life again.
}

// IsAvailable also says yes for the attempt forgiven last, so that attempt is ruled out
// separately; otherwise each further check of it would add a life and push the cool-down back.
// With a cool-down of 60 minutes, a use at time t blocks other attempts until t + 60 * MINUTE.
bool CrashProtectionAvailabilityHandler::TryTriggerProtection(int64_t now, const Attempt& attempt) {
    auto last = LastProtectedAttempt();
    if (!IsAvailable(now, attempt) || (last && last->Equals(attempt))) return false;
    m_lifeManager->AddLives(1, records::AddLifeUpdateMode::Immediate, /*ignoreMaxLives=*/false);
    Record(now + CoolDownMinutes() * MINUTE, attempt);
    return true;
}

std::optional<Attempt> CrashProtectionAvailabilityHandler::LastProtectedAttempt() {
    auto record = LocalProtectionData();
    return record ? std::optional(record->LastProtectedAttempt) : std::nullopt;
}

// --- a crash in an advertisement

int AdsCrashProtectionAvailabilityHandler::CoolDownMinutes() {
    return m_gameParameters->Data()->AdsCrashProtectionDurationMins;
}

// Without a current attempt only the cool-down counts. The switch is tested first, so a duration
// of 0 also ends the protection of an attempt that was already forgiven.
bool AdsCrashProtectionAvailabilityHandler::IsProtectionAvailable(int64_t nowMs, const Attempt* currentAttempt) {
    if (!IsProtectionEnabled()) return false;
    auto record = LocalProtectionData();
    return !record || nowMs >= record->ProtectionAvailabilityTime ||
           (currentAttempt && currentAttempt->Equals(record->LastProtectedAttempt));
}

// --- any other crash

int GeneralWinStreakProtectionAvailabilityHandler::CoolDownMinutes() {
    return m_gameParameters->Data()->GeneralWinStreakProtectionDurationMins;
}

// The cool-down and the level range are two separate ways back, and a value below 1 turns either
// off. With both off there is no protection at all; with one on, the first use is free of
// conditions.
bool GeneralWinStreakProtectionAvailabilityHandler::IsAvailable(int64_t now, const Attempt& attempt) {
    // This can draw a range and store it, so even a mere question may write to the preferences.
    int range = LevelRange();
    bool hasCoolDown = CoolDownMinutes() > 0;
    if (!hasCoolDown && range < 1) return false;
    auto record = LocalProtectionData();
    if (!record || attempt.Equals(record->LastProtectedAttempt)) return true;
    return (hasCoolDown && now >= record->ProtectionAvailabilityTime) ||
           (range > 0 && IsLevelRangeRequirementMet(record->LastProtectedAttempt, range));
}

bool GeneralWinStreakProtectionAvailabilityHandler::TryTriggerProtection(int64_t now, const Attempt& attempt) {
    if (!CrashProtectionAvailabilityHandler::TryTriggerProtection(now, attempt)) return false;
    // Has to follow the base call, which records the attempt: the new range is seeded with the
    // level of that record.
    DrawLevelRange();
    return true;
}

// -1 stands for a range that was not drawn yet, which happens before the first use.
int GeneralWinStreakProtectionAvailabilityHandler::LevelRange() {
    int stored = m_userPrefs->GetInt(LEVEL_RANGE_KEY, -1);
    return stored == -1 ? DrawLevelRange() : stored;
}

// The seed is the level protected last, so the same level and parameters give the same range
// again. The range is cut to the history size, since a longer one could not be checked: with a
// size of 8, a draw of 9 is stored as 8.
int GeneralWinStreakProtectionAvailabilityHandler::DrawLevelRange() {
    auto& parameters = *m_gameParameters->Data();
    auto last = LastProtectedAttempt();
    Random random(static_cast<uint32_t>(last ? last->Level : INT32_MAX));
    // Leaves room for the + 1 below, which would overflow at INT32_MAX.
    int highest = std::min(parameters.GeneralWinStreakProtectionLevelRangeMax, INT32_MAX - 1);
    int range = std::min(random.Range(parameters.GeneralWinStreakProtectionLevelRangeMin, highest + 1),
                         parameters.levelHistorySize);
    m_userPrefs->SetInt(LEVEL_RANGE_KEY, range);
    return range;
}

bool GeneralWinStreakProtectionAvailabilityHandler::IsLevelRangeRequirementMet(const Attempt& protectedAttempt,
                                                                               int range) {
    // DrawLevelRange keeps to the history size, so this is reached when the parameter has shrunk
    // since the range was drawn.
    if (m_gameParameters->Data()->levelHistorySize < range) {
        LogWarning("[General WS protection] Level range is greater than the history size");
        return false;
    }
    // Records run from oldest to newest, and at least as many as the range must follow the
    // protected one. With 10 records and the protected one at index 4, the distance to the end is
    // 6, which meets a range of 5 but not of 6. A protected level that is no longer in the history
    // meets any range.
    auto history = m_statisticsStorage->GetAttemptsHistory(LevelHistoryScope::Shared);
    auto& records = history->LevelAttempts;
    auto found = std::ranges::find_if(records, [&](auto& record) {
        return record.Level == protectedAttempt.Level && record.MatchesMode(protectedAttempt.Mode());
    });
    return found == records.end() || records.end() - found > range;
}

// --- a purchase

bool PurchaseWSProtectionAvailabilityHandler::IsAvailable(int64_t, const Attempt& attempt) {
    if (!m_gameParameters->Data()->PurchaseProtectionEnabled) return false;
    if (auto record = LocalProtectionData(); record && attempt.Equals(record->LastProtectedAttempt)) return true;
    if (attempt.LevelQuitNormally || attempt.Completed) return false;
    // A purchase that was begun and not cancelled by the player counts like a finished one, as the
    // interruption may have come from the purchase itself.
    if (attempt.CorePurchaseCompleted || (attempt.CorePurchaseAttempted && !attempt.CorePurchaseCancelledManually))
        return true;
    // A purchase made outside the level covers just the next attempt. On the same level, one made
    // at attempt 3 covers attempt 4 (4 - 3 = 1) but not attempt 5; on another level the numbers
    // cannot be compared and are ignored.
    auto previous = GetPreviousAttempt();
    return previous && previous->MetaPurchaseCompleted &&
           (previous->Level != attempt.Level || attempt.Attempts - previous->MetaPurchaseCompletedAttemptNumber == 1);
}

bool PurchaseWSProtectionAvailabilityHandler::TryTriggerProtection(int64_t, const Attempt& attempt) {
    if (auto record = LocalProtectionData(); !record || !attempt.Equals(record->LastProtectedAttempt))
        Record(/*availabilityTime=*/0, attempt);
    return true;
}

// A level keeps one record for its repeated attempts, so an unfinished one with more than one
// attempt also stands for the previous try. Otherwise the previous attempt is the last but one
// record, if there are two.
std::optional<Attempt> PurchaseWSProtectionAvailabilityHandler::GetPreviousAttempt() {
    auto recent = m_statisticsStorage->GetMostRecentAttempt();
    if (recent && recent->Attempts > 1 && !recent->Completed) return recent;
    auto history = m_statisticsStorage->GetAttemptsHistory(LevelHistoryScope::Shared);
    auto& records = history->LevelAttempts;
    return records.size() < 2 ? std::nullopt : std::optional(records[records.size() - 2]);
}

}  // namespace game::events
