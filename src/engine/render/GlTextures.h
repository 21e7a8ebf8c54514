// GlTextures: the device's copies of textures, made when first drawn and given back with the texture.
#pragma once
#include <GLES3/gl3.h>

#include "engine/render/Texture.h"

namespace game {

class GlTextures {
public:
    static bool TakeUploadedPage();  // Whether an atlas page was uploaded since the last call.
    // Updates the texture and binds it to the active unit. Null gives plain white.
    static GLuint Get(const Ref<Texture>& texture);
    static void Bind(int unit, const Ref<Texture>& texture);
};

}  // namespace game
