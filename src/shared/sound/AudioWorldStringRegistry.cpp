/*
 * The constructor fills a table of event names keyed by world id and context, and the two lookups
 * only read it. A new world needs its id in the constructor's list.
 */
#include "shared/sound/AudioWorldStringRegistry.h"

#include "engine/core/Game.h"

namespace game::sound {

using records::AudioWorldContext;

AudioWorldStringRegistry::AudioWorldStringRegistry() {
    for (std::string id : {"Pillow", "Forest", "Canyon", "Garden", "Intro", "Magic", "Beach"}) {
        // "Forest" gives "amb_world_forest_map". Only the event name is in lower case: the key
        // keeps the id as written, so a lookup of "forest" fails.
        std::string onMap = "amb_world_" + ToLower(id) + "_map";
        // Intro has its own ambience in the View context alone. The other worlds use one name in
        // all three contexts.
        std::string elsewhere = id == "Intro" ? "event/default_enter_menu" : onMap;
        m_ambienceRegistry[{id, AudioWorldContext::View}] = onMap;
        m_ambienceRegistry[{id, AudioWorldContext::Meta}] = elsewhere;
        m_ambienceRegistry[{id, AudioWorldContext::Core}] = elsewhere;
    }
}

std::string AudioWorldStringRegistry::GetAmbienceById(const std::string& id, AudioWorldContext context) const {
    if (auto found = m_ambienceRegistry.find({id, context}); found != m_ambienceRegistry.end()) return found->second;
    LogError("GetAmbienceById: Could not find entry for { worldId: " + id +
             ", AudioWorldContext: " + ToString(context) + " }");
    return "";
}

std::string AudioWorldStringRegistry::GetWorldMapAmbienceById(const std::string& id) const {
    auto found = m_ambienceRegistry.find({id, AudioWorldContext::View});
    if (found != m_ambienceRegistry.end()) return found->second;
    LogError("GetWorldMapAmbienceById: Cannot find ambience event for id: " + id);
    return "";
}

}  // namespace game::sound
