// MusicAndAmbienceSettings: the music and the sounds that the configuration of a live event names.
#pragma once
#include "engine/core/Fields.h"

namespace game::audio {

class MusicAndAmbienceSettings {
public:
    struct MusicDefinition {
        void Describe(Fields& f);

        std::string EventName;
        float HeadLengthInSeconds = 0, BodyLengthInSeconds = 0, TailLengthInSeconds = 0;
        bool OverrideMetagameMusic = false, OverrideLevelMusic = false, OverrideSpecialLevelMusic = false;
    };

    void Describe(Fields& f);

    std::vector<MusicDefinition> ExtraMusic;
    std::string CustomCollectableCollectSound, CustomCollectableCollisionSound;
    std::string CustomAmbienceAudioEvent, CustomMetagameAmbienceAudioEvent, CustomLevelAmbienceAudioEvent;
    std::string CustomEventTokenFlierAudioEvent;  // The event's badge posts it for each flying token.
    float PriorityValue = 100;
};

}  // namespace game::audio
