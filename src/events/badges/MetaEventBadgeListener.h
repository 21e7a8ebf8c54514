// Connects the landing screen's three steps for events, and the signals that refresh badges, to the badge columns.
#pragma once
#include "engine/scene/Component.h"
#include "shared/contracts/ILandingScreen.h"

namespace game::server {
class UserData;
}

namespace game::events {

class EventManager;

struct RefreshActiveEventBadgesEvent {};  // Send this signal to play the badges' fliers and popups outside a step.

class IEventMetaBanner {  // A banner of the home screen, such as that of a pass. It plays before the columns do.
public:
    virtual ~IEventMetaBanner() = default;
    virtual Routine CoUpdateEvents(Action<int> onComplete) = 0;  // It reports the number of popups that it opened.
};

class MetaEventBadgeListener : public Component, public contracts::ILandingScreenEventSource {
public:
    void OnEnabled() override;
    void OnDisabled() override;

    bool WantsToRun(contracts::LandingScreenEventTypes) override { return true; }

    void StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) override;

private:
    void OnRefreshBadges();
    void OnRefreshActiveBadges();
    void OnLevelTransition();
    void ForgetRanksOfPastEvents();
    Routine RunFlow(Ref<contracts::LandingScreenEvent> step);

    std::vector<Token> m_connections;
    Inject<EventManager> m_eventManager;
    Inject<server::UserData> m_userData;
};

}  // namespace game::events
