// RemainingWork measures how much of a level is left to do, in three ways of increasing detail.
#pragma once
#include <map>
#include <set>
#include <string>

namespace game::level {

class TevikLevel;

// Sums up what stands between the player and the goals. A key is a colour as text, or the guid of a template.
class ProgressCount {
public:
    struct Dispenser {
        std::string collectGuid;  // When it is empty, the dispenser collects bubbles of the colour collectIndex.
        int collectIndex = -1;
        int collectAmount = 0;  // It needs so many for each spawn.
        int currentAmount = 0;  // It still needs so many for the next one.
        int maxSpawns = 0, spawnsSoFar = 0;
    };

    void AddGoal(const std::string& key, int amount);

    void AddKeyLock() { ++m_total; }

    // What a lock or a dispenser collects is not counted again when a goal asks for it, too.
    void AddColorLock(int matchIndex, int amountLeft);
    void AddObjectLock(const std::string& targetGuid, int amountLeft);
    void AddDispenser(const Dispenser& dispenser);
    void AddRope(const std::string& templateGuid);

    int Total() const { return m_total; }

    // Takes up to that many of the objects that are still needed, and returns how many it took.
    int Take(const std::string& key, int most);

private:
    int m_total = 0;
    std::set<std::string> m_goalKeys;
    std::map<std::string, int> m_needed;
};

// Locks, dispensers and ropes implement this on a component of their placed object.
class IProgressObstacle {
public:
    virtual ~IProgressObstacle() = default;
    virtual void AddRemainingWork(ProgressCount& count) = 0;

    virtual int HitsBeyondTheFirst() { return 0; }  // Only ropes have hit points of their own.
};

struct RemainingWork {
    int goals = 0;     // What the goals still ask for. Reward goals do not count.
    int progress = 0;  // The goals, and what locks, dispensers and ropes ask for.
    int hp = 0;        // The progress, and the extra hits that those objects need.

    static RemainingWork Of(TevikLevel& level);
};

}  // namespace game::level
