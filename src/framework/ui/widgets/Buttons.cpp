#include "framework/ui/widgets/Buttons.h"

#include "engine/core/Game.h"

namespace game::ui {

COMPONENT(MultiImageTargetGraphics);

void MultiImageButton::SetTargetGraphic(const Ref<Graphic>& graphic) {
    if (auto targets = Find<MultiImageTargetGraphics>()) targets->SetTargetGraphic(graphic);
}

void MultiImageButton::ShowState(ControlState state, bool instant) {
    auto targets = Find<MultiImageTargetGraphics>();
    if (!targets) return;
    auto& colors = Colors();
    Color color = state == ControlState::Pressed    ? colors.pressed
                  : state == ControlState::Disabled ? colors.disabled
                                                    : colors.normal;
    for (auto& graphic : targets->GetTargetGraphics())
        if (graphic) graphic->FadeShade(color, instant ? 0 : colors.seconds);
}

COMPONENT(MultiImageButton);

void ButtonWithBlip::Describe(Fields& f) {
    Button::Describe(f);
    f("m_blip", m_blip);
}

void ButtonWithBlip::SetBlipVisible(bool visible) {
    if (m_blip) m_blip->Owner()->SetActive(visible);
}

void ButtonWithBlip::SetBlipVisibleOnMainThread(bool visible) {
    PostToMain([weak = std::weak_ptr(m_self), visible] {
        if (auto self = weak.lock()) (*self)->SetBlipVisible(visible);
    });
}

COMPONENT(ButtonWithBlip);

}  // namespace game::ui
