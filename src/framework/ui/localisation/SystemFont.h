// Labels for texts that players wrote: the device's own font has letters that those of the game may lack.
#pragma once
#include "engine/text/RichText.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::ui {

class SystemFont : public runtime::SceneBehaviour {  // It gives that font to the label beside it.
public:
    static Ref<Font> Shared();  // Returns null if the device has none.
    void OnAwake() override;
};

class FallbackFontText : public RichText {  // Only texts with letters from outside Europe's Latin ones use it.
public:
    void Describe(Fields& f) override;
    void SetText(const std::string& text);

private:
    // Both are described, so that a copy of a label can return to the authored font.
    Ref<game::Font> m_preferredFont;
    bool m_usesSystemFont = false;
};

}  // namespace game::ui
