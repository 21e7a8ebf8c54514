// What designers say of the game's sounds, in content/sounds/: events in events/*.json, the mixer in Mixer.json.
#pragma once
#include "engine/scene/Assets.h"
#include "engine/sound/Mixer.h"

namespace game {

struct SoundRange {  // a number, or [ from, to ] to choose from each time
    float from = 0, to = 0;

    SoundRange(float value = 0) : from(value), to(value) {}
};

template <> struct FieldTypeOf<SoundRange> {
    static const FieldType value;
};

ENUM(SoundChoice, Random, InTurn, Together)  // Random: never the same twice running

//   "ui/ui_select": { "sounds": [ "sounds/tap" ], "volume": [ 0.8, 1 ], "pitch": [ -0.3, 0.3 ], "most": 2 }
struct SoundEvent {
    std::vector<Ref<Sound>> sounds;
    SoundChoice choice = SoundChoice::Random;
    SoundRange volume = 1, pitch;       // pitch in semitones
    std::vector<float> climb;           // semitones: each post goes a step on, and starts over after a pause of
    float climbPause = 0.7f;            // so many seconds
    std::string bus = "Effects";        // as Mixer.json names it
    int most = 8;                       // play at once, 0 for any number; the oldest gives way
    float cooldown = 0;                 // seconds after a post in which others are silent
    float apart = 0;                    // seconds between posts that come at once: the later ones wait for their turn
    bool loop = false;                  // a loop ends with the life of the object it was posted for
    float loopFrom = 0;                 // seconds; what is before it is heard once
    float fadeIn = 0, fadeOut = 0.05f;  // seconds; fadeOut when it is stopped
    float width = 0.4f;                 // how far it leans to the side on which its object is seen, 0 to 1
    int priority = 0;
    std::vector<std::string> stops;  // events that it ends
    void Describe(Fields& f);
};

class SoundEvents : public ConfigAsset {
public:
    void Describe(Fields& f) override { f("events", events); }

    std::map<std::string, SoundEvent> events;
};

}  // namespace game
