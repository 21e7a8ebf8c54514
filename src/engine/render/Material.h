// Material: how a renderer's pixels are made. Shared by name; a renderer may have a copy or override single values.
//   content/materials/Wave.json:  { "asset": "Material", "shader": "wave", "blend": "Add", "floats": { "_time": 0 } }
#pragma once
#include "engine/Forward.h"
#include "engine/render/Texture.h"
#include "engine/scene/Assets.h"

namespace game {

ENUM(Blend, Normal, Add, Multiply)

struct MaterialValues {  // Shader values by name.
    std::map<std::string, float> floats;
    std::map<std::string, std::vector<float>> vectors;
    std::map<std::string, Color> colors;
    std::map<std::string, Ref<Texture>> textures;

    bool Empty() const { return floats.empty() && vectors.empty() && colors.empty() && textures.empty(); }
};

class Material : public ConfigAsset {
public:
    // The fields are shader, blend, floats, vectors, colors and textures (names of sprites).
    void Describe(Fields& f) override;
    void OnEnabled() override;
    std::string shader = "plain";
    Blend blend = Blend::Normal;
    MaterialValues values;
    Ref<Material> Copy() const;
    // Sets a value for all shaders, unless a material overrides it. "seconds" always holds the scaled game time.
    static void SetGlobal(const std::string& name, float value);
    static const MaterialValues& Globals();

private:
    std::map<std::string, Ref<Sprite>> m_sprites;  // These keep the authored textures loaded.
};

}  // namespace game
