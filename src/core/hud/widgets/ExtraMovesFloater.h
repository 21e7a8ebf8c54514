// ExtraMovesFloater: a token of moves that flies on a bow to a target and is destroyed there.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Curve.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::hud {

class ExtraMovesFloater : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;

    // Targets are world positions. Without an image the first form does nothing.
    void Setup(const Ref<Sprite>& image, Vec2 target, Action<> onComplete, float timerMultiplier);
    void Setup(Vec2 target, Action<> onComplete);
    Routine MoveSequence(Vec2 end, Action<> onComplete);

    float Timer() const { return m_timer; }

private:
    Ref<Image> m_image;
    Curve m_curve = Curve::Smooth(0, 0, 1, 1);
    float m_timer = 0.75f;               // The flight takes this many seconds.
    float m_horizontalDisplacement = 1;  // This is in world units.
};

}  // namespace game::hud
