// A bar of tabs, each connected to a page. The kit has a tab as ui/kit/PageTab.
#pragma once
#include "engine/Forward.h"
#include "engine/ui/Pointer.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::ui {

class TabSystem;

class Tab : public runtime::SceneBehaviour, public IPointerDown, public IPointerUp, public IPointerExit {
public:
    // This signal is sent for every press, also of the current tab.
    struct Pressed {
        Ref<ui::Tab> Tab;
    };

    void Describe(Fields& f) override;
    void OnStart() override;
    void OnPointerDown(Pointer& pointer) override;
    void OnPointerUp(Pointer& pointer) override;
    void OnPointerExit(Pointer& pointer) override;

    const Ref<Image>& Background();

private:
    float m_maxTouchMoveDistanceToPress = 32;  // The unit is a screen pixel.
    Ref<Image> m_background;
    Ref<TabSystem> m_tabSystem;
    bool m_isTouching = false;
    Vec2 m_touchDownPosition;
};

class TabSystem : public runtime::SceneBehaviour {
public:
    ENUM_MEMBER(SelectionMode, Snap)

    struct TabObjectConnection {
        Ref<Tab> tab;
        Ref<Entity> sceneObject;

        void Describe(Fields& f) { f("tab", tab)("sceneObject", sceneObject); }
    };

    void Describe(Fields& f) override;

    void OnAwake() override { AutoSelectTab(); }

    void TabPressed(const Ref<Tab>& tab);
    void TabSelected(const Ref<Tab>& tab);
    void TabUnpressed(const Ref<Tab>& tab);
    void SelectTabByIndex(int index);
    void SelectFirstActiveTab();
    virtual void AutoSelectTab();
    void Snap(const Ref<Tab>& tab);

    const Ref<Tab>& CurrentTab() const { return m_currentTab; }

    Color TabTintWhenSelected, TabTintWhenUnselected{0.5f, 0.5f, 0.5f}, TabTintWhenPressed{0.5f, 0.5f, 0.5f};

protected:
    virtual void OnSnappedTo(int /*tabIndex*/) {}

    std::vector<TabObjectConnection> m_tabs;

private:
    SelectionMode m_selectionMode = SelectionMode::Snap;
    Ref<Tab> m_currentTab;
};

}  // namespace game::ui
