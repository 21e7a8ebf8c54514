// What CoreModifiersManager reports to analytics and to developers.
#include <fmt/format.h>

#include "engine/core/Game.h"
#include "shared/analytics/AnalyticsText.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/difficulty/CoreModifiersManager.h"

namespace game::difficulty {

using analytics::Text;
using contracts::Parameters;

// BoosterSizeModifier is tested by class because its width and gusk amounts are read through its
// own methods, not through TotalHelpAmount. The last branch takes whatever is left, so a new kind
// of modifier would be reported as a sequencer until it gets a branch of its own.
static void AddHelpAmounts(const Ref<CoreModifierBase>& modifier, Parameters& parameters) {
    if (auto size = modifier.As<BoosterSizeModifier>()) {
        parameters.Set("helper_booster_width_boosting", Text(size->CurrentHelpAmountWidth(), 2));
        parameters.Set("helper_booster_gusk_size", Text(size->CurrentHelpAmountGusk(), 2));
    } else if (modifier->ModifierType() == CoreModifierTypes::DynamicMoves) {
        parameters.Set("helper_dynamic_moves", Text(modifier->TotalHelpAmount(), 3));
    } else {
        parameters.Set("helper_dynamic_sequencer", Text(modifier->TotalHelpAmount(), 2));
    }
}

// Describes the player at any time, in a level or not. The names are sorted so that the same set
// of modifiers gives the same text in whatever order they were triggered: "b" and "a" become
// "a,b". With none active the text is empty.
void CoreModifiersManager::AddPlayerStateAnalytics(Json& parameters) {
    std::vector<std::string> names;
    for (auto& modifier : m_activeModifiers)
        if (!modifier->IsExpired()) names.push_back(modifier->ClassName());
    std::ranges::sort(names);
    parameters.Set("modifier_enabled", fmt::format("{}", fmt::join(names, ",")));
    // A filled applied list does not prove that a level is loaded, so both are checked before a
    // segment is reported.
    if (m_coreManager->IsTevikLevelLoaded() && AnyModifierAffectedDuringLevel())
        parameters.Set("difficulty_segment", DifficultySegment());
}

// Only modifiers triggered by FirstAttemptOOMMore count. The loop runs to the end, so the last
// match wins; without a match the result is empty.
std::string CoreModifiersManager::DifficultySegment() const {
    std::string segment;
    for (auto& modifier : m_appliedModifiersForAnalytics)
        if (modifier->TriggerType == TriggerTypes::FirstAttemptOOMMore)
            segment = Text(modifier->CurrentTargeting->DifficultyGroup);
    return segment;
}

// Without a loaded Tevik level the result has no entries at all. The try covers only the
// modifiers' part, so an Error there is logged and the colour count is still reported, next to
// whatever keys had been set before the throw.
Parameters CoreModifiersManager::GetLevelSummaryAnalytics() {
    Parameters parameters;
    if (!m_coreManager->IsTevikLevelLoaded()) return parameters;
    try {
        if (AnyModifierAffectedDuringLevel()) AddAppliedModifiers(parameters);
    } catch (const Error& e) { LogAppliedModifiers(std::string("Exception in analytics: ") + e.what()); }
    parameters.Set("total_colour_count", Text(m_coreManager->CurrentScreenMatchablesCount()));
    return parameters;
}

// Builds one text per key, with the modifiers in the same order in each, so that entries can be
// matched across keys. Two modifiers A and B with windows of 10 and 20 give "A : 10, B : 20" under
// level_window_size.
void CoreModifiersManager::AddAppliedModifiers(Parameters& parameters) const {
    // Limits the report to the first five applied modifiers; LogAppliedModifiers lists them all.
    constexpr std::size_t MOST_REPORTED = 5;
    auto& applied = m_appliedModifiersForAnalytics;
    // At most one modifier of each type is expected, so with three types a fourth entry is logged
    // as an error. The report is still built afterwards.
    if (auto kinds = EnumOf(CoreModifierTypes()).names.size(); applied.size() > kinds)
        LogAppliedModifiers(fmt::format(
            "There are {} listed as applied modifiers even though there are only {} different modifier types.",
            applied.size(), kinds));

    // A group shared by several modifiers appears once in group_name, while modifier_group repeats
    // it for each of them.
    OrderedSet<std::string> groups;
    for (std::size_t i = 0; i < std::min(applied.size(), MOST_REPORTED); ++i) {
        auto& modifier = *applied[i];
        auto& targeting = *modifier.CurrentTargeting;
        auto append = [&](const char* key, const auto& value) {
            // Appends to what the key already holds, so the caller has to pass parameters without
            // these keys, as GetLevelSummaryAnalytics does.
            parameters[key] +=
                fmt::format("{} : {}{}", modifier.ClassName(), value, i + 1 < applied.size() ? ", " : "");
        };
        append("modifier_group", modifier.GroupName);
        append("difficulty_group", targeting.DifficultyGroup);
        append("level_window_size", targeting.LevelWindowSize);
        append("events_to_trigger", targeting.EventsToTrigger);
        append("events_to_release", targeting.EventsToRelease);
        append("trigger_types", ToString(modifier.TriggerType));
        // The counter has two sources. A modifier that counts out-of-moves reports those within
        // its window, so 4 in the last 10 levels gives 4; the others report their own
        // LevelsCompleted, whatever the window.
        append("events_counter",
               modifier.CountsOutOfMoves() ? GetOOMAmount(targeting.LevelWindowSize) : modifier.LevelsCompleted);
        AddHelpAmounts(applied[i], parameters);
        groups.Add(modifier.GroupName);
    }
    parameters.Set("group_name", fmt::format("{}", fmt::join(groups.Items(), ",")));
    // The key is left out when there is no segment, whereas AddPlayerStateAnalytics then sets it
    // to an empty text.
    if (auto segment = DifficultySegment(); !segment.empty()) parameters.Set("difficulty_segment", segment);
}

// Puts the problem and all applied modifiers into a single error, numbered from 1 ("Modifier
// 1/4"), so that the list stays together in the log.
void CoreModifiersManager::LogAppliedModifiers(const std::string& problem) const {
    std::string text = "[CoreModifiersManager] " + problem;
    int number = 0;
    for (auto& modifier : m_appliedModifiersForAnalytics) {
        // This also runs after the analytics have thrown, so it does not rely on a targeting being
        // there and prints the default values instead.
        auto targeting = modifier->CurrentTargeting.value_or(Targeting());
        text += fmt::format(
            " \nModifier {}/{} - {} : {} \nDifficulty group : {} \nLevel window size : {} \nEvents to trigger : {} \n"
            "EventsToRelease : {} \nTrigger type : {} \nLevels completed : {}",
            ++number, m_appliedModifiersForAnalytics.size(), modifier->ClassName(), modifier->GroupName,
            targeting.DifficultyGroup, targeting.LevelWindowSize, targeting.EventsToTrigger, targeting.EventsToRelease,
            ToString(modifier->TriggerType), modifier->LevelsCompleted);
    }
    LogError(text);
}

// Adds to the text instead of replacing it, so a caller can collect several modifiers in one
// string. The failure counts are worked out anew from the recent attempts on each call.
void CoreModifiersManager::AppendInfoString(const CoreModifierBase& modifier, std::string& text) const {
    auto targeting = modifier.CurrentTargeting.value_or(Targeting());
    text += fmt::format("Group: {} \t Trigger type: {}\n", modifier.GroupName, ToString(modifier.TriggerType));
    text +=
        fmt::format("- Window size: {} \t Fail window size: {}\n", targeting.LevelWindowSize, targeting.FailWindowSize);
    text += fmt::format("- Fails in window: {} \t Failed levels in fail window: {}\n",
                        GetFailsAmount(targeting.LevelWindowSize),
                        GetLevelCountWithFailsWithinWindow(targeting.FailWindowSize));
    text += fmt::format("- Levels Completed: {} / {} \n", modifier.LevelsCompleted, modifier.LevelsDuration());
    text += fmt::format("- EventsToTrigger : {} \n- Time Left: {} \n", modifier.EventsToTrigger(), modifier.TimeLeft());
}

}  // namespace game::difficulty
