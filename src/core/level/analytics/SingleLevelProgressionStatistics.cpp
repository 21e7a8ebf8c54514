/*
 * Measures how much of a level's work is done, as shares of what was left at the start, and turns
 * those shares into analytics parameters. Init stores the level and its starting amounts, and from
 * then on each threshold signal makes TakeSnapshot append what is left. The length of that list
 * serves as the counter, so one more snapshot moves both the current and the next threshold on.
 * The summary compares the start with the snapshots and with a fresh count. Init has to come
 * before any count, because the count reads the stored level.
 */
#include "core/level/analytics/SingleLevelProgressionStatistics.h"

#include <fmt/format.h>

#include "core/level/root/TevikLevel.h"
#include "core/rules/goals/LevelGoals.h"
#include "engine/core/Game.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::level {

namespace {
// The step between two thresholds follows from the first number: ten snapshots give steps of 10%
// of the moves.
constexpr std::size_t SNAPSHOT_COUNT = 10, MOST_PURCHASES_REPORTED = 4;

// The pointer to a member lets one loop treat the three amounts alike, so a new measure needs just
// a new row in the table.
struct Measure {
    int RemainingWork::* amount;
    const char *analyticsKey, *debugName;
};

// In the order of CompletionMetrics, from LevelGoals on.
constexpr Measure MEASURES[] = {{&RemainingWork::goals, "objective_cleared", "Goals"},
                                {&RemainingWork::progress, "level_progress", "Progress"},
                                {&RemainingWork::hp, "hp_cleared", "HP"}};

// Without the cast this would be a division of integers, and 3 / 10 would give 0 instead of 0.3.
float ShareOfMoves(std::size_t snapshots) { return static_cast<float>(snapshots) / SNAPSHOT_COUNT; }

// With 40 to do at the start and 10 left, the share is 30 / 40 = 0.75.
float ShareDone(const Measure& measure, const RemainingWork& initial, const RemainingWork& left) {
    int all = initial.*measure.amount;
    return all > 0 ? static_cast<float>(all - left.*measure.amount) / static_cast<float>(all) : 0;
}

// The margin keeps a share such as 53 / 100, which a float holds as 0.52999997, from being reported as 52.
std::string Percent(float share) { return std::to_string(static_cast<int>(std::floor(share * 100.0 + 1e-4))); }
}  // namespace

void SingleLevelProgressionStatistics::Init(const Ref<TevikLevel>& level) {
    m_tevikLevel = level;
    m_movesUsedPerGoal.assign(level->LevelGoals()->Data()->Goals.size(), 0);
    m_snapshots.clear();
    // A repeated call gets no further, so m_initial keeps the amounts of the first call.
    if (std::exchange(m_isInit, true)) return;
    // Without the parameters the metrics count as disabled. Then m_initial stays at 0, and
    // ShareDone answers 0 for each measure.
    m_completionMetricsEnabled = m_gameParameters && m_gameParameters->Data()->enableLevelCompletionMetrics;
    if (!m_completionMetricsEnabled) return;
    m_initial = GetRemainingCompletionValues();
    m_thresholdSubscription = Signals::Connect<contracts::MovesThresholdReachedEvent>([this] { TakeSnapshot(); });
}

void SingleLevelProgressionStatistics::Reset() { m_thresholdSubscription.Dispose(); }

void SingleLevelProgressionStatistics::TakeSnapshot() {
    if (m_snapshots.size() < SNAPSHOT_COUNT) m_snapshots.push_back(GetRemainingCompletionValues());
}

// After three snapshots the next threshold is 0.4, while the current one is 0.3.
float SingleLevelProgressionStatistics::NextMovesPercentageThreshold() const {
    return m_snapshots.size() < SNAPSHOT_COUNT ? ShareOfMoves(m_snapshots.size() + 1) : -1;
}

float SingleLevelProgressionStatistics::CurrentMovesPercentageThreshold() const {
    return ShareOfMoves(m_snapshots.size());
}

