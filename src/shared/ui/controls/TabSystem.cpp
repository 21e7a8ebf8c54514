#include "shared/ui/controls/TabSystem.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/ui/Image.h"

namespace game::ui {

static void Tint(const Ref<Tab>& tab, Color color) {
    if (auto& background = tab->Background()) background->SetTint(color);
}

void Tab::Describe(Fields& f) {
    f("maxTouchMoveDistanceToPress", m_maxTouchMoveDistanceToPress)("background", m_background);
}

void Tab::OnStart() { m_tabSystem = OwnerPtr()->FindInParents<TabSystem>(); }

const Ref<Image>& Tab::Background() {
    if (!m_background) m_background = OwnerPtr()->FindInChildren<Image>(Include::Inactive);
    return m_background;
}

void Tab::OnPointerDown(Pointer& pointer) {
    if (!std::exchange(m_isTouching, true) && m_tabSystem) m_tabSystem->TabPressed(this);
    m_touchDownPosition = pointer.position;
    audio::Core::PostEvent("ui/ui_select");
    Signals::Send(Pressed{this});
}

void Tab::OnPointerUp(Pointer& pointer) {
    if (!std::exchange(m_isTouching, false) || !m_tabSystem) return;
    if (Distance(m_touchDownPosition, pointer.position) <= m_maxTouchMoveDistanceToPress)
        m_tabSystem->TabSelected(this);
}

void Tab::OnPointerExit(Pointer&) {
    if (std::exchange(m_isTouching, false) && m_tabSystem) m_tabSystem->TabUnpressed(this);
}

COMPONENT(Tab);

void TabSystem::Describe(Fields& f) {
    f("TabTintWhenSelected", TabTintWhenSelected)("TabTintWhenUnselected", TabTintWhenUnselected);
    f("TabTintWhenPressed", TabTintWhenPressed)("selectionMode", m_selectionMode)("tabs", m_tabs);
}

void TabSystem::AutoSelectTab() {
    if (!m_currentTab) SelectTabByIndex(0);
}

void TabSystem::TabPressed(const Ref<Tab>& tab) {
    if (tab != m_currentTab) Tint(tab, TabTintWhenPressed);
}

void TabSystem::TabSelected(const Ref<Tab>& tab) {
    if (tab != m_currentTab && m_selectionMode == SelectionMode::Snap) Snap(tab);
}

void TabSystem::TabUnpressed(const Ref<Tab>& tab) {
    Tint(tab, tab == m_currentTab ? TabTintWhenSelected : TabTintWhenUnselected);
}

void TabSystem::Snap(const Ref<Tab>& tab) {
    for (std::size_t i = 0; i < m_tabs.size(); ++i) {
        bool selected = m_tabs[i].tab == tab;
        m_tabs[i].sceneObject->SetActive(selected);
        Tint(m_tabs[i].tab, selected ? TabTintWhenSelected : TabTintWhenUnselected);
        if (selected) OnSnappedTo(static_cast<int>(i));
    }
    m_currentTab = tab;
}

void TabSystem::SelectTabByIndex(int index) {
    if (index >= 0 && index < std::ssize(m_tabs)) TabSelected(m_tabs[static_cast<std::size_t>(index)].tab);
}

void TabSystem::SelectFirstActiveTab() {
    auto first = std::ranges::find_if(m_tabs, [](auto& connection) { return connection.tab->Owner()->IsActiveSelf(); });
    if (first != m_tabs.end()) TabSelected(first->tab);
}

COMPONENT(TabSystem);

}  // namespace game::ui
