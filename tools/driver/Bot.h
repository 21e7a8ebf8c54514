// Bot chooses moves like a sensible person: it goes for the goals, makes and merges birds, and sets them off where they
// help. It looks at one move at a time, uses no power-up, and knows elements only by their generic interfaces.
#pragma once
#include "engine/scene/InThisLife.h"

namespace game::level {
class TevikLevel;
}

namespace game::driver {

class Bot {
public:
    enum class Aim { Win, Lose };

    explicit Bot(Ref<level::TevikLevel> level);

    const Ref<level::TevikLevel>& Level() const { return m_level; }

    bool HasSettled() const;              // Whether the pieces have nearly stopped moving.
    bool AreGoalsMet() const;             // Counts the items that are still flying to their counters.
    bool HasMove() const;                 // Whether a finger can reach a group or a bird.
    std::optional<Vec2> Choose(Aim aim);  // Returns the screen pixel to tap, or nothing if there is no move.

    // The places that the running tutorial step may accept, the most likely first. Empty if no step is waiting.
    std::vector<Vec2> TutorialTaps() const;

private:
    class Board;

    // A person notices that some obstacles do not react to groups or to blasts, and stops aiming at them.
    struct Attack {
        std::string kind;  // The template GUID, followed by the way it was hit.
        InThisLife target;
        int health = 0;
    };

    void LearnFromLastMove();

    Ref<level::TevikLevel> m_level;
    std::vector<Attack> m_lastAttacks;
    std::map<std::string, int> m_failures;  // Attacks without effect in a row, by kind.
};

}  // namespace game::driver
