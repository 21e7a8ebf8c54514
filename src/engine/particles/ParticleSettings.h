// ParticleSettings describes a particle effect. Lengths are in world units and angles in degrees, in the UI too, so
// that one effect serves both.
//   "ParticleSystem": { "bursts": [ { "count": [ 10, 14 ] } ], "life": [ 0.4, 0.7 ], "speed": [ 1, 3 ], "size": 0.2,
//                       "sprites": [ "art/particles/star" ], "colors": [ "#fff2a0", "#ff9a3c" ], "gravity": 4 }
#pragma once
#include "engine/core/Curve.h"
#include "engine/core/Random.h"
#include "engine/render/Material.h"
#include "engine/render/Sprite.h"

namespace game {

struct Spread {  // A random number in a range, written as 2 or [ 1, 3 ].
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
    Color Evaluate(float time) const;  // Returns white if there are no keys.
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
    float time = 0;  // Seconds after the start.
    Spread count = 10;
    int times = 1;
    float every = 0.1f;  // Seconds between repeats.

    void Describe(Fields& f) { f("time", time)("count", count)("times", times)("every", every); }
};

ENUM(EmitterKind, Point, Circle, Cone, Box, Edge)

struct EmitterShape {
    EmitterKind kind = EmitterKind::Point;
    float radius = 0.2f;  // A Circle emits outwards from within this radius. For a Cone it is the starting width.
    float inner = 0;      // A Circle emits nothing inside this fraction of the radius. At 1, all start on the rim.
    Vec2 size{1, 1};      // The size of a Box. An Edge uses only the width.
    float angle = 25;     // Cone, Box and Edge emit upwards, and at most this far to either side.

    void Describe(Fields& f) { f("kind", kind)("radius", radius)("inner", inner)("size", size)("angle", angle); }
};

struct ParticleTrail {   // A band that each particle draws behind it.
    float time = 0;      // Its length in seconds. 0 means no trail.
    float width = 0.5f;  // The width at its head, for a particle of size 1.

    void Describe(Fields& f) { f("time", time)("width", width); }
};

ENUM(ParticleSpace, World, Local)  // Local particles move, turn and scale with the object.
ENUM(ParticleFrames, Random, OverLife)

struct ParticleSettings {
    // --- Timing
    float duration = 1;
    bool loop = false;
    Spread delay;
    bool autoplay = true;   // The effect starts whenever its object is activated.
    bool prewarm = false;   // The effect starts as if it had run for one duration.
    bool unscaled = false;  // The effect ignores the time scale.
    float pace = 1;

    // --- Amounts
    Spread rate;              // Particles per second.
    Spread rateOverDistance;  // Particles per unit that the object moves.
    std::vector<ParticleBurst> bursts;
    int most = 1000;  // The most particles alive at once.

    // --- Starting values
    EmitterShape shape;
    Spread life = 1, speed = 1, size = 0.2f;  // The size is that of the longer side.
    Spread turn, spin;                        // In degrees, and in degrees per second.
    std::vector<Color> colors;                // Each particle takes one of these.
    Spread alpha = 1;

    // --- Motion
    ParticleSpace space = ParticleSpace::World;
    float gravity = 0;                  // In units/s^2. It pulls down however the object is turned.
    float drag = 0;                     // Roughly the fraction of the speed that is lost per second.
    float sway = 0;                     // Units to either side.
    float swayRate = 1;                 // Swings per second.
    Curve sizeOverLife, alphaOverLife;  // These are factors. Their time runs from 0 to 1.
    Curve turnOverLife;                 // Degrees added to the particle's angle.
    ColorCurve colorOverLife;

    // --- Drawing
    std::vector<Ref<Sprite>> sprites;  // Without any, a soft dot is used. Sprites of one atlas are drawn in one call.
    int columns = 1, rows = 1;         // They divide each sprite into equal frames, read row by row from the top.
    ParticleFrames frames = ParticleFrames::Random;
    Blend blend = Blend::Normal;  // A material overrides it.
    float flip = 0;               // Degrees per second about the vertical axis, like falling paper.
    float stretch = 0;  // Aligns the particle with its motion, and lengthens it by this much per unit of speed.
    ParticleTrail trail;

    void Describe(Fields& f);
};

}  // namespace game
