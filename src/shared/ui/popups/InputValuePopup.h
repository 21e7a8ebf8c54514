// InputValuePopup: lets the user type a text or a number. The caller reads it in a close action.
#pragma once
#include "engine/Forward.h"
#include "framework/ui/popups/Popup.h"

namespace game::ui {

class InputValuePopup : public Popup {
public:
    void Describe(Fields& f) override;

    void Setup(const std::string& value);

    void Setup(int value) { Setup(std::to_string(value)); }

    void Setup(float value);
    void SetTitle(const std::string& title);  // The title is a text, not a key.

    std::string GetValue() const;
    // Both return 0 for a text that is not a number.
    int GetIntValue() const;
    float GetFloatValue() const;

private:
    Ref<InputField> m_inputField;
    Ref<RichText> m_title;
};

}  // namespace game::ui
