// The game:  ./play [LEVEL | SCENE]      goes on with the next level, or shows that one; a scene of the samples alone
#include <cstdio>

#include "app/root/GameRoot.h"
#include "engine/app/App.h"
#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "shared/contracts/IInventory.h"

int main(int argc, char** argv) {
    using namespace game;
    try {
        std::string wish = argc > 1 ? argv[1] : "";
        int level = std::atoi(wish.c_str());
        App app({.window = true});
        std::optional<root::GameRoot> game;
        if (wish.empty() || level > 0) {
            game.emplace();
            if (level > 0) Scenes::Services()->Resolve<contracts::ICoreProgress>()->SetCurrentLevelNumber(level);
            game->Play();
        } else {
            Scenes::Load(wish);
        }
        app.Run();
        game.reset();
        Scenes::Clear();
        return 0;
    } catch (const std::exception& e) {
        std::fprintf(stderr, "plimvale: %s\n", e.what());
        return 1;
    }
}
