// ISingleUse marks placed objects that are destroyed with their level, because they cannot be reset for a pool.
#pragma once

namespace game::objects {

struct ISingleUse {
    virtual ~ISingleUse() = default;
};

}  // namespace game::objects
