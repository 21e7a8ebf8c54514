// Fades of images as routines, and a request for a new layout. A callback runs even if the image is missing.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Math.h"
#include "engine/core/Routine.h"

namespace game::ui {

class UIUtils {
public:
    static void MarkParentLayoutForRebuild(const Ref<Entity>& object);
    static Routine Fade(Ref<Image> image, float to, float duration, Action<> callback = {});
    static Routine Fade(Ref<Image> image, float from, float to, float duration, Action<> callback = {});
    static Routine ColorFade(Ref<Image> image, Color to, float duration, Action<> callback = {});
};

}  // namespace game::ui
