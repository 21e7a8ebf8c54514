// PieceInTransit shrinks a piece that a dispenser or a portal moves, and restores it even if it is popped meanwhile.
#pragma once
#include "engine/Forward.h"
#include "engine/physics/Body.h"
#include "engine/scene/Component.h"

namespace game::objects {

class PieceInTransit : public Component {
public:
    void OnDisabled() override;

    // Both factors are fractions of the piece's full size.
    void SetScale(float factor);
    void ScaleOver(float factor, float seconds);

    // Takes the piece out of the physics, so that only tweens move it.
    void Hold(const Ref<Collider>& collider);
    void EnableCollider();
    void Release();

    bool IsHeld() const { return m_bodyType.has_value(); }

private:
    Vec2 FullScale();

    std::optional<Vec2> m_fullScale;
    std::optional<BodyType> m_bodyType;
    Ref<Collider> m_collider;
    Ref<Tween> m_scaling;
};

}  // namespace game::objects
