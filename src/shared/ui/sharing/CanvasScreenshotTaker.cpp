#include "shared/ui/sharing/CanvasScreenshotTaker.h"

#include "engine/core/Game.h"
#include "engine/render/Drawing.h"
#include "engine/scene/Entity.h"
#include "engine/ui/Canvas.h"

namespace game::ui {

using SavedLayers = std::vector<std::pair<Ref<Entity>, int>>;

static void MoveToLayer(const Ref<Entity>& object, int layer, SavedLayers& saved) {
    saved.emplace_back(object, object->Layer());
    object->SetLayer(layer);
    for (auto& child : object->Children()) MoveToLayer(child, layer, saved);
}

// The colours are premultiplied, so this puts the picture on black.
static Ref<Texture> Opaque(const Texture& picture) {
    auto pixels = picture.Pixels();
    for (std::size_t alpha = 3; alpha < pixels.size(); alpha += 4) pixels[alpha] = 255;
    return New<Texture>(picture.Width(), picture.Height(), std::move(pixels));
}

Ref<Texture> CanvasScreenshotTaker::TakeScreenshot(const Ref<Canvas>& canvas, const ScreenshotSettings& settings) {
    auto camera = Camera::WithTag(settings.CameraTag);
    if (!camera && canvas) camera = canvas->GetCamera();
    if (!camera || !canvas) {
        LogError("A screenshot needs a canvas and a camera.");
        return nullptr;
    }
    auto mask = camera->Mask();
    auto background = camera->Background();
    SavedLayers layers;
    Ref<Texture> picture;
    Guarded("CanvasScreenshotTaker", [&] {
        MoveToLayer(canvas->Owner(), settings.NewTempLayer, layers);
        camera->SetMask({1u << settings.NewTempLayer});
        camera->SetBackground(std::nullopt);
        picture = Opaque(*Drawing::Picture(*camera, settings.RenderTextureWidth, settings.RenderTextureHeight));
    });
    camera->SetMask(mask);
    camera->SetBackground(background);
    for (auto& [object, layer] : layers) object->SetLayer(layer);
    return picture;
}

}  // namespace game::ui
