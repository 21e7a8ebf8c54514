#include "framework/runtime/SpriteLightmaskGroup.h"

#include "engine/core/Game.h"
#include "engine/render/Renderer.h"

namespace game::runtime {

void SpriteLightmaskGroup::Describe(Fields& f) {
    f("m_sprites", m_sprites)("m_ambient", lights.ambient)("m_redChannel", lights.redChannel);
    f("m_greenChannel", lights.greenChannel)("m_fog", lights.fog);
}

void SpriteLightmaskGroup::CheckChanges() {
    if (m_shown == lights) return;
    m_shown = lights;
    for (auto& sprite : m_sprites) {
        if (!sprite) continue;
        auto& colors = sprite->Overrides().colors;
        colors["_ambient"] = lights.ambient;
        colors["_redChannel"] = lights.redChannel;
        colors["_greenChannel"] = lights.greenChannel;
        colors["_fog"] = lights.fog;
    }
}

COMPONENT(SpriteLightmaskGroup);

}  // namespace game::runtime
