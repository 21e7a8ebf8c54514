// StrandedPieces frees what a goal still asks for but no move can reach any more.
#pragma once
#include "engine/scene/InThisLife.h"

namespace game::level {
class TevikLevel;
}

namespace game::objects {
class CoreSceneObject;
}

namespace game::rules {

class StrandedPieces {
public:
    explicit StrandedPieces(Ref<level::TevikLevel> level) : m_level(std::move(level)) {}

    void FreeAll();  // Call it every few seconds.

private:
    struct Resting {
        InThisLife piece;
        Vec2 position;
        int since = 0;  // The number of moves that had been made when it came to rest.
    };

    static bool IsStill(const objects::CoreSceneObject& object, Vec2 way);
    void CountMoves();
    int WorkLeft();
    bool IsAskedFor(const objects::CoreSceneObject& object, const std::string& guid) const;
    bool IsLeftBehind(const Entity& object) const;
    bool HasLooseForm(const std::string& guid) const;  // Whether an element that counts as the same can fall.
    void Free(const Ref<objects::CoreSceneObject>& object, const std::string& guid) const;
    void MoveAboveLock(Entity& key, Vec2 from) const;

    Ref<level::TevikLevel> m_level;
    std::vector<Resting> m_resting;
    std::map<int, int> m_leastHealth;  // Of each placed object, by its id.
    int m_moves = 0, m_movesLeft = 0;
    int m_workLeft = 0, m_lastProgress = 0;  // The number of moves that had been made when the work last changed.
};

}  // namespace game::rules
