// Keeps the histories of attempts at levels in the player's preferences, and mirrors the newest attempt and that of the
// last reset of the win streak to the server.
#pragma once
#include "engine/core/Container.h"
#include "foundation/records/GameModes.h"
#include "shared/Forward.h"
#include "shared/bases/AttemptsHistory.h"
#include "shared/contracts/IPlayerStatistics.h"

namespace game::contracts {
struct ActiveGameModeChangedSignal;
}  // namespace game::contracts

namespace game::events {

// Returns nothing for an empty text or a null. A text that cannot be read is logged and counts as absent, too.
template <class T> std::optional<T> ReadStoredRecord(const std::string& text, const std::string& failure) {
    try {
        if (text.empty() || text == "null") return {};
        return FromJson<T>(text);
    } catch (const std::exception& e) {
        LogError(failure + ": " + e.what());
        return {};
    }
}

class LevelAttemptsStatisticsStorage : public Object,
                                       public contracts::ILevelAttemptsStatisticsStorage,
                                       public IInitialize,
                                       public IDisposable {
public:
    using Attempt = records::LevelAttemptData;
    using History = Ref<bases::AttemptsHistory>;
    using Scope = records::LevelHistoryScope;

    void Initialize() override;
    void Dispose() override;

    History AttemptsHistory() override { return GetAttemptsHistory(m_activeScope); }

    void SaveAttemptsHistory() override { SaveAttemptsHistory(m_activeScope); }

    History GetAttemptsHistory(Scope scope) override;
    void SaveAttemptsHistory(Scope scope) override;
    void ResetConsecutiveLevelsCompleted() override;
    void UpdateSessionCompletedLevels() override;

    std::optional<Attempt> GetMostRecentAttempt() override;
    std::optional<Attempt> LastAttemptRemote() override;
    std::optional<Attempt> LastResetRemoteAttempt() override;
    void UpdateLastResetRemoteAttempt(const Attempt& lastResetAttempt) override;

private:
    struct PlayerRecords {  // Each is read when it is first needed.
        std::string userId;
        std::map<std::string, History> histories;  // They are found by their keys in the preferences.
        std::map<std::string, std::optional<Attempt>> remoteAttempts;
    };

    PlayerRecords& Records();  // The records are dropped when the player changes.
    std::string KeyOf(Scope scope) const;
    std::optional<Attempt> ReadRemote(const std::string& key);
    void WriteRemote(const std::string& key, const Attempt& attempt);
    void SaveLoadedAttemptsHistories();
    void OnActiveGameModeChanged(contracts::ActiveGameModeChangedSignal& signal);

    Scope m_activeScope = Scope::Shared;
    records::LevelType m_activeMode = records::LevelType::Saga;
    PlayerRecords m_records;
    Token m_modeChanged;
    Ref<IDisposable> m_beforeReset;
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<contracts::IUserData> m_userData;
};

}  // namespace game::events
