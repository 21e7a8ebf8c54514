// Material: how a renderer's pixels are made. Shared by name; a renderer may have a copy or override single values.
//   content/materials/Wave.json:  { "asset": "Material", "shader": "wave", "blend": "Add", "floats": { "_time": 0 } }
#pragma once
#include "engine/render/Texture.h"
#include "engine/scene/Assets.h"

namespace game {

class Sprite;

ENUM(Blend, Normal, Add, Multiply)

struct MaterialValues {  // by name
    std::map<std::string, float> floats;
    std::map<std::string, std::vector<float>> vectors;
    std::map<std::string, Color> colors;
    std::map<std::string, Ref<Texture>> textures;

    bool Empty() const { return floats.empty() && vectors.empty() && colors.empty() && textures.empty(); }
};

class Material : public ConfigAsset {
public:
    void Describe(Fields& f) override;  // shader, blend, floats, vectors, colors, textures (names of sprites)
    void OnEnabled() override;
    std::string shader = "plain";
    Blend blend = Blend::Normal;
    MaterialValues values;
    Ref<Material> Copy() const;
    // For all shaders that ask for it, unless a material says otherwise. "seconds" is always there: the scaled game
    // time.
    static void SetGlobal(const std::string& name, float value);
    static const MaterialValues& Globals();

private:
    std::map<std::string, Ref<Sprite>> m_sprites;  // the authored textures
};

}  // namespace game
