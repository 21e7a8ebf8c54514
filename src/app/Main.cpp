// The game:  ./play [SCENE]
#include <cstdio>

#include "engine/app/App.h"
#include "engine/core/Game.h"
#include "engine/scene/Scene.h"

int main(int argc, char** argv) {
    using namespace game;
    try {
        App app({.window = true});
        Scenes::Load(argc > 1 ? argv[1] : "Demo");
        app.Run();
        Scenes::Clear();
        return 0;
    } catch (const std::exception& e) {
        std::fprintf(stderr, "plimvale: %s\n", e.what());
        return 1;
    }
}
