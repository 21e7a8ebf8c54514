// AudioWorldStringRegistry: the ambience of each world, by the world's id and by where the player is.
#pragma once
#include <map>
#include <string>

#include "engine/core/Ref.h"
#include "foundation/records/enums/AudioEnums.h"

namespace game::sound {

class AudioWorldStringRegistry : public Object {
public:
    AudioWorldStringRegistry();
    // Both log an error and return an empty name for an unknown world.
    std::string GetAmbienceById(const std::string& id, records::AudioWorldContext context) const;
    std::string GetWorldMapAmbienceById(const std::string& id) const;

private:
    std::map<std::pair<std::string, records::AudioWorldContext>, std::string> m_ambienceRegistry;
};

}  // namespace game::sound
