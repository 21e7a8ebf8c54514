/*
 * Builds device programs around the Shade function of a shader file and gives them the values of
 * materials. Get builds a program at the first request for its name and keeps it, and Build lists
 * the uniforms that are not the engine's own. Apply goes through that list and looks each name up
 * in the sources it is given. Use must come before SetMask and Apply, since OpenGL sets uniforms
 * on the program in use.
 */
#include "engine/render/GlShader.h"

#include "engine/core/Game.h"
#include "engine/scene/Content.h"

namespace game {
namespace {

// A body with its own Place moves the vertices; otherwise they stay where they are. The variable
// at is set before Place runs, so that Place can read it, and again to the moved position. The
// mask and the view both use the moved one.
constexpr const char* VERTEX = R"(
precision highp float;
layout(location = 0) in vec2 inAt;
layout(location = 1) in vec2 inUv;
layout(location = 2) in vec4 inLight;
layout(location = 3) in vec4 inDark;
layout(location = 4) in vec2 inSpot;
uniform vec4 viewAxes;
uniform vec2 viewOrigin;
out vec2 at, uv, spot;
out vec4 light, dark;
#ifdef MASKED
uniform vec4 maskAxes;
uniform vec2 maskOrigin;
out vec2 maskUv;
#endif
#ifdef VERTEX
vec2 Place();
#else
vec2 Place() { return inAt; }
#endif
void main() {
    uv = inUv; spot = inSpot; light = inLight; dark = inDark; at = inAt;
    at = Place();
#ifdef MASKED
    maskUv = maskAxes.xy * at.x + maskAxes.zw * at.y + maskOrigin;
#endif
    gl_Position = vec4(viewAxes.xy * at.x + viewAxes.zw * at.y + viewOrigin, 0.0, 1.0);
}
)";

// An additive vertex has a dark alpha of 1: it adds its colour and covers nothing, in the same draw as the others.
constexpr const char* FRAGMENT_HEAD = R"(
precision highp float;
uniform sampler2D picture;
in vec2 at, uv, spot;
in vec4 light, dark;
out vec4 result;
vec4 Dye(vec4 c) {
    return vec4((c.rgb * light.rgb + (c.a - c.rgb) * dark.rgb) * light.a, c.a * light.a * (1.0 - dark.a));
}
)";
// Colours are premultiplied, so the mask's alpha scales all four channels and not just the last.
constexpr const char* FRAGMENT_TAIL = R"(
#ifdef MASKED
uniform sampler2D mask;
in vec2 maskUv;
void main() { result = Shade() * texture(mask, maskUv).a; }
#else
void main() { result = Shade(); }
#endif
)";
// Dye blends between the two vertex colours: an opaque white pixel takes the light one, an opaque
// black one the dark one, and greys lie between.
constexpr const char* PLAIN = "vec4 Shade() { return Dye(texture(picture, uv)); }\n";

// Returns 0 on failure and puts the device's message into problem, which stays as it was on
// success. If both stages fail, Build therefore reports the fragment shader's message.
GLuint Compile(GLenum kind, const std::string& source, std::string& problem) {
    GLuint shader = glCreateShader(kind);
    const char* text = source.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    GLint done;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &done);
    if (done) return shader;
    char log[1000] = "";
    glGetShaderInfoLog(shader, sizeof log, nullptr, log);
    problem = log;
    glDeleteShader(shader);
    return 0;
}

// Gives 0 for types that SetNumbers cannot set, such as matrices, and Apply leaves these out.
// Samplers also give 0, but Apply handles them earlier.
int Components(GLenum type) {
    switch (type) {
        case GL_FLOAT:
        case GL_INT:
        case GL_BOOL: return 1;
        case GL_FLOAT_VEC2: return 2;
        case GL_FLOAT_VEC3: return 3;
        case GL_FLOAT_VEC4: return 4;
        default: return 0;
    }
}
}  // namespace

bool GlShader::Build(const std::string& body, bool masked, GlShader& shader, std::string& problem) {
    std::string head = std::string("#version 300 es\n") + (masked ? "#define MASKED\n" : "");
    // The text must match exactly. Such a body goes into both stages and has to compile in both;
    // it can ask for VERTEX to tell them apart. The #line makes messages count lines as the shader
    // file does.
    bool places = body.find("vec2 Place()") != std::string::npos;
    GLuint vertex = Compile(GL_VERTEX_SHADER,
                            places ? head + "#define VERTEX\n" + VERTEX + "#line 1\n" + body : head + VERTEX, problem);
    GLuint fragment = Compile(GL_FRAGMENT_SHADER, head + FRAGMENT_HEAD + "#line 1\n" + body + FRAGMENT_TAIL, problem);
    if (!vertex || !fragment) return false;
    GLuint program = shader.m_program = glCreateProgram();
    for (GLuint part : {vertex, fragment}) {
        glAttachShader(program, part);
        // The device keeps a deleted shader for as long as it is attached to a program.
        glDeleteShader(part);
    }
    glLinkProgram(program);
    GLint done, count;
    glGetProgramiv(program, GL_LINK_STATUS, &done);
    if (!done) {
        char log[1000] = "";
        glGetProgramInfoLog(program, sizeof log, nullptr, log);
        problem = log;
        return false;
    }
    glUseProgram(program);
    auto place = [&](const char* name) { return glGetUniformLocation(program, name); };
    glUniform1i(place("picture"), PICTURE_UNIT);
    // Without MASKED there is no such uniform. Its place is then -1, which OpenGL ignores when
    // setting, so no check is needed here or below.
    glUniform1i(place("mask"), MASK_UNIT);
    shader.m_axes = place("viewAxes");
    shader.m_origin = place("viewOrigin");
    shader.m_maskAxes = place("maskAxes");
    shader.m_maskOrigin = place("maskOrigin");
    static const std::set<std::string> OWN{"picture", "mask", "viewAxes", "viewOrigin", "maskAxes", "maskOrigin"};
    glGetProgramiv(program, GL_ACTIVE_UNIFORMS, &count);
    for (GLuint i = 0; i < static_cast<GLuint>(count); ++i) {
        char name[100];
        Value v;
        glGetActiveUniform(program, i, sizeof name, nullptr, &v.count, &v.type, name);
        // OpenGL names an array by its first element. An array "glow" arrives as "glow[0]" and is
        // cut to "glow", the name that is looked up in materials. A name without a bracket stays
        // whole.
        v.name = std::string(name).substr(0, std::string(name).find('['));
        v.place = place(name);
        if (!OWN.count(v.name)) shader.m_values.push_back(v);
    }
    return true;
}

