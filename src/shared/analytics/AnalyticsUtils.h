// What analytics events of popups and banners have in common, and the codes of the places they were opened from.
#pragma once
#include <optional>

#include "shared/contracts/Parameters.h"

namespace game::analytics {

class AnalyticsUtils {
public:
    // Whether the play popup opened by itself; set each time, and told with the level's start.
    static inline bool AutoOpenPlayPopup = false;

    // Places on the main screen. A side badge's is the prefix of its side and its index: "l0".
    static constexpr const char* LOCATION_PREFIX_LEFT_SIDE_BADGE = "l";
    static constexpr const char* LOCATION_PREFIX_RIGHT_SIDE_BADGE = "r";
    static constexpr const char* LOCATION_TOP_PLAYER_BADGE = "t1";
    static constexpr const char* LOCATION_TOP_LIVES = "t2";
    static constexpr const char* LOCATION_TOP_COINS = "t3";
    static constexpr const char* LOCATION_TOP_OPTIONS = "t4";
    static constexpr const char* LOCATION_NEW_EVENT_BANNER = "m2";
    static constexpr const char* LOCATION_BOTTOM_LEFT_BADGE = "p1";
    static constexpr const char* LOCATION_BOTTOM_PLAY_BUTTON = "p2";
    static constexpr const char* LOCATION_BOTTOM_RIGHT_BADGE = "p3";
    static constexpr const char* LOCATION_NAVIGATION_SHOP = "b1";
    static constexpr const char* LOCATION_NAVIGATION_ALBUM = "b2";
    static constexpr const char* LOCATION_NAVIGATION_PLAY = "b3";
    static constexpr const char* LOCATION_NAVIGATION_TEAM = "b4";
    static constexpr const char* LOCATION_NAVIGATION_LEADERBOARD = "b5";

    static contracts::Parameters GeneratePopupAnalytics(const std::string& landingScreen = "",
                                                        const std::string& popupType = "",
                                                        const std::string& popupLocation = "",
                                                        bool autoTriggered = false, const std::string& trigger = "",
                                                        const std::string& triggerValue = "");
    using Trigger = std::pair<std::string, std::string>;  // Its name and its value.
    static contracts::Parameters GetBannerAnalytics(const std::string& bannerName = "",
                                                    const std::string& bannerType = "",
                                                    const std::string& bannerLocation = "",
                                                    const std::optional<Trigger>& triggerInfo = {});
};

}  // namespace game::analytics
