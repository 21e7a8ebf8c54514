#include "events/hub/EventAssets.h"

#include "engine/core/Game.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "server/state/PlayerStateResponse.h"

namespace game::events {

std::vector<std::string> EventAssets::AssetsFor(const server::PlayerStateResponse& state) {
    return FilesOf(state.GetAllEvents());
}

std::vector<std::string> EventAssets::OfKnownEvents() { return FilesOf(m_eventManager->GetAllEvents()); }

std::vector<std::string> EventAssets::FilesOf(const EventList& events) {
    std::vector<std::string> files;
    for (auto& ev : events)  // The files of a content bundle arrive with it.
        if (auto file = m_configurations->FileOf(ev->configuration); ev->assetBundle.empty() && !file.empty())
            files.push_back(file);
    return files;
}

static void InstallEventAssets(Container& c) { c.Single<EventAssets, server::IPlayerStateAssets>(); }

INSTALLER("App", InstallEventAssets);

}  // namespace game::events
