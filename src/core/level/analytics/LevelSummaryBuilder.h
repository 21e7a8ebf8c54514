// LevelSummaryBuilder gathers the values of one "level_summary" event from the open level.
#pragma once
#include "engine/core/Container.h"
#include "foundation/records/Levels.h"
#include "foundation/records/enums/StatisticEnums.h"
#include "shared/Forward.h"
#include "shared/contracts/Parameters.h"

namespace game::bases {
class PowerupAdviceManagerBase;
}

namespace game::contracts {
class IPhotoshootAnalytics;
class IWinStreakForCore;
}  // namespace game::contracts

namespace game::level {

class CoreManager;
class OutOfMovesFlow;
class PreLevelChoice;
class TevikLevel;

ENUM(SummaryType, full, limited)  // A limited summary belongs to an attempt that has not ended yet.

struct LevelStartDetails {
    int adButtonBoosterSeen = 0, adButtonBoosterUsed = 0;  // Each is a PreLevelBoosterID; 0 means none.
    float loadTime = 0;                                    // In seconds.
};

class LevelSummaryBuilder {
public:
    LevelSummaryBuilder(Ref<TevikLevel> level, const LevelStartDetails& start);

    contracts::Parameters Build(records::SummaryTrigger trigger, SummaryType type);

private:
    void AddLevel();
    void AddGoals();
    void AddMoves();
    void AddMatches();
    void AddBoosters();
    void AddPreLevelBoosters();
    void AddLeague();
    void AddPhotoshoot();
    void AddChainsAndStreak();
    void AddFrameRate();
    void AddFinalResults();
    void MergeOtherSources();
    void AddLevelHelpers();
    void AddAttempt();
    void AddEventTokens();

    bool IsVanillaAttempt() const;
    int CountInView(const records::LevelGoalsData::SingleGoal& goal) const;
    int Stat(records::StatType first, int offset = 0) const;  // Statistics of one group have consecutive numbers.
    int ReliefMoves() const;

    // The first value of a key stays; only Merge replaces values.
    void Add(const std::string& key, const std::string& text) { m_summary.TryAdd(key, text); }

    void Add(const std::string& key, int number) { Add(key, std::to_string(number)); }  // A bool gives 1 or 0.

    void Merge(const contracts::Parameters& values);

    Inject<CoreManager> m_coreManager;
    Inject<OutOfMovesFlow> m_outOfMoves;
    Inject<PreLevelChoice> m_preLevelChoice;
    Inject<contracts::IWinStreakForCore> m_winStreak;
    Inject<analytics::AnalyticsManager> m_analyticsManager;
    Inject<contracts::IEventTokenInfoProvider> m_eventTokenInfoProvider;
    Inject<contracts::IPhotoshootAnalytics> m_photoshoot;
    Inject<contracts::IPlayerStatistics> m_playerStatistics;
    Inject<contracts::ILeaguesDataProvider> m_leaguesDataProvider;
    Inject<contracts::IBrandedSpellManager> m_brandedSpellManager;
    Inject<contracts::ICoreModifiersManagerForCore> m_coreModifiersManager;
    Inject<bases::PowerupAdviceManagerBase> m_powerupAdviceManager;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::ITrustedTimeProvider> m_timeProvider;

    Ref<TevikLevel> m_level;
    LevelStartDetails m_start;
    std::vector<Ref<records::TokenInfo>> m_tokens;
    contracts::Parameters m_summary;
};

}  // namespace game::level
