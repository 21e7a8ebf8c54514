// Helpers for the look of animated elements.
#pragma once
#include "core/objects/elements/SkeletalAnimator.h"
#include "engine/Forward.h"
#include "engine/core/Curve.h"

namespace game::level {
class TevikLevel;
}

namespace game::runtime {
class AnimationCurveVariable;
}

namespace game::mechanics {

using Animation = objects::SkeletalAnimator::Animation;

// These two replace whatever was queued. They do nothing without an animator.
void PlayAlone(const Ref<objects::SkeletalAnimator>& animator, const Animation& animation);
void PlayThen(const Ref<objects::SkeletalAnimator>& animator, const Animation& first, const Animation& next);

// The wait is limited, because an animation does not advance while its figure is hidden.
Routine WaitForAnimation(Ref<objects::SkeletalAnimator> animator);

// Returns the colour's entry. A short list repeats. An empty list or a negative colour gives null.
template <class T> Ref<T> OfColor(const std::vector<Ref<T>>& list, int color) {
    return list.empty() || color < 0 ? nullptr : list[static_cast<std::size_t>(color) % list.size()];
}

// A new element is hidden while a picture of it flies to its place.
struct EntranceFlight {
    Ref<Entity> flyer;  // This template has a sprite renderer.
    Ref<Sprite> sprite;
    Ref<runtime::AnimationCurveVariable> curve;
    float duration = 0;  // In seconds.
    float startScale = 1;
    bool tumbles = false;  // The flyer takes either side, turns and flips.

    // The callback gets the flyer's last angle. It is not called when the element has gone meanwhile.
    void Start(const Ref<level::TevikLevel>& level, Vec2 from, const Ref<Entity>& element, const Ref<Entity>& figure,
               Action<float> onLanded) const;
};

}  // namespace game::mechanics
