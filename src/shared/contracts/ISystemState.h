// A service that adds its state, as a few digits, to the code that the network error popup shows.
#pragma once
#include <string>

namespace game::contracts {

class ISystemState {
public:
    virtual ~ISystemState() = default;
    virtual void AppendSystemState(std::string& text) = 0;
};

}  // namespace game::contracts
