// Application is the composition root. It binds the services of every feature, and ends them with its scope.
//   Application game({.startsServices = false});      game.Play();      app.Run();
#pragma once
#include <memory>
#include <string>

#include "foundation/records/enums/ItemEnums.h"

namespace game::backend {
class LocalBackend;
}

namespace game::root {

struct ApplicationOptions {
    // Whether the constructor starts the login and the services. Otherwise the splash scene does, as for a player.
    bool startsServices = true;
    std::string serverUrl{};  // Without one, the game runs a server of its own, with its data in the user folder.
};

class Application {
public:
    explicit Application(const ApplicationOptions& options = {});
    ~Application();
    Application(const Application&) = delete;

    void StartServices();  // Does nothing once they are started.
    void Play();           // Takes the player's way: the boot scene, the splash screen, then home or the first level.

    // --- For developers and tests
    static bool HasSettled();  // Whether the services have started, and the login and its sync have ended either way.
    // Once it has settled, opens this level without the splash screen. With 0 it is the player's next level.
    void PlayLevel(int number = 0);
    // These change the player on the device and on the game's own server, whose next answer would undo them otherwise.
    static void SetNextLevel(int number);
    static void SetItemCount(records::ItemType type, const std::string& id, int count);
    static std::string PlayerTag();  // Names the player in commands to the game's own server. It is "" without a login.
    static std::string NewestTag(const std::string& players);  // The first one in the answer to the command "players".

private:
    std::unique_ptr<backend::LocalBackend> m_backend;
};

}  // namespace game::root
