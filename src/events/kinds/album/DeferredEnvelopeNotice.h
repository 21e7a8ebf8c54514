// Tells where envelopes go that no album can take now: their icons fly to the album's tab, and a tooltip says that they
// are saved for later.
#pragma once
#include "engine/core/Task.h"
#include "engine/scene/Entity.h"
#include "shared/Forward.h"

namespace game::assets {
class SharedTemplateProvider;
}

namespace game::events::album {

class DeferredEnvelopeNotice : public Object {
public:
    // It ends when the icons have arrived.
    Task<> ShowAsync(std::vector<std::string> envelopeItemIds, CancelToken ct = {});

private:
    Task<> FlyAsync(std::vector<std::string> envelopeItemIds, Vec2 target);
    Task<> ShowTooltipLaterAsync();
    void ShowTooltip(const Ref<Entity>& tab);

    CancelSource m_waiting;  // For the album's tab, while a level is on the screen.
    Inject<Container> m_container;
    Inject<assets::SharedTemplateProvider> m_templates;
    Inject<contracts::IShopSpriteMapping> m_spriteMapping;
};

}  // namespace game::events::album
