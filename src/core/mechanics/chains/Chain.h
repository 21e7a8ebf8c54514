// Chain: holds two objects of the level together until one of them goes.
#pragma once
#include "engine/scene/Entity.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::mechanics {

class Chain : public runtime::SceneBehaviour {
public:
    virtual Ref<Entity> AnchorOne() = 0;
    virtual Ref<Entity> AnchorTwo() = 0;
    virtual void ManualUnlinkAnchorOne() = 0;  // as if that object had gone
    virtual void ManualUnlinkAnchorTwo() = 0;
};

}  // namespace game::mechanics
