// PaintSystem runs a level's paint actions one at a time, in the order in which they were asked for.
// While an action waits, the level counts as unstable. While a splat waits, the board is not refilled either.
#pragma once
#include <utility>
#include <vector>

#include "engine/Forward.h"
#include "engine/core/Curve.h"
#include "engine/scene/Component.h"

namespace game::level {
class TevikLevel;
}

namespace game::objects {
class Matchable;
}

namespace game::mechanics {

// A splat sends one flyer to each of its bubbles. Bubbles that the board lacks are queued with the spawner.
struct Splat {
    Vec2 startPosition;
    int amount = 0;
    float duration = 1;  // A flight takes this many seconds.
    Curve flightCurve;
    Ref<ParticleSystem> flightParticles;  // This flies when there is no flyer template.
    Ref<Entity> flyerTemplate;
    Ref<ParticleSystem> endParticles;
    bool makeLarge = false;
    Color flyColor;  // A paint splat gives this colour to the template's trail.
    Ref<Sprite> flySprite;
};

class PaintSystem : public Component {
public:
    using Matchables = std::vector<Ref<objects::Matchable>>;
    using Condition = Func<bool, const Ref<objects::Matchable>&>;

    static bool IsActionRunning(const Ref<level::TevikLevel>& level);

    // Recolours bubbles, or enlarges them. Enlarged bubbles keep their own colour when the given one is negative.
    // The callback of a splat runs once its flyers are launched.
    static void Splatter(const Ref<level::TevikLevel>& level, int matchIndex, const Splat& splat, Action<> onDone);
    static void MagicSplat(const Ref<level::TevikLevel>& level, const Splat& splat, Action<> onDone);

    // Blasts bubbles of a colour around a point. A negative colour means any, an amount of 0 means all, and a radius
    // of 0 means the whole screen.
    static void Pulse(const Ref<level::TevikLevel>& level, int matchIndex, Vec2 position, int amount, float radius,
                      Action<> onDone);

    // Returns bubbles that do not have the given colour, and how many more were asked for.
    static std::pair<Matchables, int> GetAffectedMatchables(int anteriorColorIndex, int amount,
                                                            const Ref<level::TevikLevel>& level,
                                                            Condition additionalCondition);
    static Matchables GetPulseAffectedMatchables(float radius, Vec2 position, int matchIndex, int amount,
                                                 const Ref<level::TevikLevel>& level);

    void OnDisabled() override;

private:
    struct QueuedAction {
        Action<> run, onDone;
        bool holdsSpawning = false;
    };

    // The action runs in the next frame. One that fails is logged and does not hold up the others.
    static void Enqueue(const Ref<level::TevikLevel>& level, QueuedAction action);
    Routine RunQueue();
    void ReleaseHolds(const QueuedAction& action);

    Ref<level::TevikLevel> m_level;
    std::vector<QueuedAction> m_actionQueue;
};

}  // namespace game::mechanics
