// PaintSystem runs a level's paint actions one at a time, in the order in which they were asked for.
#pragma once
#include <vector>

#include "engine/scene/Component.h"

namespace game::level {
class TevikLevel;
}

namespace game::objects {
class Matchable;
}

namespace game::mechanics {

class PaintSystem : public Component {
public:
    using Matchables = std::vector<Ref<objects::Matchable>>;

    // Blasts bubbles of a colour around a point. A negative colour means any, an amount of 0 means all, and a radius
    // of 0 means the whole screen.
    static void Pulse(const Ref<level::TevikLevel>& level, int matchIndex, Vec2 position, int amount, float radius,
                      Action<> onDone);
    static Matchables GetPulseAffectedMatchables(float radius, Vec2 position, int matchIndex, int amount,
                                                 const Ref<level::TevikLevel>& level);

private:
    // The action runs in the next frame. One that fails is logged and does not hold up the others.
    static void Enqueue(const Ref<level::TevikLevel>& level, Action<> action);
    Routine RunQueue();

    std::vector<Action<>> m_actionQueue;
};

}  // namespace game::mechanics
