#include "meta/landing/LandingScreenManagementConfig.h"

#include "engine/core/Game.h"
#include "framework/data/StoredFields.h"
#include "platform/config/AppConfigManager.h"

namespace game::landing {

void LandingScreenRuleData::Describe(Fields& f) {
    STORED(SignalType, Enabled, Priority, IgnorePopupCounter, ShowOnlyWhenAlone, ShowTimeoutMsOverride);
}

void LandingScreenManagementConfigData::Describe(Fields& f) {
    STORED(ID, PopupLimit, FlushIdleDelaySec, RetriggerPopupsDelaySec, StartupReadinessTimeoutMs, RuleQueryTimeoutMs,
           RuleShowTimeoutMs, PendingWalletRequestsDelaySec, NoPendingWalletRequestsDelaySec, EventsProgressPriority,
           OptInEventsPriority, LandingScreenRules);
    STORED(AutoPlayPopupEnabled, OptInStartPopupPriorityEnabled, MaxOptInEventStartPopups,
           RunLandingScreenSequenceAfterIdleSync, LeftSideBadges, RightSideBadges, MaxNumberOfLeftSideEvents,
           MaxNumberOfRightSideEvents, ScrollableBadgeColumnsEnabled);
    STORED(AssetBundleDownloadPriority, AssetBundlePriorityLiveBoost, AssetBundlePriorityDefault);
}

CONFIG_ASSET(LandingScreenManagementConfig);
APP_CONFIG_SECTION("LandingScreenManagementConfigData", LandingScreenManagementConfigData);

static void InstallLandingConfig(Container& c) {
    c.TransientFrom<LandingScreenManagementConfig, contracts::ILandingScreenManagementConfig>(
        [](Container&) { return Assets::Get<LandingScreenManagementConfig>("config/LandingScreenManagementConfig"); });
}

INSTALLER("App", InstallLandingConfig);

}  // namespace game::landing
