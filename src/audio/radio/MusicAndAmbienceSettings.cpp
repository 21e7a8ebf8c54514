/*
 * Binds each field to the key of the same name, for the settings as a whole and for one music
 * definition. The key strings are the contract with the authored data, so a member can be renamed
 * freely only while its string stays.
 */
#include "audio/radio/MusicAndAmbienceSettings.h"

#include "engine/core/Game.h"

namespace game::audio {

void MusicAndAmbienceSettings::MusicDefinition::Describe(Fields& f) {
    f("EventName", EventName)("HeadLengthInSeconds", HeadLengthInSeconds);
    f("BodyLengthInSeconds", BodyLengthInSeconds)("TailLengthInSeconds", TailLengthInSeconds);
    f("OverrideMetagameMusic", OverrideMetagameMusic)("OverrideLevelMusic", OverrideLevelMusic);
    f("OverrideSpecialLevelMusic", OverrideSpecialLevelMusic);
}

// ExtraMusic is a list, and the keys inside its entries are the ones that
// MusicDefinition::Describe names.
void MusicAndAmbienceSettings::Describe(Fields& f) {
    f("ExtraMusic", ExtraMusic)("CustomCollectableCollectSound", CustomCollectableCollectSound);
    f("CustomCollectableCollisionSound", CustomCollectableCollisionSound);
    f("CustomAmbienceAudioEvent", CustomAmbienceAudioEvent);
    f("CustomMetagameAmbienceAudioEvent", CustomMetagameAmbienceAudioEvent);
    f("CustomLevelAmbienceAudioEvent", CustomLevelAmbienceAudioEvent);
    f("CustomEventTokenFlierAudioEvent", CustomEventTokenFlierAudioEvent)("PriorityValue", PriorityValue);
}

}  // namespace game::audio
