// An animation that starts at the end of the celebration of a won level, and for which the popup stays open.
#pragma once

namespace game::contracts {

class ILevelCompleteHold {
public:
    virtual ~ILevelCompleteHold() = default;
    virtual bool HoldsLevelComplete() const = 0;  // The popup asks every frame after its sequence has ended.
};

}  // namespace game::contracts
