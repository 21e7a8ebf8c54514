/*
 * Lets the player edit the text of the one selected field. Each frame OnFrame first ends the
 * selection if the field stops being interactable or a touch begins elsewhere, then moves the
 * caret, then applies typing, pasting and deleting; OnLateFrame blinks and places the caret. The
 * text is UTF-8 and m_at counts its bytes, so the caret has to stay at the start of a character,
 * while the length limit and the label count characters. Changes go through Replace or SetText,
 * which update the display before they call the listeners.
 */
#include "engine/ui/InputField.h"

#include "engine/app/Machine.h"
#include "engine/core/Game.h"
#include "engine/input/Input.h"
#include "engine/text/RichText.h"

namespace game {
namespace {
// A held key acts at once, again after 0.4 seconds, and then every 0.05 seconds, though at most
// once a frame. The caret is lit for one BLINK and dark for the next.
constexpr double REPEAT_AFTER = 0.4, REPEAT_EVERY = 0.05, BLINK = 0.5;  // In seconds.

STATIC_RESET(ForgetSelectedField) { InputField::Reset(); }

bool Continues(char c) { return (c & 0xC0) == 0x80; }  // The byte continues a character.

// Counts the bytes that start a character: "né" has three bytes and gives 2.
int Count(std::string_view text) {
    return static_cast<int>(std::count_if(text.begin(), text.end(), [](char c) { return !Continues(c); }));
}
}  // namespace

void InputField::Describe(Fields& f) {
    Control::Describe(f);
    f("label", m_label)("placeholder", m_placeholder)("caret", m_caret)("text", m_text)("kind", m_kind)("most", m_most);
    f("manyLines", m_manyLines)("onChanged", m_onChanged)("onSubmit", m_onSubmit)("onSelect", m_onSelect);
    f("onDeselect", m_onDeselect);
}

void InputField::OnEnabled() {
    Control::OnEnabled();
    // Describe sets m_label directly, so the label is prepared here, once the field is enabled.
    SetLabel(m_label);
}

void InputField::SetLabel(const Ref<RichText>& label) {
    m_label = label;
    if (label) label->SetMarkup(false);
    Show();
}

void InputField::OnDisabled() {
    Control::OnDisabled();
    Deselect();
}

// --- what is allowed

bool InputField::Allows(char32_t c) const {
    // The line break is judged first, as the test for control characters below would refuse it.
    if (c == '\n') return m_manyLines;
    if (c < ' ' || c == 0x7F) return false;
    bool digit = c >= '0' && c <= '9';
    return (m_kind != Kind::Digits && m_kind != Kind::Number) || digit ||
           (m_kind == Kind::Number && (c == '-' || c == '.'));
}

std::string InputField::Allowed(const std::string& text, int room) const {
    std::string allowed;
    for (std::size_t at = 0; at < text.size() && room > 0;) {
        char32_t c = NextCodePoint(text, at);
        // A refused character uses up no room: in a Digits field "a1b2c3" with room for 2 gives
        // "12".
        if (!Allows(c)) continue;
        AppendUtf8(allowed, c);
        --room;
    }
    return allowed;
}

// This can be negative if the text is already longer than the limit; Allowed then lets nothing
// through.
int InputField::Room() const { return m_most > 0 ? m_most - Count(m_text) : 1 << 20; }

void InputField::SetSilently(const std::string& text) {
    // The new text replaces the old one, so it gets the whole limit and not what Room has left.
    // The caret goes to the end because its old position may lie beyond the new text.
    m_text = Allowed(text, m_most > 0 ? m_most : 1 << 20);
    m_at = m_text.size();
    Show();
}

void InputField::SetText(const std::string& text) {
    auto old = m_text;
    SetSilently(text);
    if (m_text != old) m_onChanged(m_text);
}

void InputField::SetMost(int characters) {
    m_most = characters;
    // Setting the text again cuts it to the new limit and calls onChanged if that shortened it.
    SetText(m_text);
}

// --- selection

void InputField::OnPointerClick(Pointer&) {
    if (IsInteractable()) Select();
}

void InputField::Select() {
    if (IsSelected() || !IsActiveAndEnabled()) return;
    // The former field is deselected first, so its onDeselect comes before this field's onSelect.
    if (s_selected) s_selected->Deselect();
    s_selected = this;
    m_at = m_text.size();
    m_movedAt = Time::Unscaled();
    Show();
    m_onSelect();
}

void InputField::Deselect() {
    if (!IsSelected()) return;
    // This is cleared before Show, which then hides the caret, and before the listeners run, so a
    // Deselect from one of them returns at once.
    s_selected = nullptr;
    Show();
    m_onDeselect(m_text);
}

bool InputField::TappedElsewhere() const {
    for (auto& touch : Input::Touches()) {
        auto* pointer = touch.phase == Touch::Phase::Down ? Pointers::Find(touch.id) : nullptr;
        // A touch that hit nothing counts as elsewhere. Touches that began in earlier frames are
        // ignored.
        if (pointer && !(pointer->hit && pointer->hit->IsChildOf(OwnerPtr()))) return true;
    }
    return false;
}

// --- keys

std::size_t InputField::Before(std::size_t at) const {
    // Steps back over continuation bytes to the one that starts the character: in "né" from 3 past
    // 2 to 1. At 0 it stays.
    while (at > 0 && Continues(m_text[--at])) {}
    return at;
}

std::size_t InputField::After(std::size_t at) const {
    // At the end this reads the string's closing zero, which continues no character and so stops
    // the loop.
    while (at < m_text.size() && Continues(m_text[++at])) {}
    return at;
}

bool InputField::Strikes(const char* key) {
    double now = Time::Unscaled();
    if (Input::WasKeyPressed(key)) {
        // All keys share this time, so pressing a second key also puts off the repeat of one
        // already held.
        m_repeatAt = now + REPEAT_AFTER;
        return true;
    }
    if (!Input::IsKeyHeld(key) || now < m_repeatAt) return false;
    m_repeatAt = now + REPEAT_EVERY;
    return true;
}

void InputField::Replace(std::size_t from, std::size_t to, const std::string& by) {
    // Backspace at the start, or typing that was wholly refused, ends here and calls no listener.
    if (from == to && by.empty()) return;
    m_text.replace(from, to - from, by);
    m_at = from + by.size();
    Show();
    m_onChanged(m_text);
}

void InputField::Type() {
    // Room is asked anew for each insertion, since the one before may have used some of it.
    if (!Input::TypedText().empty()) Replace(m_at, m_at, Allowed(Input::TypedText(), Room()));
    if ((Input::IsKeyHeld("Left Ctrl") || Input::IsKeyHeld("Right Ctrl")) && Input::WasKeyPressed("V"))
        Replace(m_at, m_at, Allowed(Machine::Clipboard(), Room()));
    if (Strikes("Backspace")) Replace(Before(m_at), m_at, "");
    if (Strikes("Delete")) Replace(m_at, After(m_at), "");
    if (!Strikes("Return")) return;
    if (m_manyLines) {
        Replace(m_at, m_at, Allowed("\n", Room()));
    } else {
        // Listeners get the text while the field is still selected; onDeselect follows.
        m_onSubmit(m_text);
        Deselect();
    }
}

void InputField::Edit() {
    std::size_t old = m_at;
    if (Strikes("Left")) m_at = Before(m_at);
    if (Strikes("Right")) m_at = After(m_at);
    if (Strikes("Home")) m_at = 0;
    if (Strikes("End")) m_at = m_text.size();
    if (m_at != old) m_movedAt = Time::Unscaled();
}

void InputField::OnFrame() {
    if (!IsSelected()) return;
    if (!IsInteractable() || TappedElsewhere()) {
        Deselect();
        return;
    }
    // The caret moves before text is inserted, so an arrow key and a letter in one frame put the
    // letter at the new place.
    Edit();
    Type();
}

// --- what is seen

void InputField::Show() {
    m_movedAt = Time::Unscaled();
    std::string shown = m_text;
    if (m_kind == Kind::Secret) {
        shown.clear();
        // One dot stands for each character, not each byte, so that PlaceCaret's index fits the
        // label here too.
        for (int i = Count(m_text); i > 0; --i) shown += "•";
    }
    if (m_label) m_label->SetText(shown);
    if (m_placeholder) m_placeholder->SetActive(m_text.empty());
    if (m_caret) m_caret->SetActive(IsSelected());
}

void InputField::OnLateFrame() {
    if (!IsSelected() || !m_caret) return;
    // At 0.7 seconds after the last move the caret is dark; at 1.2 the remainder is 0.2 and it is
    // lit. Each move or edit restarts the count, so the caret shows while the player works.
    bool dark = std::fmod(Time::Unscaled() - m_movedAt, 2 * BLINK) >= BLINK;
    m_caret->SetActive(!dark);
    if (!dark && m_label) PlaceCaret();
}

void InputField::PlaceCaret() {
    m_label->Update();
    auto characters = m_label->Characters();
    auto index = static_cast<std::size_t>(Count(std::string_view(m_text).substr(0, m_at)));
    Area line = m_label->OwnerPtr()->Rect().Local();
    // This place serves an empty label, which has no character to stand beside.
    Vec2 at(m_label->Align() == TextAlign::Left    ? line.min.x
            : m_label->Align() == TextAlign::Right ? line.max.x
                                                   : line.Center().x,
            line.Center().y);
    if (!characters.empty()) {
        // The caret stands at the left edge of the character it precedes, or at the right edge of
        // the last one: in "abc", index 1 gives the left of b and index 3 the right of c.
        bool last = index >= characters.size();
        auto& box = characters[last ? characters.size() - 1 : index].box;
        at = {last ? box.max.x : box.min.x, box.Center().y};
    }
    m_caret->SetPosition(m_label->OwnerPtr()->ToWorld(at));
}

COMPONENT(InputField);

}  // namespace game
