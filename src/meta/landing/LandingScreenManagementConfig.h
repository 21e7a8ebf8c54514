// The settings of the landing screen: which steps run and in which order, their time limits, and the badge columns.
#pragma once
#include "framework/runtime/Config.h"
#include "shared/assets/ContainerExtensions.h"
#include "shared/contracts/IEventGameConfigs.h"

namespace game::landing {

struct LandingScreenRuleData {
    std::string SignalType;  // The name or the number of a LandingScreenEventTypes value.
    bool Enabled = true;
    int Priority = 0;                 // Lower values run first.
    bool IgnorePopupCounter = false;  // The step is neither counted towards the popup limit nor stopped by it.
    bool ShowOnlyWhenAlone = false;   // The step is skipped once another counted popup has opened.
    int ShowTimeoutMsOverride = 0;    // 0 means the global limit. A negative value means no limit.

    void Describe(Fields& f);

    int ResolveShowTimeoutMs(int globalDefault) const {
        return ShowTimeoutMsOverride != 0 ? ShowTimeoutMsOverride : globalDefault;
    }
};

struct LandingScreenManagementConfigData : runtime::IConfigurable {
    std::string ID;
    int PopupLimit = 0;  // The most counted popups in one run. 0 or less means no limit.
    float FlushIdleDelaySec = 3, PendingWalletRequestsDelaySec = 5, NoPendingWalletRequestsDelaySec = 30;
    float RetriggerPopupsDelaySec = 60;
    int StartupReadinessTimeoutMs = 200;
    int RuleQueryTimeoutMs = 2000, RuleShowTimeoutMs = 5000;  // 0 or less means no limit.
    std::vector<std::string> EventsProgressPriority, OptInEventsPriority;
    std::vector<Ref<LandingScreenRuleData>> LandingScreenRules;  // Each replaces the default rule of its kind whole.
    bool AutoPlayPopupEnabled = false, OptInStartPopupPriorityEnabled = false;
    int MaxOptInEventStartPopups = 1;
    bool RunLandingScreenSequenceAfterIdleSync = false;
    std::vector<std::string> LeftSideBadges, RightSideBadges;  // Event names, from the top.
    int MaxNumberOfLeftSideEvents = 6, MaxNumberOfRightSideEvents = 6;
    bool ScrollableBadgeColumnsEnabled = false;
    std::vector<assets::AssetBundleDownloadPriorityData> AssetBundleDownloadPriority;
    int AssetBundlePriorityLiveBoost = 100, AssetBundlePriorityDefault = 50;

    void Describe(Fields& f);

    void SetID(const std::string& newID) override { ID = newID; }
};

class LandingScreenManagementConfig : public runtime::ConfigContainerBase<LandingScreenManagementConfigData>,
                                      public contracts::ILandingScreenManagementConfig {
public:
    runtime::IConfigurable& Configurable() override { return m_data; }

    bool ScrollableBadgeColumnsEnabled() const { return m_data.ScrollableBadgeColumnsEnabled; }

    bool OptInStartPopupPriorityEnabled() override { return m_data.OptInStartPopupPriorityEnabled; }
};

}  // namespace game::landing
