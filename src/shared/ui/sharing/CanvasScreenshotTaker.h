// Renders one canvas alone into an opaque picture, and leaves the scene as it was.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Game.h"

namespace game::ui {

struct ScreenshotSettings {
    int NewTempLayer = 19;  // No other object may be on this layer.
    int RenderTextureWidth = 1024, RenderTextureHeight = 1024;
    std::string CameraTag = "UICamera";  // Without such a camera, the canvas's own is used.
};

class CanvasScreenshotTaker {
public:
    // A failure is logged, and the result is null.
    static Ref<Texture> TakeScreenshot(const Ref<Canvas>& canvas, const ScreenshotSettings& settings = {});
};

}  // namespace game::ui
