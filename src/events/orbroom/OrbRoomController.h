// IOrbRoomController opens the orb room.
#pragma once
#include "engine/core/Ref.h"

namespace game::orbroom {

class OrbsRoomPopup;

class IOrbRoomController {
public:
    virtual ~IOrbRoomController() = default;
    virtual Ref<OrbsRoomPopup> ShowNimbraPassOrbRoom() = 0;  // Returns null if no popup could be shown.
};

}  // namespace game::orbroom
