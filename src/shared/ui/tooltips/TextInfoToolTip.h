// Tooltips that hold one text.
//   if (auto tip = PopupHost::ShowToolTip<TextInfoToolTip>(Owner()->Name())) tip->SetText(text, /*animated=*/true);
#pragma once
#include "engine/Forward.h"
#include "framework/ui/widgets/ToolTip.h"

namespace game::ui {

class TextInfoToolTip : public ToolTip {
public:
    static constexpr float ShowAnimationDuration = 0.3f;

    void Describe(Fields& f) override;
    void OnAwake() override;
    void SetText(const std::string& text, bool animated = false);

    // Narrows the tooltip to its text. It never gets wider than it was authored.
    void ShrinkToText();

private:
    Ref<RichText> m_text;
    float m_minWidth = 250, m_authoredWidth = 0;
};

// This is a class of its own so that it can have a template of its own.
class CenteredTextInfoTooltip : public TextInfoToolTip {};

// Closes itself after two seconds.
class SpeechBubbleTooltip : public TextInfoToolTip {
public:
    void ShowTooltip(const std::string& key);
};

}  // namespace game::ui
