// PreLevelBoosters: places the boosters that the player did not form: those chosen before the level, those of a win
// streak, and those that come with bought moves.
#pragma once
#include "foundation/records/enums/BoosterEnums.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::boosters {

class PreLevelBoosters : public runtime::SceneBehaviour {
public:
    struct ExtraBoostersEvent {  // signal
        std::vector<records::BoosterType> ExtraBoosters;
    };

    virtual Routine CreateBoosters(bool transitionsSkipped) = 0;
    virtual void SpawnExtraBoosters(std::vector<records::BoosterType> spawnedBoosters) = 0;
    virtual int GetMinimumBoosters() = 0;                // of a win streak
    virtual bool WaitingOnLevelStartBlasts() const = 0;  // no taps meanwhile
};

}  // namespace game::boosters
