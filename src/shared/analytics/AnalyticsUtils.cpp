/*
 * Builds the parameters that popup and banner events share, ready for a sender in
 * AnalyticsManager. Both builders write all their keys every time, with an empty text where the
 * caller gave nothing. The play popup's flag is the only state, and it is set back to false here.
 */
#include "shared/analytics/AnalyticsUtils.h"

#include "engine/core/Game.h"

namespace game::analytics {

STATIC_RESET(ForgetPlayPopup) { AnalyticsUtils::AutoOpenPlayPopup = false; }

contracts::Parameters AnalyticsUtils::GeneratePopupAnalytics(const std::string& landingScreen,
                                                             const std::string& popupType,
                                                             const std::string& popupLocation, bool autoTriggered,
                                                             const std::string& trigger,
                                                             const std::string& triggerValue) {
    contracts::Parameters parameters;
    parameters["landing_screen"] = landingScreen;
    parameters["popup_type"] = popupType;
    parameters["popup_location"] = popupLocation;
    // The same texts as Text(bool) in AnalyticsText.h gives; keep the two alike.
    parameters["popup_auto_triggered"] = autoTriggered ? "1" : "0";
    parameters["trigger"] = trigger;
    parameters["trigger_value"] = triggerValue;
    return parameters;
}

contracts::Parameters AnalyticsUtils::GetBannerAnalytics(const std::string& bannerName, const std::string& bannerType,
                                                         const std::string& bannerLocation,
                                                         const std::optional<Trigger>& triggerInfo) {
    // Without a trigger this is a pair of two empty texts, so both trigger keys are still present.
    auto [trigger, value] = triggerInfo.value_or(Trigger());
    contracts::Parameters parameters;
    parameters["banner_name"] = bannerName;
    parameters["banner_type"] = bannerType;
    parameters["banner_location"] = bannerLocation;
    parameters["trigger"] = trigger;
    parameters["trigger_value"] = value;
    return parameters;
}

}  // namespace game::analytics
