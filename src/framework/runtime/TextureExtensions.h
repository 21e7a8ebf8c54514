// Pictures for avatars and frames, made from others.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Ref.h"

namespace game::runtime {

class TextureExtensions {
public:
    // The square in the middle of the picture, size pixels wide.
    static Ref<Texture> CropToSquareAndResample(const Ref<Texture>& texture, int size);
};

}  // namespace game::runtime
