// A limit on requests to the server after failures, as the game parameters set it.
#pragma once
#include <string>

namespace game::parameters {
struct LimiterSettings;
}

namespace game::contracts {

class ILimiter {
public:
    virtual ~ILimiter() = default;
    virtual std::string LimiterName() const = 0;
    virtual void ApplySettings(const parameters::LimiterSettings& settings) = 0;
};

}  // namespace game::contracts
