// Slider: a value chosen by dragging a handle along a track.
#pragma once
#include "engine/scene/AuthoredEvent.h"
#include "engine/ui/Control.h"

namespace game {

class Slider : public Control, public IPotentialDrag, public IDrag {
public:
    ENUM_MEMBER(Direction, LeftToRight, RightToLeft, BottomToTop, TopToBottom)

    // The fields are those of Control, and least, most, whole, value, direction, handle, fill and onChanged.
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnPointerDown(Pointer& pointer) override;
    void OnPotentialDrag(Pointer& pointer) override;
    void OnDrag(Pointer& pointer) override;

    float Value() const { return m_value; }

    void SetValue(float value);
    void SetSilently(float value);  // Does not notify the listeners.

    float Least() const { return m_least; }

    float Most() const { return m_most; }

    void SetRange(float least, float most);
    float Fraction() const;  // Returns the value as a fraction from 0 to 1.

    const Ref<Entity>& Fill() const { return m_fill; }

    AuthoredEvent<float>& OnChanged() { return m_onChanged; }

private:
    bool IsUpright() const { return m_direction == Direction::BottomToTop || m_direction == Direction::TopToBottom; }

    bool IsReversed() const { return m_direction == Direction::RightToLeft || m_direction == Direction::TopToBottom; }

    float Allowed(float value) const;
    float Along(const Pointer& pointer) const;  // Returns the finger's position as a fraction of the track.
    void Show();

    // Both are placed by their anchors within their parents, which span the track.
    Ref<Entity> m_handle, m_fill;
    float m_least = 0, m_most = 1, m_value = 0;
    float m_grip = 0;  // The distance from the handle's centre to the finger, as a fraction of the track.
    bool m_whole = false;
    Direction m_direction = Direction::LeftToRight;
    AuthoredEvent<float> m_onChanged;
};

}  // namespace game
