// Plain popups for developer tools. Their texts are not localised.
#pragma once
#include "framework/ui/popups/Popup.h"

namespace game::ui {

class DebugPopup : public CheatsPopup {
public:
    // Shows nothing and returns null in a build without cheats.
    static Ref<DebugPopup> Show(const std::string& title, const std::string& message);
};

class EditorGenericPopup : public Popup {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    // Buttons are counted from 1. A click runs the callback and then closes the popup.
    void EnableButton(int button, const std::string& text, Action<> callback);

private:
    std::vector<Ref<Button>> m_choices;
};

}  // namespace game::ui
