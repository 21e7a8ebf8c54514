#include "events/hub/EventAssets.h"

#include "engine/core/Game.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "framework/data/ContentListing.h"
#include "server/state/PlayerStateResponse.h"

namespace game::events {

std::vector<std::string> EventAssets::AssetsFor(const server::PlayerStateResponse& state) {
    return FilesOf(state.GetAllEvents());
}

std::vector<std::string> EventAssets::OfKnownEvents() { return FilesOf(m_eventManager->GetAllEvents()); }

std::vector<std::string> EventAssets::FilesOf(const EventList& events) {
    std::vector<std::string> files;
    for (auto& ev : events) {
        auto bundles = ev->AdditionalAssetBundles();
        if (!ev->assetBundle.empty())
            bundles.push_back(ev->assetBundle);
        else if (auto file = m_configurations->FileOf(ev->configuration); !file.empty())
            files.push_back(file);
        for (auto& bundle : bundles)
            if (m_knownBundles.insert(bundle).second)
                std::ranges::copy(data::ContentListing::In("bundles/" + bundle), std::back_inserter(files));
    }
    return files;
}

static void InstallEventAssets(Container& c) { c.Single<EventAssets, server::IPlayerStateAssets>(); }

INSTALLER("App", InstallEventAssets);

}  // namespace game::events
