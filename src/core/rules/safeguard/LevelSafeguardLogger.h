// LevelSafeguardLogger records what the safeguard did, for the level summary and for a developer's log view.
#pragma once
#include <string>

#include "engine/core/OrderedMap.h"

namespace game::level {
class TemplateManager;
}

namespace game::rules {

class LevelSafeguardLogger {
public:
    static constexpr auto DebugLogAwakenPrefsKey = "DebugLogAwaken", DebugLogMissingPrefsKey = "DebugLogMissing";

    // These device settings decide which entries are also sent as a LevelSafeguardIssueLoggedEvent.
    static bool DebugLogMissing();
    static void SetDebugLogMissing(bool on);
    static bool DebugLogAwaken();
    static void SetDebugLogAwaken(bool on);

    explicit LevelSafeguardLogger(Ref<level::TemplateManager> templates) : m_templates(std::move(templates)) {}

    // An empty collector guid means the level's goals.
    void LogSafeguardMatchableIssue(int matchableIndex, const std::string& collectorGuid, int amount);
    void LogSafeguardObjectIssue(const std::string& objectGuid, const std::string& collectorGuid, int amount,
                                 int outOfReach);
    void LogSafeGuardMissingObjectIssue(const std::string& targetName, const std::string& collectorGuid, int amount,
                                        int outOfReach);
    void LogSafeguardMissingSpawnable(const std::string& objectGuid, const std::string& collectorGuid);
    void LogSafeguardObjectAsleepIssue(const std::string& objectGuid);

    const std::string& GetSafeguardIssueLog() const { return m_logging; }

    std::string GetSafeguardIssueLogSummary() const;

private:
    void Append(const std::string& entry, bool send);
    std::string CollectorName(const std::string& guid) const;

    Ref<level::TemplateManager> m_templates;
    std::string m_logging;
    OrderedSet<std::string> m_collectorSummary, m_issueSummary, m_nudgeSummary;
};

}  // namespace game::rules