void SingleLevelProgressionStatistics::OnGoalCompleted(int goalIndex, int movesAmount) {
    // A negative index turns into a huge unsigned number, so this one comparison rejects it, too.
    if (auto index = static_cast<std::size_t>(goalIndex); index < m_movesUsedPerGoal.size())
        m_movesUsedPerGoal[index] = movesAmount;
}

void SingleLevelProgressionStatistics::AddGoalsCompletedAtExtraMoves(records::MoveEventSource source,
                                                                     float goalsCompleted) {
    using enum records::MoveEventSource;
    if (!m_isInit) return;
    // Each purchase is kept in its order, but a video ad overwrites the value of the one before
    // it.
    if (source == Purchase || source == Offer) m_goalsCompletedAtExtraMovesPurchase.push_back(goalsCompleted);
    if (source == VideoAd) m_goalsCompletedAtExtraMovesVideoAd = goalsCompleted;
}

RemainingWork SingleLevelProgressionStatistics::GetRemainingCompletionValues() {
    return RemainingWork::Of(*m_tevikLevel);
}

float SingleLevelProgressionStatistics::GetCompletionPercentage(CompletionMetrics metric) {
    if (metric == CompletionMetrics::None) return 0;
    // None has no row in the table, which is why the index is one less than the value of the
    // metric.
    return ShareDone(MEASURES[Bits(metric) - 1], m_initial, GetRemainingCompletionValues());
}

std::string SingleLevelProgressionStatistics::GetCompletionPercentageString(CompletionMetrics metric) {
    return Percent(GetCompletionPercentage(metric));
}

contracts::Parameters SingleLevelProgressionStatistics::GetLevelSummaryAnalytics() {
    contracts::Parameters parameters;
    auto& purchases = m_goalsCompletedAtExtraMovesPurchase;
    for (std::size_t i = 0; i < std::min(purchases.size(), MOST_PURCHASES_REPORTED); ++i)
        parameters.Add(fmt::format("objective_cleared_extra_moves_{}", i + 1), Percent(purchases[i]));
    if (m_goalsCompletedAtExtraMovesVideoAd > 0)
        parameters.Add("objective_cleared_extra_moves_videoad", Percent(m_goalsCompletedAtExtraMovesVideoAd));

    // The key ends in the share of the moves, so the first snapshot is reported under
    // objective_cleared_10.
    for (std::size_t i = 0; i < m_snapshots.size(); ++i)
        for (auto& measure : MEASURES)
            parameters.Add(fmt::format("{}_{}", measure.analyticsKey, Percent(ShareOfMoves(i + 1))),
                           Percent(ShareDone(measure, m_initial, m_snapshots[i])));

    auto now = GetRemainingCompletionValues();
    for (auto& measure : MEASURES) parameters.Add(measure.analyticsKey, Percent(ShareDone(measure, m_initial, now)));
    return parameters;
}

std::string SingleLevelProgressionStatistics::GetLevelDebugInfo() const {
    if (!m_completionMetricsEnabled) return "Level completion metrics DISABLED on Game Parameters";
    auto& left = m_snapshots.empty() ? m_initial : m_snapshots.back();
    std::string text;
    for (auto& measure : MEASURES) {
        int all = m_initial.*measure.amount;
        // This share is rounded to the nearest percent, unlike in the analytics: 2 / 3 shows as 67
        // here and as 66 there.
        text += fmt::format("{} at {}% moves: {} / {} ({}%)\n", measure.debugName,
                            Percent(CurrentMovesPercentageThreshold()), all - left.*measure.amount, all,
                            std::lrint(ShareDone(measure, m_initial, left) * 100));
    }
    return text;
}

static void InstallProgressionStatistics(Container& c) {
    using Statistics = SingleLevelProgressionStatistics;
    c.Instance(Factory<Statistics>::Make([&c] { return c.Create<Statistics>(); }));
}

INSTALLER("CoreLevel", InstallProgressionStatistics);

}  // namespace game::level
