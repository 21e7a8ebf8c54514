/*
 * Turns an easing and a progress t into the share of the change that is reached. Evaluate computes
 * Spring, Punch and Shake directly; for the rest KindOf finds a family and a form, InForm gives
 * the family's "in" curve, and the other forms are mirrored from it.
 */
#include "engine/tween/Ease.h"

namespace game {
namespace {

float Bounce(float t) {  // This is the form for "out".
    constexpr float N = 7.5625f, D = 2.75f;

    // Each entry is a parabola in units of 1 / D. As N is D squared, the first reaches 1 at t = 1
    // / D; the second dips to 0.75 at 1.5 / D and is back at 1 at 2 / D.
    static constexpr struct {
        float until, middle, floor;
    } JUMPS[] = {{1, 0, 0}, {2, 1.5f, 0.75f}, {2.5f, 2.25f, 0.9375f}, {3, 2.625f, 0.984375f}};

    for (auto& jump : JUMPS) {
        float x = t - jump.middle / D;
        if (t < jump.until / D) return N * x * x + jump.floor;
    }
    return 1;
}

float Elastic(float t) {  // This is the form for "out".
    // The ends are returned exactly, as the formula would give about 1.0005 at t = 1.
    if (t <= 0 || t >= 1) return Clamp01(t);
    return std::pow(2.0f, -10 * t) * std::sin((t * 10 - 0.75f) * (2 * PI / 3)) + 1;
}

// The rest are powers and their like, given in their "in" form: slow at first.
float InForm(Ease family, float t) {
    constexpr float OVERSHOOT = 1.70158f;
    switch (family) {
        case Ease::InQuad: return t * t;
        case Ease::InCubic: return t * t * t;
        case Ease::InQuart: return t * t * t * t;
        case Ease::InQuint: return t * t * t * t * t;
        case Ease::InSine: return 1 - std::cos(t * PI / 2);
        case Ease::InExpo: return t <= 0 ? 0 : std::pow(2.0f, 10 * (t - 1));
        case Ease::InCirc: return 1 - std::sqrt(std::max(0.0f, 1 - t * t));
        case Ease::InBack: return t * t * ((OVERSHOOT + 1) * t - OVERSHOOT);
        case Ease::InBounce: return 1 - Bounce(1 - t);
        case Ease::InElastic: return 1 - Elastic(1 - t);
        default: return t;
    }
}

enum Form { In, Out, InOut };

struct Kind {
    Ease family;
    Form form;
};

Kind KindOf(Ease e) {
    switch (e) {  // The quadratic ones have another order.
        case Ease::OutQuad: return {Ease::InQuad, Out};
        case Ease::InQuad: return {Ease::InQuad, In};
        case Ease::InOutQuad: return {Ease::InQuad, InOut};
        default: break;
    }
    // From InCubic on, the families must stand in threes: In, Out, InOut. OutSine is 10 places
    // after InCubic, so 10 / 3 * 3 = 9 leads to InSine and 10 % 3 = 1 means Out.
    int n = static_cast<int>(e) - static_cast<int>(Ease::InCubic);
    if (n < 0 || e >= Ease::Spring) return {Ease::Linear, In};
    return {static_cast<Ease>(static_cast<int>(Ease::InCubic) + n / 3 * 3), static_cast<Form>(n % 3)};
}
}  // namespace

float Evaluate(Ease ease, float t) {
    switch (ease) {
        case Ease::Spring:
            // Without the clamp, t above 1 would raise a negative number to a fractional power,
            // which gives NaN.
            t = Clamp01(t);
            return (std::sin(t * PI * (0.2f + 2.5f * t * t * t)) * std::pow(1 - t, 2.2f) + t) * (1 + 1.2f * (1 - t));
        case Ease::Punch: return std::sin(t * 6 * PI) * (1 - t);
        case Ease::Shake: return std::sin(t * 16 * PI) * (1 - t);
        default: break;
    }
    auto [family, form] = KindOf(ease);
    if (form == In) return InForm(family, t);
    if (form == Out) return 1 - InForm(family, 1 - t);
    // Each half runs the curve at double speed and half height. For InOutQuad, 0.25 gives 0.25 / 2
    // = 0.125 and 0.75 gives 1 - 0.125 = 0.875.
    return t < 0.5f ? InForm(family, 2 * t) / 2 : 1 - InForm(family, 2 - 2 * t) / 2;
}

}  // namespace game
