/*
 * Wraps one input field, which Setup fills from a text, an int or a float and the getters read
 * back. The numeric getters parse the field's current text on each call, so no number is stored
 * beside it.
 */
#include "shared/ui/popups/InputValuePopup.h"

#include <charconv>

#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/ui/InputField.h"

namespace game::ui {

// The whole trimmed text must be a number: "12" gives 12, but "12a" stops before the end and gives
// 0, as do an empty text and a value out of range. from_chars rejects a leading plus, so it is cut
// off first.
template <class Number> static Number ParseOrZero(std::string_view text) {
    text = Trim(text);
    if (text.starts_with('+')) text.remove_prefix(1);
    Number number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? number : 0;
}

void InputValuePopup::Describe(Fields& f) {
    Popup::Describe(f);
    f("InputField", m_inputField)("Title", m_title);
}

void InputValuePopup::Setup(const std::string& value) { m_inputField->SetText(value); }

void InputValuePopup::Setup(float value) {
    char text[32];
    // to_chars writes no terminating zero, so the string is built from the start and the returned
    // end.
    Setup(std::string(text, std::to_chars(text, text + sizeof text, value).ptr));
}

void InputValuePopup::SetTitle(const std::string& title) { m_title->SetText(title); }

std::string InputValuePopup::GetValue() const { return m_inputField->Text(); }

int InputValuePopup::GetIntValue() const { return ParseOrZero<int>(GetValue()); }

// Many keyboards offer a decimal comma instead of a point.
float InputValuePopup::GetFloatValue() const {
    auto text = GetValue();
    std::ranges::replace(text, ',', '.');
    return ParseOrZero<float>(text);
}

COMPONENT(InputValuePopup);

}  // namespace game::ui
