// PinnedBody keeps a pooled piece static for one life, so that its next life does not hang in the air.
#pragma once
#include "engine/scene/Component.h"

namespace game::objects {

class PinnedBody : public Component {
public:
    static void Pin(const Ref<Entity>& piece);
    void OnDisabled() override;
};

}  // namespace game::objects
