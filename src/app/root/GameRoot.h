// GameRoot: starts the services of the game and opens its first level.
//   GameRoot game;      game.Play();      app.Run();        // it ends with its scope, not with its last reference
// From there on the game leads itself: a won level opens the next, and who leaves a level comes to the start screen.
#pragma once
#include "engine/core/Container.h"
#include "engine/core/Task.h"

namespace game::runtime {
class IInitializable;
}

namespace game::root {

class GameRoot : public Object {
public:
    GameRoot();  // binds, makes and initialises the services of Scenes::Services()
    ~GameRoot() override;

    void Play() { Open().Forget(); }  // the level after the last one that was won, or the start screen

private:
    static Task<> Open();
    void OnLoadMetaScene();
    std::vector<Ref<runtime::IInitializable>> m_started;  // in their order
};

}  // namespace game::root
