/*
 * Translates attribution events to their names on the wire and back, and implements the record of
 * what a player has already caused. Both translations scan one static table, so a changed name
 * holds for both directions. The record joins flags with a list of counters, which CurrentValue
 * and LastSentValue read and Entry extends. Its age is worked out from a date kept as text, so
 * SetFirstInitializeDateToNow has to run before AgeInDays can return anything but 0. These methods
 * change the object in memory only; storing it is up to the caller.
 */
#include "platform/attribution/SingularEvents.h"

#include "engine/core/Game.h"
#include "shared/analytics/AnalyticsText.h"

namespace game::attribution {

using enum SingularEvents;

// The names do not follow from the enumerators: Level200 is "event_10", but Level250 is
// "level_250". Events that are only counted, such as SKA_LevelAttempts, have no row, and that is
// how GetEventName knows them.
static constexpr std::pair<SingularEvents, const char*> WIRE_NAME_OF[] = {
    {IsPayer, "is_payer"},
    {Payer5, "payer_5"},
    {Payer20, "payer_20"},
    {PayerCoins, "payer_coins"},
    {PayerBundle, "payer_bundle"},
    {PayerSeasonPass, "payer_season_pass"},
    {PayerBundle1, "payer_bundle_1"},
    {PayerBundle2, "payer_bundle_2"},
    {PayerBundle3, "payer_bundle_3"},
    {PayerBundle4, "payer_bundle_4"},
    {PayerBundle5, "payer_bundle_5"},
    {PayerBundle6, "payer_bundle_6"},
    {PayerBundle7, "payer_bundle_7"},
    {PayerBundle8, "payer_bundle_8"},
    {PayerBundle9, "payer_bundle_9"},
    {PayerXsCoins, "payer_xs_coins"},
    {PayerSCoins, "payer_s_coins"},
    {PayerMCoins, "payer_m_coins"},
    {PayerLCoins, "payer_l_coins"},
    {PayerXlCoins, "payer_xl_coins"},
    {PayerXxlCoins, "payer_xxl_coins"},
    {PayerHardLevelOffer, "payer_hard_level_offer"},
    {RetentionDay3, "event_3"},
    {RetentionDay7, "event_4"},
    {RetentionDay30, "event_5"},
    {LevelPassed, "level_passed_{value}"},
    {LevelPassedFirst24h, "level_passed_{value}_first24h"},
    {LevelPassedFirstSession, "level_passed_{value}_firstsession"},
    {Level200, "event_10"},
    {Level250, "level_250"},
    {Level300, "event_11"},
    {Level350, "level_350"},
    {Level390, "level_390"},
    {Level400, "level_400"},
    {Level450, "level_450"},
    {Level490, "level_490"},
    {Level500, "event_12"},
    {Level570, "level_570"},
    {Level700, "level_700"},
    {Level770, "level_770"},
    {Level900, "event_13"},
    {JoinedTeam, "event_16"},
    {TradedInPimsysStore, "event_17"},
    {UsedCoinsExtraMoves, "event_18"},
    {AdViewed, "event_19"},
    {IAPAttempt, "attempted_iap"},
    {IAPAttemptFirst24h, "attempted_iap_first24h"},
    {ExtraMovesAdAttempt, "used_plus_moves_ad"},
    {ExtraMovesAdAttemptFirst24h, "used_plus_moves_ad_first24h"},
    {PlayedMinutesTotal, "played_minutes_total"},
    {PlayedMinutesFirst24h, "played_minutes_first24h"},
    {SessionCountFirst24h, "session_count_first24h"},
    {LevelPassOrIAPAttempt, "passed_level_{value}_or_iap"},
    {LevelPassOrIAPAttemptFirst24h, "passed_level_{value}_or_iap_24h"},
    {OpenedShop, "opened_shop"},
    {OpenedShopFirst24h, "opened_shop_first24h"},
    {IAPFirst7Days2, "iap_2_first7days"},
    {IAPFirst7Days3, "iap_3_first7days"},
    {NimbraPeakReached, "nimbra_peak_reached"},
    {NimbraPassStage10, "nimbra_pass_stage_10"},
    {NimbraPassStage20, "nimbra_pass_stage_20"},
    {NimbraPassStage30, "nimbra_pass_stage_30"},
    {BirdChallengeReward, "bird_challenge_reward"},
    {BirdChallengeWinner, "bird_challenge_winner"},
    {PlayerSkillP90, "player_skill_p90"},
    {PlayerSkillP75, "player_skill_p75"},
    {SKA_MoneySpent, "money_spent"},
    {SKA_TimeSpent, "time_spent_in_seconds"},
    {SKA_AvgBoostersPerAttempt, "bird_boost_level_avg"},
    {SKA_SessionCount, "session_count"},
    {SKA_TotalHcSpent, "coins_spent"},
    {SKA_MaxSagaLevel, "max_level"},
    {RegularPlayerDay2, "regular_player_day_2"},
    {RegularPlayerDay3, "regular_player_day_3"},
    {RegularPlayerDay4, "regular_player_day_4"},
    {RegularPlayerDay5, "regular_player_day_5"},
    {RegularPlayerDay6, "regular_player_day_6"},
    {RegularPlayerDay7, "regular_player_day_7"},
    {DollarSpent, "dollar_spent"},
};

// The placeholder is returned as it stands: LevelPassed gives "level_passed_{value}", and the
// caller has to put the number in.
std::optional<std::string> GetEventName(SingularEvents event) {
    for (auto& [known, name] : WIRE_NAME_OF)
        if (known == event) return name;
    return {};
}

// The whole text must match, so "level_passed_{value}" is found, but "level_passed_20", with the
// number filled in, is not.
std::optional<SingularEvents> FindSingularEventByName(const std::string& name) {
    for (auto& [event, known] : WIRE_NAME_OF)
        if (known == name) return event;
    return {};
}

// The event is described by its number, which is why an enumerator must keep its value even when
// its name changes.
void TrackedEvent::Describe(Fields& f) {
    f.Number("eventType", eventType)("currentValue", currentValue)("lastSentValue", lastSentValue);
}

// A new member of the record needs an entry here too. A flag that is left out would not be kept
// with the history, and its event could then be sent again.
void SingularUserHistory::Describe(Fields& f) {
    f("isPayer", isPayer)("payer5", payer5)("payer20", payer20)("payerGreatBundle", payerGreatBundle);
    f("retentionDay3", retentionDay3)("retentionDay7", retentionDay7)("retentionDay30", retentionDay30);
    f("level200", level200)("level250", level250)("level300", level300)("level350", level350)("level390", level390);
    f("level400", level400)("level450", level450)("level490", level490)("level500", level500)("level570", level570);
    f("level700", level700)("level770", level770)("level900", level900)("joinedTeam", joinedTeam);
    f("tradedInPimsysStore", tradedInPimsysStore)("usedCoinsExtraMoves", usedCoinsExtraMoves)("adViewed", adViewed);
    f("nimbraPeakReached", nimbraPeakReached)("nimbraPassStage10", nimbraPassStage10);
    f("nimbraPassStage20", nimbraPassStage20)("nimbraPassStage30", nimbraPassStage30);
    f("birdChallengeReward", birdChallengeReward)("birdChallengeWinner", birdChallengeWinner);
    f("IAPAttempt", IAPAttempt)("IAPAttemptFirst24h", IAPAttemptFirst24h)("IAPFirst7Days2", IAPFirst7Days2);
    f("IAPFirst7Days3", IAPFirst7Days3)("openedShop", openedShop)("openedShopFirst24h", openedShopFirst24h);
    f("extraMovesAdAttempt", extraMovesAdAttempt)("extraMovesAdAttemptFirst24h", extraMovesAdAttemptFirst24h);
    f("regularPlayerDay2", regularPlayerDay2)("regularPlayerDay3", regularPlayerDay3);
    f("regularPlayerDay4", regularPlayerDay4)("regularPlayerDay5", regularPlayerDay5);
    f("regularPlayerDay6", regularPlayerDay6)("regularPlayerDay7", regularPlayerDay7);
    f("playerSkillLevelsCompleted", playerSkillLevelsCompleted)("playerSkillRetried", playerSkillRetried);
    f("playerSkillTotalMovesUsed", playerSkillTotalMovesUsed)("trackedEventHistory", trackedEventHistory);
    f("firstInitializeDate", firstInitializeDate);
}

// The -1 keeps "never counted" apart from the 0 of an entry that Entry has just added. The lookup
// adds nothing itself.
int SingularUserHistory::CurrentValue(SingularEvents event) const {
    auto entry = std::ranges::find(trackedEventHistory, event, &TrackedEvent::eventType);
    return entry == trackedEventHistory.end() ? -1 : entry->currentValue;
}

// An event that was counted up to 3 but has not reached a threshold yet gives 0 here, while
// CurrentValue gives 3.
int SingularUserHistory::LastSentValue(SingularEvents event) const {
    auto entry = std::ranges::find(trackedEventHistory, event, &TrackedEvent::eventType);
    return entry == trackedEventHistory.end() ? -1 : entry->lastSentValue;
}

// The reference points into the vector. Another call that adds an entry can move the elements, so
// finish with one reference before asking for the next.
TrackedEvent& SingularUserHistory::Entry(SingularEvents event) {
    auto entry = std::ranges::find(trackedEventHistory, event, &TrackedEvent::eventType);
    return entry == trackedEventHistory.end() ? trackedEventHistory.emplace_back(event) : *entry;
}

// The stored form is turned into ISO form before parsing: "2027/01/15 08:00:00" becomes
// "2027-01-15T08:00:00", and at 20:00 on that day the result is 0.5. An unreadable date gives 0,
// so IsFirst24h is then true. A date that lies in the future gives a negative age, with the same
// effect.
double SingularUserHistory::AgeInDays() const {
    std::string iso = firstInitializeDate;
    std::ranges::replace(iso, '/', '-');
    std::ranges::replace(iso, ' ', 'T');
    data::DateTime first;
    return data::DateTime::TryParse(iso, first) ? (data::DateTime::UtcNow() - first) / InSeconds(DAY) : 0;
}

// This undoes the replacements of AgeInDays, so the two must change together. It overwrites a date
// that is already there, which would start the player's first 24 hours again.
void SingularUserHistory::SetFirstInitializeDateToNow() {
    firstInitializeDate = analytics::Text(data::DateTime::UtcNow());
    std::ranges::replace(firstInitializeDate, '-', '/');
    std::ranges::replace(firstInitializeDate, 'T', ' ');
}

}  // namespace game::attribution
