#include "engine/tween/Fade.h"

#include "engine/core/Game.h"

namespace game {

float AlphaOf(const Entity& e) {
    if (auto group = e.Find<FadeGroup>()) return group->Alpha();
    auto renderer = e.Find<Renderer>();
    return renderer ? renderer->Tint().a : 1;
}

void SetAlpha(const Entity& e, float alpha) {
    if (auto group = e.Find<FadeGroup>())
        group->SetAlpha(alpha);
    else if (auto renderer = e.Find<Renderer>())
        renderer->SetTint(renderer->Tint().WithAlpha(alpha));
}

Ref<ValueTween<float>> AlphaTo(const Ref<Entity>& e, float alpha, float duration) {
    return ValueTween<float>::Make(e, [e] { return AlphaOf(*e); }, [e](float a) { SetAlpha(*e, a); }, alpha, duration);
}

Ref<ValueTween<Color>> ColorTo(const Ref<Renderer>& r, Color color, float duration) {
    return ValueTween<Color>::Make(
        r->Owner(), [r] { return r->Tint(); }, [r](Color c) { r->SetTint(c); }, color, duration);
}

}  // namespace game
