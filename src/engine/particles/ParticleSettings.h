// What a particle effect looks like. Lengths are in world units and turns in degrees, in the UI too, so that one effect
// serves both.
//   "ParticleSystem": { "bursts": [ { "count": [ 10, 14 ] } ], "life": [ 0.4, 0.7 ], "speed": [ 1, 3 ], "size": 0.2,
//                       "sprites": [ "art/particles/star" ], "colors": [ "#fff2a0", "#ff9a3c" ], "gravity": 4 }
#pragma once
#include "engine/core/Curve.h"
#include "engine/core/Random.h"
#include "engine/render/Material.h"
#include "engine/render/Sprite.h"

namespace game {

struct Spread {  // a number drawn between two:  2  or  [ 1, 3 ]
    float min = 0, max = 0;
    constexpr Spread() = default;

    constexpr Spread(float both) : min(both), max(both) {}

    constexpr Spread(float min, float max) : min(min), max(max) {}

    float Pick(Random& random) const { return min == max ? min : random.Range(min, max); }

    Spread& operator*=(float factor) { return *this = {min * factor, max * factor}; }

    friend constexpr bool operator==(Spread, Spread) = default;
};

// A colour over time:  [ "#ffffff", "#ff8800", "#ff880000" ]  evenly spread, or keys  [ [ 0, "#ffffff" ], [ 0.8, ... ]
// ].
struct ColorCurve {
    struct Key {
        float time = 0;
        Color color;
        friend bool operator==(const Key&, const Key&) = default;
    };

    std::vector<Key> keys;
    Color Evaluate(float time) const;  // white without keys
    friend bool operator==(const ColorCurve&, const ColorCurve&) = default;
};

namespace detail {
extern const FieldType spreadType, colorCurveType;
}

template <> struct FieldTypeOf<Spread> {
    static constexpr const FieldType& value = detail::spreadType;
};

template <> struct FieldTypeOf<ColorCurve> {
    static constexpr const FieldType& value = detail::colorCurveType;
};

struct ParticleBurst {
    float time = 0;  // seconds after the start
    Spread count = 10;
    int times = 1;
    float every = 0.1f;  // seconds between those times

    void Describe(Fields& f) { f("time", time)("count", count)("times", times)("every", every); }
};

ENUM(EmitterKind, Point, Circle, Cone, Box, Edge)

struct EmitterShape {
    EmitterKind kind = EmitterKind::Point;
    float radius = 0.2f;  // Circle: anywhere within, moving outwards. Cone: the width it starts on
    float inner = 0;      // Circle: nothing starts nearer than this part of the radius; 1: all on the rim
    Vec2 size{1, 1};      // Box; Edge uses the width
    float angle = 25;     // Cone, Box and Edge: up, and at most this far to either side

    void Describe(Fields& f) { f("kind", kind)("radius", radius)("inner", inner)("size", size)("angle", angle); }
};

struct ParticleTrail {   // a band that each particle draws behind it
    float time = 0;      // seconds it reaches back; 0: none
    float width = 0.5f;  // where it begins, for a particle of size 1

    void Describe(Fields& f) { f("time", time)("width", width); }
};

ENUM(ParticleSpace, World, Local)  // Local: particles move, turn and grow with the object
ENUM(ParticleFrames, Random, OverLife)

struct ParticleSettings {
    // When
    float duration = 1;
    bool loop = false;
    Spread delay;
    bool autoplay = true;   // starts whenever its object is activated
    bool prewarm = false;   // starts as if it had run for one duration
    bool unscaled = false;  // runs on while the game's time stands still
    float pace = 1;

    // How many
    Spread rate;              // a second
    Spread rateOverDistance;  // for each unit that the object moves
    std::vector<ParticleBurst> bursts;
    int most = 1000;  // alive at once

    // At birth
    EmitterShape shape;
    Spread life = 1, speed = 1, size = 0.2f;  // size: of the longer side
    Spread turn, spin;                        // degrees, degrees a second
    std::vector<Color> colors;                // one of these
    Spread alpha = 1;

    // On its way
    ParticleSpace space = ParticleSpace::World;
    float gravity = 0;                  // units/s^2 downwards, whatever way the object is turned
    float drag = 0;                     // part of the speed lost in a second, roughly
    float sway = 0;                     // units to either side
    float swayRate = 1;                 // times a second
    Curve sizeOverLife, alphaOverLife;  // factors; time runs from 0 to 1
    Curve turnOverLife;                 // degrees on top
    ColorCurve colorOverLife;

    // How it is drawn
    std::vector<Ref<Sprite>> sprites;  // none: a soft dot. Best of one atlas, which makes one draw of all
    int columns = 1, rows = 1;         // of equal frames in each sprite, row by row from the top
    ParticleFrames frames = ParticleFrames::Random;
    Blend blend = Blend::Normal;  // where no material says otherwise
    float flip = 0;               // degrees a second about its upright axis, as falling paper
    float stretch = 0;            // looks where it flies, longer by this for each unit a second
    ParticleTrail trail;

    void Describe(Fields& f);
};

}  // namespace game
