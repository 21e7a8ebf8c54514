#include "shared/ui/controls/TabControl.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/ui/Button.h"

namespace game::ui {

namespace {

struct ButtonColors {
    Color active, inactive;
};

std::optional<ButtonColors> s_colors;

STATIC_RESET(ForgetTabColors) { s_colors.reset(); }

}  // namespace

void TabControl::Tab::Describe(Fields& f) { f("m_button", m_button)("m_tabVisual", m_tabVisual)("m_index", m_index); }

void TabControl::Describe(Fields& f) {
    f("m_tabs", m_tabs)("m_activeButtonColor", m_activeButtonColor)("m_inactiveButtonColor", m_inactiveButtonColor);
}

void TabControl::OnAwake() {
    if (m_tabs.empty()) throw Error("Collection is somehow null...");
    InitTabs();
}

void TabControl::InitTabs() {
    if (!s_colors) s_colors = {m_activeButtonColor, m_inactiveButtonColor};
    for (auto& binding : std::exchange(m_bindings, {})) binding.Dispose();
    for (int index = 0; auto& tab : m_tabs) {
        tab.m_index = index++;
        m_bindings.push_back(tab.m_button->OnClick().Add([self = Ref<TabControl>(this), i = tab.m_index] {
            if (self) self->OnPress(i);
        }));
    }
    m_currentIndex = 0;
    SetTabOn(0);
}

void TabControl::SetTabOn(int index) {
    if (index < 0 || index >= std::ssize(m_tabs)) throw ArgumentError("Oopsie doopsie, that index is not right");
    auto colors = s_colors.value_or(ButtonColors{m_activeButtonColor, m_inactiveButtonColor});
    for (int position = 0; auto& tab : m_tabs) {
        bool active = position++ == index;
        tab.m_tabVisual->SetActive(active);
        if (auto image = tab.m_button->Target()) image->SetTint(active ? colors.active : colors.inactive);
    }
    m_currentIndex = index;
}

void TabControl::OnPress(int index) {
    audio::Core::PostEvent("ui/ui_select");
    if (index == m_currentIndex) return;
    SetTabOn(index);
    m_raiseOnTabPress(index);
}

COMPONENT(TabControl);

}  // namespace game::ui
