/*
 * Turns an album event and its saved state into the parameters of analytics events. SendAction is
 * the one function here that sends something: it merges the event's own progress parameters with
 * the album's figures and passes them to the analytics manager. The static GetProgress functions
 * only build and return parameters, which their caller has to send. SendAction and
 * GetProgressAnalytics both take their counts from Figures, so a snap or set total means the same
 * in both.
 */
#include "events/kinds/album/AlbumAnalytics.h"

#include <fmt/format.h>

#include "framework/data/DictionaryHelper.h"
#include "shared/contracts/IAnalyticsManager.h"

namespace game::events::album {
namespace {

// The names are in the order of the enumerations.
constexpr const char* ACTIONS[] = {"exchange_stars", "open_album", "open_set", "open_snap", "open_big_reward_chest"};
// SendAction uses the plain enumeration value as the index here and in ACTIONS, so a new
// enumerator needs its name at the same position.
constexpr const char* LOCATIONS[] = {"set_overview", "set_name", "big_reward_chest"};

// Figures does the counting once and keeps the results as text, because parameters are sent as
// strings. It holds no reference to the event or the state after construction.
struct Figures {
    std::string albumId, stars, snapsCollected, snapsMissing, snapsNeeded, setsCompleted, setsMissing;

    Figures(const NimbraAlbumEvent& evt, const NimbraAlbumEventState& state)
        : albumId(AlbumAnalytics::ResolveAlbumId(evt, state.AlbumTierIndex)), stars(std::to_string(state.StarBalance)) {
        // The number of entries is counted, not the sum of their values, so a snap held three
        // times still adds one. With 45 snaps in the album and 30 entries, 30 are collected and 15
        // are missing.
        auto owned = std::ssize(state.OwnedSnapCounts), completed = std::ssize(state.CompletedChapterIndices);
        int snaps = progression::CountSnaps(evt.chapterSnapRarities);
        snapsCollected = std::to_string(owned);
        snapsMissing = std::to_string(snaps - owned);
        snapsNeeded = std::to_string(snaps);
        setsCompleted = std::to_string(completed);
        // The outer list has one element per set, so 9 sets with 4 completed leave 5 missing.
        setsMissing = std::to_string(std::ssize(evt.chapterSnapRarities) - completed);
    }
};

void InstallAlbumAnalytics(Container& c) { c.Single<AlbumAnalytics>(); }

INSTALLER("App", InstallAlbumAnalytics);

}  // namespace

void AlbumAnalytics::SendAction(const NimbraAlbumEvent& evt, const Action& action) {
    Figures figures(evt, m_albums->StateOf(evt));
    Parameters parameters = evt.GetProgressAnalyticsParameters(-1);
    data::DictionaryHelper::MergeDictionary<Parameters>(
        parameters, {{"album_id", figures.albumId},
                     {"action", ACTIONS[static_cast<std::size_t>(action.Kind)]},
                     {"album_location", LOCATIONS[static_cast<std::size_t>(action.Location)]},
                     {"album_stars_bal", figures.stars},
                     {"album_snaps_collected", figures.snapsCollected},
                     {"album_snaps_missing", figures.snapsMissing},
                     {"album_sets_completed", figures.setsCompleted},
                     {"album_sets_missing", figures.setsMissing}});
    // The key is left out altogether when no chest was bought, rather than being sent with an
    // empty value.
    if (!action.ChestId.empty()) parameters.Set("album_chest_bought", action.ChestId);
    data::DictionaryHelper::MergeDictionary(parameters, action.Additional);
    m_analyticsManager->SendAnalyticsEvent("event_action", parameters);
}

contracts::Parameters AlbumAnalytics::GetProgressAnalytics(const NimbraAlbumEvent& evt,
                                                           NimbraAlbumEventManager& albums) {
    // The manager comes in as an argument because a static function has no m_albums. The state is
    // read once, so the counters below and the figures describe the same moment.
    auto state = albums.StateOf(evt);
    Figures figures(evt, state);
    Parameters parameters{{"album_snaps_collected", figures.snapsCollected},
                          {"album_snaps_missing", figures.snapsMissing},
                          {"album_id", figures.albumId},
                          {"album_envelopes_opened", std::to_string(state.EnvelopeOpenCounter)},
                          {"album_sets_completed", figures.setsCompleted},
                          {"album_stars_bal", figures.stars},
                          {"album_sets_missing", figures.setsMissing},
                          {"album_snaps_needed", figures.snapsNeeded},
                          {"event_player_start_time", std::to_string(state.PlayerStartTime)}};
    data::DictionaryHelper::MergeDictionary(parameters, evt.GetProgressAnalyticsParameters(-1));
    return parameters;
}

contracts::Parameters AlbumAnalytics::GetProgressOpenEnvelopeAnalytics(const progression::EnvelopeDefinition& envelope,
                                                                       const std::vector<std::string>& snapIds,
                                                                       const std::vector<bool>& isNewSnap,
                                                                       int starsGained, double pityProbability) {
    std::string gained;
    // Empty ids are skipped and the comma goes in only before a later id, so "a", "" and "b" give
    // "a,b". The duplicates below are counted from isNewSnap alone: true, false, false gives 2,
    // whatever the ids are.
    for (auto& id : snapIds)
        if (!id.empty()) gained += (gained.empty() ? "" : ",") + id;
    return {{"action", "open_envelope"},
            {"album_snaps_gained", gained},
            {"album_number_duplicates", std::to_string(std::ranges::count(isNewSnap, false))},
            {"album_stars_gained", std::to_string(starsGained)},
            {"album_envelope_id", envelope.EnvelopeTier},
            {"album_pity_system_probability", fmt::format("{}", pityProbability)}};
}

contracts::Parameters AlbumAnalytics::GetProgressCompleteSetAnalytics(int setIndex) {
    return {{"action", "complete_set"}, {"album_set_id", std::to_string(setIndex)}};
}

contracts::Parameters AlbumAnalytics::GetProgressEventEndAnalytics(int starBalance) {
    return {{"action", "event_complete"}, {"album_stars_bal", std::to_string(starBalance)}};
}

std::string AlbumAnalytics::ResolveAlbumId(const NimbraAlbumEvent& evt, int tierIndex) {
    // The raw tier index may run past the list, so it is first mapped to the tier that supplies
    // the content. With 3 tiers, index 1 gives the plain id. Index 4 mapped to content 2 gives
    // that id followed by 4 - 2 + 1 = 3, so each further round has an id of its own.
    int content = progression::NimbraAlbumTierRules::RewardTierIndex(evt.tiers, tierIndex);
    // The checked access throws when the index is outside the list, which is certain for an event
    // without tiers.
    auto& id = evt.tiers.at(static_cast<std::size_t>(content)).tierId;
    return tierIndex < std::ssize(evt.tiers) - 1 ? id : id + std::to_string(tierIndex - content + 1);
}

}  // namespace game::events::album
