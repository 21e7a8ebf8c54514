/*
 * Opens an info tooltip for the authored context and gives it the authored text; an empty key
 * opens nothing.
 */
#include "shared/ui/tooltips/InfoTooltipButton.h"

#include "engine/core/Game.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/ui/tooltips/ToolTipKinds.h"

namespace game::ui {

void InfoTooltipButton::Describe(Fields& f) {
    f("context", m_context)("m_infoTooltipLocalizationKey", m_infoTooltipLocalizationKey);
    f.Operation("OnInfoButtonClicked", this, &InfoTooltipButton::OnInfoButtonClicked);
}

void InfoTooltipButton::OnInfoButtonClicked() {
    auto& key = m_infoTooltipLocalizationKey.Value;
    if (key.empty()) return;
    // The tooltip may be refused, so the text is set only if one comes back.
    if (auto tooltip = PopupHost::ShowToolTip<EventInfoTooltip>(m_context)) tooltip->SetLocalizationKey(key);
}

COMPONENT(InfoTooltipButton);

}  // namespace game::ui
