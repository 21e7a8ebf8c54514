// A WaterMask joins the level's sky, so that it is drawn with the sky, and follows the water from there.
#pragma once
#include "engine/core/Math.h"
#include "engine/scene/Component.h"

namespace game::level {
class TevikLevel;
}

namespace game::mechanics {

class WaterMask : public Component {
public:
    void Describe(Fields& f) override;

    void OnStart() override { JoinSky(); }

    void OnFrame() override;

private:
    void JoinSky();

    Ref<Entity> m_follow;
    Vec2 m_offset;
    Ref<level::TevikLevel> m_level;
    bool m_init = false;
};

}  // namespace game::mechanics
