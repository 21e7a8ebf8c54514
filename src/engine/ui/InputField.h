// InputField: a line or more that the player types.
//   "InputField": { "label": "#Text", "placeholder": "#Hint", "most": 20 }
#pragma once
#include "engine/Forward.h"
#include "engine/scene/AuthoredEvent.h"
#include "engine/ui/Control.h"

namespace game {

class InputField : public Control, public IPointerClick {
public:
    ENUM_MEMBER(Kind, Any, Digits, Number, Secret)  // A Secret field shows dots.

    // The fields are those of Control, and label, placeholder, caret, text, kind, most, manyLines, onChanged, onSubmit,
    // onSelect and onDeselect.
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;
    void OnLateFrame() override;
    void OnPointerClick(Pointer& pointer) override;

    void SetLabel(const Ref<RichText>& label);

    const std::string& Text() const { return m_text; }

    void SetText(const std::string& text);  // Drops what the kind or the length does not allow.
    void SetSilently(const std::string& text);
    void SetMost(int characters);  // A value of 0 means no limit.

    // One field at a time is selected and gets what is typed. A tap selects it, a tap elsewhere ends that.
    void Select();
    void Deselect();

    bool IsSelected() const { return s_selected.Ptr() == this; }

    AuthoredEvent<std::string>& OnChanged() { return m_onChanged; }

    AuthoredEvent<std::string>& OnSubmit() { return m_onSubmit; }  // Fires on the return key.

    AuthoredEvent<>& OnSelect() { return m_onSelect; }

    AuthoredEvent<std::string>& OnDeselect() { return m_onDeselect; }

    static void Reset() { s_selected = nullptr; }

private:
    bool Allows(char32_t c) const;
    std::string Allowed(const std::string& text, int room) const;
    int Room() const;
    void Type();
    void Edit();
    void Replace(std::size_t from, std::size_t to, const std::string& by);
    std::size_t Before(std::size_t at) const;  // Returns the position one character to the left.
    std::size_t After(std::size_t at) const;
    bool Strikes(const char* key);  // True if the key was just pressed, or is held long enough to repeat.
    bool TappedElsewhere() const;
    void Show();
    void PlaceCaret();

    static inline Ref<InputField> s_selected;
    Ref<RichText> m_label;
    Ref<Entity> m_placeholder, m_caret;
    std::string m_text;
    std::size_t m_at = 0;  // The caret's position in bytes.
    Kind m_kind = Kind::Any;
    int m_most = 0;
    bool m_manyLines = false;
    double m_repeatAt = 0, m_movedAt = 0;  // In unscaled time.
    AuthoredEvent<std::string> m_onChanged, m_onSubmit, m_onDeselect;
    AuthoredEvent<> m_onSelect;
};

}  // namespace game
