// Keeps a rectangle filling its anchors exactly. To avoid notches, use the engine's SafeArea.
#pragma once
#include "engine/ui/Layout.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::ui {

class SafeAreaAdjust : public runtime::SceneBehaviour, public IResized {
public:
    void OnStart() override { Adjust(); }

    void OnResized() override { Adjust(); }

    void Adjust();

    static bool IsIPhoneX() { return false; }
};

}  // namespace game::ui
