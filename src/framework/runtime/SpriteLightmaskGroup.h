// SpriteLightmaskGroup: lights several sprites alike. They have the material "materials/Lightmask" or one made of it,
// whose texture "_lightmask" says where the red and the green light fall: in its red and its green parts.
//   "SpriteLightmaskGroup": { "m_sprites": [ "#Hill", "#Tree" ], "m_ambient": "#8080a0", "m_fog": "#c0d0ff40" }
#pragma once
#include "engine/Forward.h"
#include "engine/core/Math.h"
#include "engine/scene/Component.h"

namespace game::runtime {

class SpriteLightmaskGroup : public Component {
public:
    void Describe(Fields& f) override;

    void OnStart() override { CheckChanges(); }

    void OnFrame() override { CheckChanges(); }

    // The alpha of a light is its strength, that of the fog how much it hides.
    struct Lights {
        Color ambient{0.5f, 0.5f, 0.5f}, redChannel{0, 0, 0, 0}, greenChannel{0, 0, 0, 0}, fog{0, 0, 0, 0};
        friend bool operator==(const Lights&, const Lights&) = default;
    };

    Lights lights;

private:
    void CheckChanges();
    std::vector<Ref<Renderer>> m_sprites;
    std::optional<Lights> m_shown;
};

}  // namespace game::runtime
