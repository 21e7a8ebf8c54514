/*
 * Turns each repair or wake-up into a line of text and records it twice: in full in a running log,
 * and in a shorter form in one of three sets that make up the summary. The log calls first look up
 * readable names through the template manager, then pass the finished line to a shared append
 * step. That step keeps the line whatever the device settings say; they decide only whether a
 * signal goes out as well.
 */
#include "core/rules/safeguard/LevelSafeguardLogger.h"

#include <fmt/format.h>

#include "core/level/root/TemplateManager.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/files/DeviceSettings.h"
#include "framework/data/ListExt.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::rules {

// With nothing stored on the device the default of 1 applies, so these entries are sent unless
// switched off.
bool LevelSafeguardLogger::DebugLogMissing() { return DeviceSettings::GetInt(DebugLogMissingPrefsKey, 1) == 1; }

void LevelSafeguardLogger::SetDebugLogMissing(bool on) { DeviceSettings::SetInt(DebugLogMissingPrefsKey, on); }

// The default of 0 means that wake-ups are logged but not sent until this is switched on.
bool LevelSafeguardLogger::DebugLogAwaken() { return DeviceSettings::GetInt(DebugLogAwakenPrefsKey, 0) == 1; }

void LevelSafeguardLogger::SetDebugLogAwaken(bool on) { DeviceSettings::SetInt(DebugLogAwakenPrefsKey, on); }

static std::string NameOf(const Ref<Entity>& original, const char* otherwise = "UNKNOWN") {
    return original ? original->Name() : otherwise;
}

// An empty guid skips the lookup. A guid that finds no template ends up with the same name.
std::string LevelSafeguardLogger::CollectorName(const std::string& guid) const {
    return NameOf(guid.empty() ? nullptr : m_templates->GetTemplateSceneObjectByGuid(guid), "Level Goal");
}

void LevelSafeguardLogger::Append(const std::string& entry, bool send) {
    m_logging += entry + "\n";
    if (send) Signals::Send(contracts::LevelSafeguardIssueLoggedEvent{"[Safeguard] " + entry});
}

void LevelSafeguardLogger::LogSafeguardMatchableIssue(int matchableIndex, const std::string& collectorGuid,
                                                      int amount) {
    auto color = data::ListExt::At(SpawnableSpawner::MatchableInfos(), matchableIndex).name;
    // Bubbles are counted without an out-of-reach figure, so -1 leaves that sentence out.
    LogSafeGuardMissingObjectIssue(color.empty() ? "RAINBOW" : color, collectorGuid, amount, /*outOfReach=*/-1);
}

void LevelSafeguardLogger::LogSafeguardObjectIssue(const std::string& objectGuid, const std::string& collectorGuid,
                                                   int amount, int outOfReach) {
    LogSafeGuardMissingObjectIssue(NameOf(m_templates->GetSpawnableTemplateSceneObjectByGuid(objectGuid)),
                                   collectorGuid, amount, outOfReach);
}

void LevelSafeguardLogger::LogSafeGuardMissingObjectIssue(const std::string& targetName,
                                                          const std::string& collectorGuid, int amount,
                                                          int outOfReach) {
    auto collector = CollectorName(collectorGuid);
    auto entry = fmt::format("{} for {} missing {}.", targetName, collector, amount);
    // Zero is still printed, as in "X for Level Goal missing 2. Found 0 out of reach."
    if (outOfReach >= 0) entry += fmt::format(" Found {} out of reach.", outOfReach);
    Append(entry, DebugLogMissing());
    // The amount is left out so that shortfalls of 2 and later 1 of the same item share one
    // summary line.
    m_collectorSummary.Add(collector + " missing " + targetName + ".");
}

void LevelSafeguardLogger::LogSafeguardMissingSpawnable(const std::string& objectGuid,
                                                        const std::string& collectorGuid) {
    auto name = NameOf(m_templates->GetTemplateSceneObjectByGuid(objectGuid)), collector = CollectorName(collectorGuid);
    Append("Cannot add spawnable version of " + name + " for " + collector + ".", DebugLogMissing());
    m_issueSummary.Add(collector + " missing " + name + " but it could not be added.");
}

void LevelSafeguardLogger::LogSafeguardObjectAsleepIssue(const std::string& objectGuid) {
    auto name = NameOf(m_templates->GetSpawnableTemplateSceneObjectByGuid(objectGuid));
    Append("Woke up " + name + " from sleeping.", DebugLogAwaken());
    m_nudgeSummary.Add(name + " was woken up.");
}

// Lines are grouped by set, shortages first and wake-ups last, so they do not follow the order of
// events.
std::string LevelSafeguardLogger::GetSafeguardIssueLogSummary() const {
    std::string text;
    for (auto* summary : {&m_collectorSummary, &m_issueSummary, &m_nudgeSummary})
        for (auto& line : summary->Items()) text += line + "\n";
    return text;
}

}  // namespace game::rules
