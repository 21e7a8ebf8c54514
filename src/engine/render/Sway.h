// Sway: keeps its object in quiet motion: clouds that drift, rays that turn, a hint that beckons.
//   "Sway": { "by": [0, 0.1], "seconds": 3, "turn": 10 }
#pragma once
#include "engine/core/Math.h"
#include "engine/scene/Component.h"

namespace game {

class Sway : public Component {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;  // Moves the object back to where it was.

private:
    void Place(float wave);
    float m_seconds = 2;  // Seconds for a full swing there and back.
    float m_start = 0;    // The starting phase from 0 to 1, so that neighbours need not move in step.
    Vec2 m_by;            // The farthest move to either side, in its parent's units.
    float m_turn = 0;     // Degrees to either side.
    float m_grow = 0;     // A value of 0.1 swings between 90 % and 110 % of its size.
    float m_spin = 0;     // A steady rotation in degrees per second.
    float m_time = 0;
    Vec2 m_moved;
    float m_turned = 0, m_grown = 1;
};

}  // namespace game
