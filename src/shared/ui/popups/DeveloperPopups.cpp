#include "shared/ui/popups/DeveloperPopups.h"

#include "engine/core/Game.h"
#include "engine/ui/Button.h"
#include "framework/ui/popups/ContentTags.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/parameters/BuildConfig.h"

namespace game::ui {

Ref<DebugPopup> DebugPopup::Show(const std::string& title, const std::string& message) {
    return parameters::BuildConfig::Cheats ? PopupHost::Show<DebugPopup>(title, message) : nullptr;
}

void EditorGenericPopup::Describe(Fields& f) {
    Popup::Describe(f);
    f("Buttons", m_choices);
}

void EditorGenericPopup::OnEnabled() {
    for (auto& button : m_choices) button->Owner()->SetActive(false);
}

void EditorGenericPopup::EnableButton(int button, const std::string& text, Action<> callback) {
    auto& chosen = m_choices.at(static_cast<std::size_t>(button - 1));
    chosen->Owner()->SetActive(true);
    chosen->Owner()->FindInChildren<LabelTag>()->SetText(text);
    chosen->OnClick().Add([this, callback] {
        if (callback) callback();
        Close();
    });
}

COMPONENT(DebugPopup);
COMPONENT(EditorGenericPopup);

}  // namespace game::ui
