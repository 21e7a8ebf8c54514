/*
 * Collects the state of a level, the player's statistics and several optional sources into one
 * flat set of keys and texts. Build runs the steps in a fixed order, each writing to the shared
 * m_summary, and then hands the set over. Since Add never overwrites and Merge does, that order
 * decides which source wins when a key occurs twice. Groups of related counters are read through
 * Stat by their distance from the first one. The steps use the level's goals and boosters without
 * a null test, so the caller must check them first, as LevelSummaryAnalyticsHandler::Build does.
 */
#include "core/level/analytics/LevelSummaryBuilder.h"

#include <fmt/format.h>

#include "core/boosters/Booster.h"
#include "core/boosters/BoosterManager.h"
#include "core/boosters/powerups/PowerUpManager.h"
#include "core/level/analytics/PlusMovesTotal.h"
#include "core/level/analytics/SingleLevelProgressionStatistics.h"
#include "core/level/facade/CoreManager.h"
#include "core/level/facade/OutOfMovesFlow.h"
#include "core/level/facade/PreLevelChoice.h"
#include "core/objects/LevelObject.h"
#include "core/objects/Matchable.h"
#include "core/objects/TrappedMatchable.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/goals/IngameAffirmationController.h"
#include "core/rules/goals/LevelGoals.h"
#include "core/rules/moves/MoveCountAssistants.h"
#include "core/rules/safeguard/LevelSafeguard.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "core/rules/stability/StuckPrevention.h"
#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "foundation/records/GameModes.h"
#include "foundation/records/Tokens.h"
#include "framework/data/DictionaryHelper.h"
#include "shared/analytics/AnalyticsManager.h"
#include "shared/analytics/AnalyticsText.h"
#include "shared/bases/AttemptsHistory.h"
#include "shared/bases/PowerupAdviceManagerBase.h"
#include "shared/contracts/IAnalyticsSources.h"
#include "shared/contracts/IBoosters.h"
#include "shared/contracts/IEvent.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/IEventServices.h"
#include "shared/contracts/IEventTokens.h"
#include "shared/contracts/ILevelServices.h"
#include "shared/contracts/IPerformance.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/IWinStreak.h"
#include "shared/contracts/LoadedLevelInfo.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/services/LevelHelpers.h"

