// Answers what the home screen asks of the live events.
#include "events/hub/EventManager.h"
#include "events/hub/EventRules.h"
#include "meta/shell/badges/MetaBadgeGroup.h"
#include "meta/shell/screen/PlayScreen.h"

namespace game::events {
namespace {

class HomeScreenEvents : public Object,
                         public shell::IMetaBadgeSetupListener,
                         public shell::IPlayScreenEventBackground {
public:
    // An event that has ended with nothing to claim must not get a badge.
    void OnBeforeBadgeSetup() override { m_eventManager->ClearEndedEmptyEvents(); }

    Ref<skins::EventSkin> GetSpecialEventSkin() override { return m_eventManager->GetSpecialEventSkin(); }

    Ref<contracts::IEvent> GetBackgroundEvent() override {
        if (auto special = m_eventManager->GetSpecialEvent()) return special;
        // A locked season pass dresses the screen although the player does not take part in it.
        for (auto& ev : m_eventManager->GetAllEvents())
            if (m_eventManager->RulesOf(*ev).KeepsSpecialSkin(*ev)) return ev;
        return nullptr;
    }

private:
    Inject<EventManager> m_eventManager;
};

void InstallHomeScreenEvents(Container& c) {
    c.Single<HomeScreenEvents, shell::IMetaBadgeSetupListener, shell::IPlayScreenEventBackground>();
}

INSTALLER("App", InstallHomeScreenEvents);

}  // namespace
}  // namespace game::events