GlShader& GlShader::Get(const std::string& name, bool masked) {
    // For as long as the device, which is to the end of the program: recompiling for each test would take longer than
    // the tests.
    static auto* s_all = new std::map<std::string, GlShader>[2];  // The second one is for masked drawing.
    // The entry stays even if the build fails, so a faulty shader is neither compiled nor logged
    // again.
    auto [it, fresh] = s_all[masked].try_emplace(name);
    if (!fresh) return it->second;
    auto body = name == "plain" ? PLAIN : Content::Read("shaders/" + name + ".glsl");
    std::string problem = "there is no such file";
    if (!body || !Build(*body, masked, it->second, problem)) {
        LogError("shaders/" + name + ".glsl: " + problem);
        if (name == "plain") throw Error("the graphics device refuses the plain shader");
        // The copy uses the same device program as the plain shader and has no values, so
        // HasValues is false and the material's values are ignored.
        it->second = Get("plain", masked);
    }
    return it->second;
}

static void SetAffine(GLint axes, GLint origin, const Affine& a) {
    // The first two numbers say where a step along x leads, the last two where a step along y
    // leads, as the vertex shader reads them.
    glUniform4f(axes, a.a, a.b, a.c, a.d);
    glUniform2f(origin, a.at.x, a.at.y);
}

void GlShader::Use(const Affine& toClip) {
    glUseProgram(m_program);
    SetAffine(m_axes, m_origin, toClip);
}

void GlShader::SetMask(const Affine& toMask) { SetAffine(m_maskAxes, m_maskOrigin, toMask); }

// Numbers start at 0, and each source overwrites only as many as it has. A float 2 for a vec3
// gives 2, 0, 0, and a colour for a vec3 loses its alpha. If one source has the name in several
// tables, colours win over vectors and vectors over floats.
void GlShader::SetNumbers(const Value& v, std::initializer_list<const MaterialValues*> sources) const {
    int size = Components(v.type);
    std::vector<float> numbers(static_cast<std::size_t>(size * v.count));
    auto take = [&](const float* from, std::size_t count) {
        std::copy_n(from, std::min(count, numbers.size()), numbers.begin());
    };
    for (auto* source : sources) {
        if (!source) continue;
        if (auto f = source->floats.find(v.name); f != source->floats.end()) take(&f->second, 1);
        if (auto f = source->vectors.find(v.name); f != source->vectors.end()) take(f->second.data(), f->second.size());
        if (auto f = source->colors.find(v.name); f != source->colors.end()) take(&f->second.r, 4);
    }
    switch (v.type) {
        case GL_FLOAT: glUniform1fv(v.place, v.count, numbers.data()); break;
        case GL_FLOAT_VEC2: glUniform2fv(v.place, v.count, numbers.data()); break;
        case GL_FLOAT_VEC3: glUniform3fv(v.place, v.count, numbers.data()); break;
        case GL_FLOAT_VEC4: glUniform4fv(v.place, v.count, numbers.data()); break;
        default: {
            // Integers and booleans are kept as floats until here, and fractions are cut off: 2.7
            // becomes 2.
            std::vector<GLint> whole(numbers.begin(), numbers.end());
            glUniform1iv(v.place, v.count, whole.data());
        }
    }
}

// Every listed value that can be set is set each time, even if no source names it. A program keeps
// its uniforms between draws, so the values of the last material would otherwise show up in the
// next one.
void GlShader::Apply(std::initializer_list<const MaterialValues*> sources, BindTexture bind) {
    int unit = FIRST_FREE_UNIT;
    for (auto& v : m_values) {
        if (v.type == GL_SAMPLER_2D) {
            Ref<Texture> texture;
            for (auto* source : sources)
                if (source)
                    if (auto f = source->textures.find(v.name); f != source->textures.end()) texture = f->second;
            // With no match the texture is still null, for which GlTextures binds the white one.
            bind(unit, texture);
            glUniform1i(v.place, unit++);
        } else if (Components(v.type)) {
            SetNumbers(v, sources);
        }
    }
}

}  // namespace game
