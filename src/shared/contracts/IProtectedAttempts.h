// A protection of the win streak may forgive an attempt at a level. Each protection binds this contract.
#pragma once
#include <optional>

#include "foundation/records/Levels.h"

namespace game::contracts {

class IProtectedAttempts {
public:
    virtual ~IProtectedAttempts() = default;
    virtual std::optional<records::LevelAttemptData> LastProtectedAttempt() = 0;
};

}  // namespace game::contracts
