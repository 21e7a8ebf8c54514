// Tests of events that a developer starts on the own device.
#pragma once
#include "devtools/cheats/menu/CheatPopups.h"
#include "events/cheats/CheatEventStrategy.h"
#include "events/hub/EventManager.h"
#include "journeys/Journey.h"
#include "shared/contracts/IUserPrefs.h"

namespace game::events {

class CheatEvents : public Journey {
protected:
    using Source = records::InventoryItemBundleSourceType;

    void BeginWithCheats(int level) {
        Settings().cheats = true;
        Settings().mixesSound = false;
        Begin({.level = level, .atHome = true});
        GoHome();
    }

    Ref<Event> Start(IAddCheatEventStrategyBase& strategy) {
        return strategy.AddEvent(Service<EventConfigurationProvider>()->BuiltInConfigurations(), "", {});
    }

    Ref<Event> Start(Source source) { return Start(*Service<AddEventStrategyFactoryCheats>()->Create(source)); }

    Ref<Event> Find(const std::string& id) { return Service<EventManager>()->GetEventById(id); }

    void OpenDebugger() {
        Service<contracts::IUserPrefs>()->SetBool(devtools::CheatBasePopup::CheatEventsPrefsKey, true);
        Scenes::Find<devtools::CheatBasePopup>()->ToggleEventDebugTool(true);
        Tap("Events");
    }
};

}  // namespace game::events
