// Switches between pairs of a button and a page, and reports the chosen index.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Math.h"
#include "engine/scene/Entity.h"

namespace game::ui {

class TabControl : public Component {
public:
    struct Tab {
        Ref<Button> m_button;
        Ref<Entity> m_tabVisual;
        int m_index = 0;

        void Describe(Fields& f);
    };

    void Describe(Fields& f) override;
    void OnAwake() override;

    // All tab controls of the game use the colours of the first one that is initialised.
    void InitTabs();
    void SetTabOn(int index);
    void OnPress(int index);

    Actions<int>& RaiseOnTabPress() { return m_raiseOnTabPress; }

private:
    std::vector<Tab> m_tabs;
    Color m_activeButtonColor, m_inactiveButtonColor;
    int m_currentIndex = 0;
    std::vector<Token> m_bindings;
    Actions<int> m_raiseOnTabPress;
};

}  // namespace game::ui
