// What the platform's login needs of the player safety service.
#pragma once

namespace game::contracts {

class IPlayerSafety {
public:
    virtual ~IPlayerSafety() = default;
    virtual void CheckOsprinBan() = 0;  // Shows the ban popup if the platform has banned the player.
};

}  // namespace game::contracts
