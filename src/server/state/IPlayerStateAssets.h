// A service that knows which assets the features will need for a player state. They are read over several frames before
// the state is handed out.
#pragma once
#include <string>
#include <vector>

namespace game::server {

struct PlayerStateResponse;

class IPlayerStateAssets {
public:
    virtual ~IPlayerStateAssets() = default;
    virtual std::vector<std::string> AssetsFor(const PlayerStateResponse& state) = 0;
};

}  // namespace game::server
