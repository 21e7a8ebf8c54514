// PowerUpTapArea: covers the board while a power-up is aimed, and hands one finger to that power-up's button.
#pragma once
#include <limits>

#include "engine/Forward.h"
#include "engine/ui/Pointer.h"

namespace game::boosters {

class PowerUpButton;

class PowerUpTapArea : public Component, public IPointerDown, public IPointerUp, public IDrag, public IPointerClick {
public:
    static constexpr int SYNTHETIC_POINTER = -1;  // A click with this id is accepted without a press.

    void Describe(Fields& f) override;
    void OnPointerDown(Pointer& pointer) override;
    void OnDrag(Pointer& pointer) override;
    void OnPointerUp(Pointer& pointer) override;
    void OnPointerClick(Pointer& pointer) override;

    void SetImageEnabled(bool enabled);

    void ResetPointerState() { m_pointerID = NO_POINTER; }

    Ref<PowerUpButton> ActivePowerUp;

private:
    static constexpr int NO_POINTER = std::numeric_limits<int>::min();

    bool Tracks(const Pointer& pointer) const { return ActivePowerUp && pointer.id == m_pointerID; }

    Ref<Graphic> m_image;
    int m_pointerID = NO_POINTER;
};

}  // namespace game::boosters
