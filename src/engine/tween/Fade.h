// Tweens of what is seen: colours and alpha.    AlphaTo(popup, 0, 0.2f)->OnComplete(this, &X::Close);
#pragma once
#include "engine/render/Renderer.h"
#include "engine/tween/Tween.h"

namespace game {

// Returns the alpha of the object's FadeGroup if it has one, or else that of its own renderers.
float AlphaOf(const Entity& e);
void SetAlpha(const Entity& e, float alpha);
Ref<ValueTween<float>> AlphaTo(const Ref<Entity>& e, float alpha, float duration);
Ref<ValueTween<Color>> ColorTo(const Ref<Renderer>& renderer, Color color, float duration);

}  // namespace game
