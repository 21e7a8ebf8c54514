// Launch is one run of the game, from its start to its end. It is the only part of the driver that knows how the game
// is started and how a player's progress is stored.
#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace game::root {
class Application;
}

namespace game::driver {

constexpr int FIRST_REWARD_LEVEL = 20;

struct Player {
    int level = 1;  // The next level to play.
    // Counts by item id, such as "HardCoin", "Hammer" or "Booster1". Other items stay as a new player has them.
    std::map<std::string, int> items;
    bool atHome = false;  // Past level 1, whether the game opens on the home screen instead of in the level.
};

class Launch {
public:
    Launch(const std::string& serverUrl, std::string serverFolder);  // Starts the services.
    ~Launch();  // Ends the game as closing its window does, and clears all static state.

    void Open();       // Shows the splash screen, which leads home or into the first level.
    void OpenLevel();  // Opens the next level without the splash screen and the home screen.

    bool HasSettled() const;  // Whether the login and its sync have ended.
    std::string PlayerTag() const;
    std::string Command(const std::vector<std::string>& words) const;  // Runs an operator's command.

    // Gives the player this progress, and marks the introductions of earlier levels as seen.
    void Become(const Player& player);
    void SetNextLevel(int level);
    int NextLevel() const;
    int ItemCount(const std::string& id) const;

private:
    std::string m_serverFolder;  // It is empty for the server inside the game.
    std::unique_ptr<root::Application> m_root;
};

}  // namespace game::driver
