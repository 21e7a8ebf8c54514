// GlTextures: the device's copies of textures, made when first drawn and given back with the texture.
#pragma once
#include <GLES3/gl3.h>

#include "engine/render/Texture.h"

namespace game {

class GlTextures {
public:
    static GLuint Get(const Ref<Texture>& texture);  // up to date and bound to the active unit; none: all white
    static void Bind(int unit, const Ref<Texture>& texture);
};

}  // namespace game
