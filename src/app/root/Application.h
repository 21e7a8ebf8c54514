// Application is the composition root. It binds the services of every feature, and ends them with its scope.
//   Application game({.startsServices = false});      game.Play();      app.Run();
#pragma once
#include <string>

#include "engine/core/Task.h"

namespace game::root {

struct ApplicationOptions {
    // Whether the constructor starts the login and the services. Otherwise the splash scene does, as for a player.
    bool startsServices = true;
};

class Application {
public:
    explicit Application(const ApplicationOptions& options = {});
    ~Application();
    Application(const Application&) = delete;

    void StartServices();  // Does nothing once they are started.
    void Play();           // Takes the player's way: the boot scene, the splash screen, then home or the first level.
    void PlayLevel();      // Opens the player's next level as soon as the login has ended, without the splash screen.
};

}  // namespace game::root
