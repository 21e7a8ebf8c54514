#include "platform/links/CustomCriteria.h"

#include <algorithm>

namespace game::links {

const std::map<std::string, Json::Kind>& CustomCriteria::GetValidDataTypes() {
    static const std::map<std::string, Json::Kind> TYPES = {
        {"BOOLEAN", Json::Bool}, {"INTEGER", Json::Int}, {"FLOAT", Json::Number}, {"STRING", Json::Text}};
    return TYPES;
}

std::vector<CustomCriteria::Payload> CustomCriteria::GetLocalCriteriaList() {
    constexpr int FIRST_RATED_LEVEL = 50, LAST_RATED_LEVEL = 70;
    std::vector<Payload> list;
    auto add = [&](const char* type, std::initializer_list<std::string> names) {
        for (auto& name : names) {
            list.push_back({name, name, type});
            std::ranges::replace(list.back().displayName, '_', ' ');
        }
    };
    add("INTEGER", {"level_max", "player_profile_level", "bal_hc_free", "bal_hc_paid", "bal_powerup_1", "bal_powerup_2",
                    "bal_powerup_3", "bal_pre_booster_1", "bal_pre_booster_2", "bal_pre_booster_3"});
    add("BOOLEAN", {"fb_logged", "apple_sign_in", "in_team"});
    add("INTEGER", {"lives_inbox", "medals_gold", "medals_bronze", "medals_silver"});
    add("BOOLEAN", {"local_push_allowed"});
    add("INTEGER", {"max_daily_reward_streak"});
    add("STRING", {"recommendation_label"});
    add("FLOAT", {"passrate_total"});
    add("INTEGER", {"powerups_total", "moves_bought_total", "moves_used_total"});
    add("FLOAT", {"seconds_per_move_mean"});
    for (int level = FIRST_RATED_LEVEL; level <= LAST_RATED_LEVEL; ++level)
        add("FLOAT", {"level_passrate_" + std::to_string(level)});
    add("INTEGER", {"last_level_played", "last_session_progress"});
    add("STRING", {"last_level_funnel_segment"});
    add("FLOAT", {"previous_day_pass_rate", "upcoming_difficulty_average"});
    add("BOOLEAN", {"show_conversion_offer"});
    add("INTEGER", {"endless_level_play_count", "endless_level_ticket_count"});
    add("STRING", {"apple_storefront_country"});
    add("BOOLEAN", {"nimbra_peak_active"});
    add("INTEGER", {"leagues_rank_id"});
    return list;
}

}  // namespace game::links
