/*
 * Puts a test's fakes into the running game's services and brings the game to a quiet home screen.
 * The binders that Give collected run together with the "App" installers, so a fake has to be
 * given before BeginAtHome starts the game. From then on the analytics events are gathered in a
 * list, which Events searches by name.
 */
#include "platform/PhoneJourney.h"

#include "framework/ui/popups/PopupHost.h"

namespace game {

void PhoneJourney::InstallFakes(Container& c) {
    for (auto& bind : s_fakes) bind(c);
}

INSTALLER("App", PhoneJourney::InstallFakes, /*order=*/1000);

void PhoneJourney::BeginAtHome(int level) {
    Begin({.level = level, .atHome = true});
    WaitForScene("DezeroRava");
    // Listening starts once the home scene is there, so events sent earlier are not in the list.
    Sdk().onAnalyticsEvent.Add([this](const std::string& name, const contracts::Parameters& parameters) {
        m_events.emplace_back(name, parameters);
    });
    // The landing screen may have introductions for this level.
    for (int quietSeconds = 0, seconds = 0; quietSeconds < 2 && seconds < 40; ++seconds) {
        // Leaves after two seconds in a row without a popup, or after 40 rounds. A popup is sent
        // away with the back button and sets the count to 0 again, because another may follow it.
        Wait(1);
        bool isBusy = ui::PopupHost::AnyPopupVisible();
        if (isBusy) PressBack();
        quietSeconds = isBusy ? 0 : quietSeconds + 1;
    }
}

parameters::GameParameterData& PhoneJourney::Parameters() const {
    return const_cast<parameters::GameParameterData&>(*Service<parameters::GameParametersBase>()->Data());
}

Lines PhoneJourney::Events(const std::string& name, const Lines& keys) const {
    Lines found;
    for (auto& [eventName, parameters] : m_events) {
        if (eventName != name) continue;
        std::string line;
        // A key that the event lacks shows as "-", which keeps the values in their places.
        for (auto& key : keys) line += (line.empty() ? "" : " ") + parameters.Get(key, "-");
        found.push_back(line);
    }
    return found;
}

}  // namespace game
