// BoosterPreviewArrow runs along one line of a highlighted booster's blast, to show its direction and reach.
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Entity.h"
#include "foundation/records/enums/BoosterEnums.h"

namespace game::boosters {

class BoosterPreviewArrow : public Component {
public:
    ENUM_MEMBER(Direction, left, down, right, up)

    void Describe(Fields& f) override;
    void Setup(Direction direction, float maxDistance, records::BlastFlag blastFlags);
    void UpdateTime(float time);  // The arrow leaves the booster at 0 and reaches the end of the blast at 1.

private:
    Color m_ruskTint, m_quilloTint;
    Ref<Entity> m_arrow;   // Its picture points to the left.
    float m_delay = 0;     // The time at which the fade starts.
    float m_animTime = 0;  // The speed of the fade.
    float m_offset = 0;    // The local depth of the arrow.

    float m_maxDistance = 0;
    Vec2 m_direction;
    Ref<SpriteRenderer> m_arrowSpriteRenderer;
};

}  // namespace game::boosters
