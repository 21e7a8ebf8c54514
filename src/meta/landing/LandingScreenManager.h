// LandingScreenManager answers questions about the landing screen's configuration, and decides when the play popup
// opens by itself after a level.
#pragma once
#include "framework/runtime/Initializable.h"
#include "meta/landing/LandingScreenManagementConfig.h"
#include "shared/Forward.h"
#include "shared/contracts/ILandingScreen.h"

namespace game::events {
ENUM(BadgePosition, None = -1, Left, Right)
}

namespace game::landing {

using contracts::LandingScreenEventTypes;

class LandingScreenManager : public Object,
                             public contracts::ILandingScreenDataProvider,
                             public runtime::IInitializableWithInit {
public:
    using Rule = Ref<LandingScreenRuleData>;

    struct SkipAutoPopup {};  // Send this signal to keep the play popup from opening by itself.

    void Init() override;
    void Reset() override;

    void BeforeReset() override {}

    bool IsInit() const override { return m_isInit; }

    // --- rules
    static const std::vector<Rule>& DefaultRules();

    const std::vector<Rule>& ServerRules() { return Section().LandingScreenRules; }

    const std::vector<Rule>& EffectiveRules();      // The default rules with the server's laid over them, by priority.
    Rule TryGetRule(LandingScreenEventTypes type);  // It also finds a disabled rule. Returns null if there is none.
    bool GetIgnorePopupCounter(LandingScreenEventTypes type);
    bool IsShowOnlyWhenAloneEventType(LandingScreenEventTypes type);
    bool IsShowOnlyWhenAloneEvent(const std::string& signalType);
    static bool TryParseSignal(const std::string& signalType, LandingScreenEventTypes& type);
    void InvalidateEffectiveRulesCache();

    // --- popups
    int PopupLimit() { return Section().PopupLimit; }

    bool MaxPopupLimitReached(int count) override { return PopupLimit() >= 1 && count >= PopupLimit(); }

    bool IsFirstMetaVisitThisSession() override { return m_isFirstMetaVisitThisSession; }

    void MarkMetaScreenVisited() { m_isFirstMetaVisitThisSession = false; }

    bool IsAutoPlayPopupEnabled() { return Section().AutoPlayPopupEnabled; }

    // The end of a landing run passes true. The play button of an event's popup passes false.
    void AutoOpenPlayPopup(bool fromLandingScreen, const std::string& eventTrigger);

    // The steps that the play popup shows if the landing run did not.
    std::vector<LandingScreenEventTypes>& PendingFallbackEvents() { return m_pendingFallbackEvents; }

    void ResetPendingFallbackEvents();

    // --- live events
    const std::vector<std::string>& PrioritizedEvents() { return Section().EventsProgressPriority; }

    const std::vector<std::string>& OptInEventsPriority() { return Section().OptInEventsPriority; }

    bool OptInStartPopupPriorityEnabled() { return Section().OptInStartPopupPriorityEnabled; }

    int MaxOptInEventStartPopups() { return std::max(1, Section().MaxOptInEventStartPopups); }

    bool IsOptInEvent(const std::string& eventType);
    int BadgeSortingPriority(const std::string& eventName);  // Earlier badges get higher values. Unlisted ones get 0.
    events::BadgePosition GetBadgePosition(const std::string& eventName);

private:
    LandingScreenManagementConfigData& Section() { return m_config->Data(); }

    void EnsureEffectiveRules();
    void OnAppConfigFetched();
    void OnMetaScreenChanged(contracts::MetaScreenChangedSignal& signal);
    bool TryOpenLastModeEntryPoint();

    bool m_isInit = false, m_isFirstMetaVisitThisSession = true, m_canTriggerAutoPopup = false;
    std::vector<Rule> m_effectiveRules;
    std::map<LandingScreenEventTypes, Rule> m_effectiveRulesByType;
    std::vector<LandingScreenEventTypes> m_pendingFallbackEvents;
    std::vector<Token> m_connections;

    Inject<LandingScreenManagementConfig> m_config;
    Inject<contracts::IGameModeService> m_gameModeService;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<Container> m_container;
};

}  // namespace game::landing
