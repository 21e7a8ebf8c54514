// PowerupAdviceManagerBase: when a player who struggles should be pointed to the power-ups that lie unused.
#pragma once
#include "engine/core/Ref.h"

namespace game::bases {

class PowerupAdviceManagerBase : public Object {
public:
    virtual bool ShownInCurrentLevel() const = 0;
    virtual float HighlightDuration() const = 0;  // In seconds.
    virtual bool IsSoundEnabled() const = 0;
    // highestPowerupCount: how many there are of the power-up of which the player has most.
    virtual bool ShouldShowPowerupAdvice(int highestPowerupCount, bool isDynamicCamera) = 0;
    virtual void ResetStats() = 0;
};

struct PowerupAdviceShown {};  // A signal.

}  // namespace game::bases
