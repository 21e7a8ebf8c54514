// EventAssets names the files with the looks of live events, so that they are read before the events are shown. Several
// events often begin together, and reading them all in one frame would stop the game for a moment.
#pragma once
#include <set>

#include "engine/core/Container.h"
#include "server/state/IPlayerStateAssets.h"
#include "shared/events/EventForwarding.h"

namespace game::events {

class EventConfigurationProvider;
class EventManager;

class EventAssets : public Object, public server::IPlayerStateAssets {
public:
    std::vector<std::string> AssetsFor(const server::PlayerStateResponse& state) override;
    std::vector<std::string> OfKnownEvents();

private:
    std::vector<std::string> FilesOf(const EventList& events);

    std::set<std::string> m_knownBundles;  // Their files have been named.

    Inject<EventManager> m_eventManager;
    Inject<EventConfigurationProvider> m_configurations;
};

}  // namespace game::events