namespace game::level {

using analytics::Text;
using fmt::format;
using records::StatType;

// Returns a service that only the level's scene binds, or null.
template <class T> static Ref<T> SceneService(const TevikLevel& level) {
    return level.Owner()->GetScene()->Services()->TryResolve<T>();
}

// The initializer of m_tokens uses two injected members. They are ready by then only because the
// class declares them before m_tokens, so that order must stay.
LevelSummaryBuilder::LevelSummaryBuilder(Ref<TevikLevel> level, const LevelStartDetails& start)
    : m_level(std::move(level)),
      m_start(start),
      m_tokens(m_eventTokenInfoProvider->GetTokenEarnedData(m_playerStatistics)) {}

// A key added before MergeOtherSources can still be replaced by a merged source, while a key added
// after it only fills a gap. Moving a step across that call can therefore change the reported
// value.
contracts::Parameters LevelSummaryBuilder::Build(records::SummaryTrigger trigger, SummaryType type) {
    AddLevel();
    AddGoals();
    AddMoves();
    AddMatches();
    AddBoosters();
    AddPreLevelBoosters();
    AddLeague();
    AddPhotoshoot();
    AddChainsAndStreak();
    AddFrameRate();
    // These values describe a finished attempt, so a limited summary goes without them.
    if (type == SummaryType::full) AddFinalResults();
    MergeOtherSources();
    AddLevelHelpers();
    AddAttempt();
    Add("summary_trigger", ToString(trigger));
    Add("summary_type", ToString(type));
    Add("summary_creation_time", Text(m_timeProvider->GetTime()));
    AddEventTokens();
    // The exchange leaves m_summary empty. Otherwise a second Build on the same object would keep
    // the old values, because Add does not overwrite.
    return std::exchange(m_summary, {});
}

void LevelSummaryBuilder::Merge(const contracts::Parameters& values) {
    data::DictionaryHelper::MergeDictionary(m_summary, values);
}

// The offset is added to the number of the enum value, so Stat(Match2Count, 3) reads the third
// counter after Match2Count. Inserting or reordering values inside such a group would silently
// shift the results.
int LevelSummaryBuilder::Stat(StatType first, int offset) const {
    return m_playerStatistics->GetStatCount(static_cast<StatType>(Bits(first) + offset), /*isTotalStat=*/false);
}

// The count is read only once the core level is loaded; before that it is reported as 0.
int LevelSummaryBuilder::ReliefMoves() const {
    return m_coreManager->CoreLevelLoaded() ? m_coreManager->ReliefMovesAdded() : 0;
}

void LevelSummaryBuilder::AddLevel() {
    // Without cached level info the default object is used, and its empty tag and version are
    // reported as "none".
    auto info = m_analyticsManager->GetCachedCurrentLevelInfo().value_or(contracts::CurrentLevelInfo());
    Add("level_name", m_analyticsManager->GetLastLoadedLevelPath());
    Add("level_tag", info.LevelTag.empty() ? "none" : info.LevelTag);
    Add("level_version", info.LevelVersion.empty() ? "none" : info.LevelVersion);
    Add("vanilla_attempt", IsVanillaAttempt());
    Add("origin_screen", ToString(m_coreManager->OriginScreen()));
    Add("exit_screen", ToString(m_coreManager->ExitScreen()));
    Add("difficulty_label", m_level->LevelGoals()->Data()->GetAnalyticsDifficultyLabel());
    Add("difficulty_target", m_level->LevelGoals()->Data()->Difficulty);
}

// An attempt is "vanilla" when nothing helped the player.
bool LevelSummaryBuilder::IsVanillaAttempt() const {
    // Four consecutive power-up counters are tested here, although AddMoves reports only the first
    // three.
    for (int i : {0, 1, 2, 3})
        if (Stat(StatType::PowerUp1Used, i) > 0) return false;
    for (int i : {0, 1, 2})
        if (m_preLevelChoice->PreLevelBoosterUsed(i)) return false;
    // A negative number of relief moves does not count as help, so it leaves the attempt vanilla.
    return Stat(StatType::MovesAcquired) < 1 && ReliefMoves() <= 0 &&
           !m_coreModifiersManager->AnyModifierAffectedDuringLevel();
}

void LevelSummaryBuilder::AddGoals() {
    int number = 0;
    for (auto& goal : m_level->LevelGoals()->Progress()->Goals()) {
        ++number;
        Add(format("goal_type_{}", number), goal->GetAnalyticName());
        Add(format("goal_target_{}", number), goal->OriginalAmount);
        // Amount is what is still to be collected, so a goal of 20 with 5 left reports 15 done.
        Add(format("goal_done_{}", number), goal->OriginalAmount - goal->Amount);
        Add(format("goal_{}_items_on_screen", number), CountInView(*goal));
    }
}

// Counts the distinct active objects in the camera's view that would count towards the goal.
// Placed objects and the spawner's objects are visited in turn, and the set of ids keeps an object
// found in both from counting twice.
int LevelSummaryBuilder::CountInView(const records::LevelGoalsData::SingleGoal& goal) const {
    auto counts = [&](const Entity& object, const std::string& templateGuid) {
        // Goals for matchables compare color indexes; other goals compare template guids and leave
        // it to the level to say which guids are equivalent.
        if (goal.Target != records::LevelGoalsData::GoalTarget::Matchable)
            return m_level->CountsAsSame(goal.TargetGuid, templateGuid);
        // The trapped component is asked first and its answer is final, so an object that has one
        // is never judged by its own Matchable index.
        if (auto trapped = object.Find<objects::TrappedMatchable>()) return trapped->GetMatchIndex() == goal.TargetId;
        auto bubble = object.Find<objects::Matchable>();
        return bubble && bubble->Index() == goal.TargetId;
    };
    std::set<int> found;  // An object can be both placed and known to the spawner.
    auto visit = [&](const Ref<Entity>& object, const std::string& templateGuid) {
        if (object->IsActive() && counts(*object, templateGuid) && m_level->LevelCamera()->IsInView(object))
            found.insert(object->Id());
    };
    for (auto& [id, placed] : m_level->LevelObjectInstances())
        if (placed) visit(placed->Owner(), placed->Data().TemplateGuid);
    for (auto& spawned : m_level->Spawner()->GetAllSpawnables())
        if (spawned) visit(spawned->Owner(), spawned->TemplateGuid);
    return static_cast<int>(found.size());
}

void LevelSummaryBuilder::AddMoves() {
    // These keys map one to one to a counter. Values that need a calculation or another source are
    // added separately below.
    static constexpr std::pair<const char*, StatType> COUNTS[] = {
        {"moves_used", StatType::MovesUsed},
        {"movesplus5_used", StatType::Plus5MovesAcquired},
        {"movesplus3_used", StatType::Plus3MovesAcquired},
        {"moves_modified_iap", StatType::MovesAddedIAP},
        {"moves_modified_coins", StatType::MovesAddedCoins},
        {"moves_modified_ads", StatType::MovesAddedAds},
        {"moves_modified_medallion", StatType::MovesAddedMedallion},
        {"powerup_1_used", StatType::PowerUp1Used},
        {"powerup_2_used", StatType::PowerUp2Used},
        {"powerup_3_used", StatType::PowerUp3Used},
    };
    auto& goals = *m_level->LevelGoals();
    Add("relief_moves_delta", ReliefMoves());
    Add("moves_limit", goals.Data()->MovesAmount);
    Add("moves_limit_superbomb", goals.Data()->SuperBombMovesAmount);
    Add("moves_limit_adjusted", goals.Progress()->InitialMovesAmount());
    // The assistant exists only in some scenes. It receives m_summary itself, so its entries go
    // through neither Add nor Merge.
    if (auto assistant = SceneService<rules::LevelGoalsWinStreakMoveCountAssistant>(*m_level))
        assistant->AppendWinStreakMoveCountInfo(m_summary);
    Add("moves_modified", m_coreManager->GetMovesModified());
    Add("moves_left", goals.Progress()->MovesLeft());
    for (auto [key, stat] : COUNTS) Add(key, Stat(stat));
    Add("movesplus5_improved", Stat(StatType::BonusMovesShown) >= 1);
    // The result is dereferenced without a test, so PlusMovesTotal must be bound in the scene of
    // each level that is summarized.
    Add("moves_medallion", SceneService<PlusMovesTotal>(*m_level)->TotalPossibleMovesGiven);
    Add("extra_moves_amount", m_outOfMoves->GetPlusMovesAmount());
}

void LevelSummaryBuilder::AddMatches() {
    // Size 2 reads offset 0 and size 9 reads offset 7. Larger matches share the single counter
    // added after the loop.
    for (int size = 2; size <= 9; ++size) Add(format("match_{}_count", size), Stat(StatType::Match2Count, size - 2));
    Add("match_10_plus_count", Stat(StatType::Match10Count));
    int collected = 0;
    // The six ball counters must be consecutive, as one is read for each color from 0 to 5.
    for (int color = 0; color < 6; ++color) collected += Stat(StatType::BallCollected1, color);
    Add("matchables_collected", collected);
}

void LevelSummaryBuilder::AddBoosters() {
    using enum records::BirdType;
    auto& manager = *m_level->Boosters();
    // The offset runs on across birds and sizes: Rusk takes 0 to 2, Quillo 3 to 5 and Gusk 6 to 8,
    // so a medium Quillo reads offset 4. The order of both loops must match the order of the
    // statistics.
    int offset = 0;
    for (auto bird : {Rusk, Quillo, Gusk}) {
        std::string name = ToLower(ToString(bird));
        for (char size : {'s', 'm', 'l'}) {
            Add(format("spawn_{}_{}", name, size), Stat(StatType::Booster1SpawnedS, offset));
            // The offset moves on only here, after the spawn and use counters of the same bird and
            // size have both been read with it.
            Add(format("use_{}_{}", name, size), Stat(StatType::Booster1BlownS, offset++));
        }
        auto isInView = [&](auto& booster) {
            return booster && booster->GetBirdType() == bird && m_level->LevelCamera()->IsInView(booster->Owner());
        };
        Add(name + "_boosters_on_screen", static_cast<int>(std::ranges::count_if(manager.Boosters(), isInView)));
    }
    Add("spawn_boosters_left", manager.BoosterCount());
    Add("max_spawn_combo", manager.MaxBoosterCombo());
}

void LevelSummaryBuilder::AddPreLevelBoosters() {
    // The choice counts boosters from 0 and the keys count from 1, so booster 0 is reported as
    // pre_booster_1_used.
    for (int i : {0, 1, 2}) Add(format("pre_booster_{}_used", i + 1), m_preLevelChoice->PreLevelBoosterUsed(i));
    Add("pre_booster_ad_button_used", m_start.adButtonBoosterUsed);
    Add("pre_booster_ad_button_seen", m_start.adButtonBoosterSeen);
    int branded = m_brandedSpellManager->GetSpawnedBoostersCount();
    Add("branded_pre_booster_ad_active", branded > 0);
    Add("branded_pre_booster_spawned", branded);
    Add("branded_pre_booster_campaign", branded > 0 ? m_brandedSpellManager->GetCampaignName() : "");
}

// The position is reported in any case. The score and its breakdown are left out, not set to 0,
// when no token belongs to the league's event or the token has no scores.
void LevelSummaryBuilder::AddLeague() {
    Add("league_leaderboard_position", m_leaguesDataProvider->GetLeaderboardCurrentPosition());
    auto league = m_leaguesDataProvider->PlimvaleEvent();
    std::string name = league ? league->Configuration() : "";
    auto token = std::ranges::find_if(m_tokens, [&](auto& t) { return t->RawEventName == name; });
    if (token == m_tokens.end() || (*token)->LeaguesScores.empty()) return;
    int sum = 0;
    Json scores;
    // The total and the breakdown come from the same entries, so two sources with 3 and 4 points
    // give a score of 7 and a JSON object with both parts.
    for (auto [source, score] : (*token)->LeaguesScores) {
        sum += score;
        scores.Set(ToString(source), score);
    }
    Add("league_score", sum);
    Add("league_tokens", scores.Write());
}

void LevelSummaryBuilder::AddPhotoshoot() {
    auto photoshoot = m_photoshoot->GetPhotoshoot();
    if (!photoshoot) return;
    // The limit holds how many tokens may still be spawned. With a cap of 10 and 4 left, 6 were
    // spawned; if no limit is found, 0 is reported.
    int* left = m_level->SpawnDefinitions()->CurrentSessionSpawnData()->FindLimit(photoshoot->SpawnGuid);
    Add("photoshoot_tokens_spawned", left ? photoshoot->CappedTotalCount - *left : 0);
    Add("photoshoot_tokens_collected", Stat(StatType::EventCollectableDestroyed0));
}

void LevelSummaryBuilder::AddChainsAndStreak() {
    Add("chain_reactions_amount", m_playerStatistics->GetFlockFrenzyMadeChainCount());
    Add("chain_reactions_longest", m_playerStatistics->GetFlockFrenzyLongestChain());

    auto& winStreak = *m_winStreak;
    // Only one of the two is filled, depending on the kind of win streak. The other stays 0 and is
    // still reported, so the keys are the same in both cases.
    int hatchlings = 0, streak = 0;
    if (winStreak.GetWinStreakType() == contracts::WinStreakType::HatchlingWinStreak)
        for (auto& spawn : winStreak.GetBoosterSpawnData()) hatchlings += spawn.BoosterCount;
    else
        streak = winStreak.GetStreak(/*limitToEventBoosterAmount=*/true);
    Add("hatchlings_spawned", hatchlings);
    // The steps are cumulative: a streak of 2 gives 1, 1 and 0.
    for (int step : {1, 2, 3}) Add(format("pre_booster_streak_{}_used", step), streak >= step);
}

void LevelSummaryBuilder::AddFrameRate() {
    auto& monitor = *m_level->PerformanceMonitor();
    Add("avg_fps", Text(monitor.AverageFps(), 2));
    Add("median_fps", Text(monitor.MedianFps(), 2));
    Add("max_fps", Text(monitor.MaxFps(), 2));
    Add("min_fps", Text(monitor.MinFps(), 2));
    Add("slow_frames_50ms", monitor.SlowFrames50ms());
    Add("slow_frames_100ms", monitor.SlowFrames100ms());
    Add("slow_frames_200ms", monitor.SlowFrames200ms());
}

void LevelSummaryBuilder::AddFinalResults() {
    constexpr std::size_t MOST_LAUNCHES_REPORTED = 5;
    auto reward = m_coreManager->GetRewardGoal();
    Add("bonus_level_gold_spawned", Stat(StatType::CoinNuggetSpawned));
    Add("bonus_level_gold_collected", reward ? reward->Amount : 0);
    Add("bonus_level_coins_won", m_coreManager->GetCollectedRoundedRewardCount(reward));

    // A level without power-ups gives an empty list, which reports 0 launches and no move keys.
    auto launches = m_level->PowerUps() ? m_level->PowerUps()->ActivatedChargedBoosterTurns() : std::vector<int>();
    Add("chargeable_booster_launched", static_cast<int>(launches.size()));
    // The number of launches above is the full one, but only the first five get their own key.
    // Seven launches report 7 and chargeable_booster_moves_1 to chargeable_booster_moves_5.
    for (std::size_t i = 0; i < std::min(launches.size(), MOST_LAUNCHES_REPORTED); ++i)
        Add(format("chargeable_booster_moves_{}", i + 1), launches[i]);
    Merge(m_level->Data()->GetLevelDataAnalytics());
}

// If two of these sources use the same key, the one merged later wins. The last three are optional
// and are skipped when null.
void LevelSummaryBuilder::MergeOtherSources() {
    auto& goals = *m_level->LevelGoals();
    Merge(m_coreModifiersManager->GetLevelSummaryAnalytics());
    if (auto& progression = goals.CompletionStats()) Merge(progression->GetLevelSummaryAnalytics());
    if (auto offers = m_playerStatistics->ExtraMovesScreenStats()) Merge(offers->GetLevelEndAnalytics());
    if (auto& praise = goals.IngameAffirmationController()) Merge(praise->GetLevelEndAnalytics());
}

void LevelSummaryBuilder::AddLevelHelpers() {
    if (auto& safeguard = m_level->Safeguard()) {
        Add("safeguard_issues", safeguard->GetSafeguardIssueLog());
        Add("safeguard_issues_summary", safeguard->GetSafeguardIssueLogSummary());
    }
    // The provider must be bound in the level's scene; only its tracker may be null, and then
    // bad_moves is missing rather than 0.
    if (auto moves = SceneService<services::MovesQualityProvider>(*m_level)->MoveQualityTracker())
        Add("bad_moves", moves->GetLevelEndBadMoveCount());
    if (auto& stuck = m_level->StuckObjectTracker()) Merge(stuck->GetLevelSummaryAnalytics());
}

void LevelSummaryBuilder::AddAttempt() {
    auto history = m_playerStatistics->GetAttemptsHistory(records::LevelHistoryScope::Shared);
    Add("consecutive_levels_completed", history->LevelsCompletedConsecutive);
    Add("consecutive_levels_completed_at_level_start", m_coreManager->ConsecutiveWinsAtLevelStart());
    Add("locks_opened", Stat(StatType::LocksOpen));
    Add("out_of_moves_screens_seen", m_outOfMoves->CountOOMSeenThisAttempt());
    Add("pinches", m_outOfMoves->CountPinchesThisAttempt());
    // A time of 2.5 seconds gives 2 and 3.5 gives 4, in the default rounding mode.
    Add("time_spent", static_cast<int>(std::lrint(m_level->LevelTime())));  // Halves go to the even number.
    Add("load_time", Text(m_start.loadTime, 2));
    Add("powerup_reminder_shown", m_powerupAdviceManager->ShownInCurrentLevel());
    // This key carries the words True and False, unlike the other flags, which go through the
    // number overload as 1 or 0.
    Add("break_down_big_items",
        std::string(m_gameParameters->Data()->breakDownBigItemsWhenSceneClearing ? "True" : "False"));
}

void LevelSummaryBuilder::AddEventTokens() {
    OrderedMap<std::string, int> amounts;
    // When several tokens share an event name, the amount of the first one stays and the others
    // are ignored.
    for (auto& token : m_tokens) amounts.TryAdd(token->RawEventName, token->AnalyticsAmount);
    Add("event_tokens", ToJson(amounts));
}

}  // namespace game::level
