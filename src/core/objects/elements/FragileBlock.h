// FragileBlock: an obstacle that the camera keeps well in view while it stands still.
#pragma once
#include "core/objects/Destroyable.h"

namespace game::objects {

class FragileBlock : public Destroyable, public ICriticalCameraObject {
public:
    static constexpr int EDITOR_MAX_HEALTH = 3;
    bool IsStatic() const;  // Returns true if no body moves it.

    bool IsCriticalForCamera() override { return IsStatic(); }
};

}  // namespace game::objects
