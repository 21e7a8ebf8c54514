// SyncManager: tells the game server of won levels.
#pragma once
#include "engine/core/Ref.h"
#include "foundation/records/enums/LevelEnums.h"

namespace game::bases {

class SyncManager : public Object {
public:
    // The player's progress moves on with it.
    virtual void CompleteLevel(int level, records::LevelType levelType, records::DifficultyLabelType difficulty) = 0;
    virtual void Flush() = 0;  // Sends at once whatever is waiting.
};

}  // namespace game::bases
