// GlShader: a program on the graphics device, with the values that materials give it by name.
// A shader is a file content/shaders/NAME.glsl with the function that gives a pixel's colour, premultiplied by alpha:
//   uniform float _time;
//   vec4 Shade() { return Dye(texture(picture, uv + 0.01 * sin(_time + spot.yx * 6.0))); }
// It may use picture, uv, spot (where in the whole picture, 0 to 1), at (where in the world) and light and dark, the
// two colours of the vertex; Dye colours a picture's pixel with them.
#pragma once
#include <GLES3/gl3.h>

#include "engine/render/Material.h"

namespace game {

class GlShader {
public:
    // An unknown or faulty shader is logged once as an error, and the plain one is returned.
    static GlShader& Get(const std::string& name, bool masked);

    void Use(const Affine& toClip);
    void SetMask(const Affine& toMask);
    // Later sources win. A value that none of them names is 0, and such a texture is white.
    using BindTexture = void (*)(int unit, const Ref<Texture>& texture);
    void Apply(std::initializer_list<const MaterialValues*> sources, BindTexture bind);

    bool HasValues() const { return !m_values.empty(); }

    static constexpr int PICTURE_UNIT = 0, MASK_UNIT = 1, FIRST_FREE_UNIT = 2;

private:
    struct Value {
        std::string name;
        GLint place;
        GLenum type;
        GLint count;
    };

    static bool Build(const std::string& body, bool masked, GlShader& shader, std::string& problem);
    void SetNumbers(const Value& value, std::initializer_list<const MaterialValues*> sources) const;
    GLuint m_program = 0;
    GLint m_axes = 0, m_origin = 0, m_maskAxes = 0, m_maskOrigin = 0;
    std::vector<Value> m_values;
};

}  // namespace game
