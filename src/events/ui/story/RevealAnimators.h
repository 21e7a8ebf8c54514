// How a picture of a story appears: uncovered from its middle, or growing.
#pragma once
#include "engine/Forward.h"
#include "shared/ui/animators/BaseAnimator.h"

namespace game::events {

class MaskRevealAnimator : public ui::BaseAnimator {  // Uncovers what lies below the mask.
public:
    void Describe(Fields& f) override;
    Task<> RevealAsync(CancelToken ct = {});

private:
    Ref<Mask> m_maskContainer;
    float m_revealDuration = 0.6f;  // In seconds.
    Ease m_revealEase = Ease::OutCubic;
};

class NarrativeBeatRevealAnimator : public ui::BaseAnimator {  // Lets an object grow from nothing.
public:
    void Describe(Fields& f) override;
    Task<> RevealAsync(Ref<Entity> target, CancelToken ct = {});

private:
    Vec2 m_scaleVector{1, 1};  // The final scale.
    float m_animationDurationSec = 0.5f;
    Curve m_revealAnimationCurve;  // Without keys the growth slows down towards its end.
};

}  // namespace game::events
