// TouchFeedback: the answer to a finger within the same frame. The picture gives way under it and springs back, and
// shakes when the touch cannot do anything.
//   "TouchableObject": {}, "TouchFeedback": { "m_visuals": "#Pressed" }
#pragma once
#include "engine/scene/Component.h"

namespace game::objects {

class TouchFeedback : public Component {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnEnabled() override;
    void Refuse();

private:
    void Press();
    void Release(bool stillOnObject);
    Ref<Entity> m_visuals;  // It needs its own object, since this component sets place and size.
    bool m_isPressed = false;
};

}  // namespace game::objects
