// MagicTargeting chooses what magic flies to. Every call looks at the level afresh.
#pragma once
#include <array>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Fields.h"
#include "engine/core/Math.h"
#include "engine/scene/Entity.h"

namespace game::level {
class TevikLevel;
}

namespace game::mechanics {
class Chain;
}

namespace game::objects {
class ICollector;
class SpawnInfo;
}  // namespace game::objects

namespace game::rules {

struct PrioritisedMagicTarget {
    int priority = 0;
    Ref<Entity> target;
    std::string targetGuid;  // Goals and collectors recognise the target by it.
};

struct LargeMagicTarget {
    Ref<Entity> target;
    std::vector<Ref<Entity>> blastObjects, matchables;

    std::vector<Ref<Entity>> GetAllSecondaryObjects() const;
};

// A designer's base score for the listed templates.
struct CustomPriorityCategory {
    std::string name;
    int score = 0;
    std::vector<Ref<Entity>> objects;

    void Describe(Fields& f);
};

class MagicTargeting {
public:
    using Targets = std::vector<PrioritisedMagicTarget>;
    // The buckets hold coins, large pig balloons, obstacles and plain bubbles, in the order in which they are taken.
    using Buckets = std::array<std::vector<Ref<Entity>>, 4>;

    // From this depth of a chain on, magic bubbles are no targets.
    static constexpr int MAGIC_CHAIN_SAFETY_LIMIT = 5;

    void Describe(Fields& f);
    void OnLevelLoaded(const Ref<level::TevikLevel>& level, std::vector<std::string> specialCollectiblesGuids);

    // Returns the best target first.
    Targets GetAttackTargetsScorePrioritised(int chainedMagicHits) const;
    // Call this after aiming at the first target: it loses priority, or leaves the list if it takes no further hit.
    void OnFirstTargetClaimed(Targets& targets) const;
    static void SortTargetsByPrio(Targets& targets);

    // The result's target is null when there is no candidate.
    LargeMagicTarget GetLargeMagicAttackTarget() const;

    Buckets GetAttackTargets(int chainedMagicHits) const;
    static Ref<Entity> SelectMagicAttackTarget(const Ref<Entity>& startObject, Buckets& buckets);

private:
    struct Parts;
    struct RescuePath;

    std::vector<Ref<Entity>> VisibleObjects() const;
    bool IsVisibleAndInCameraView(const Ref<Entity>& object) const;
    static void AddTargets(const Ref<Entity>& object, Targets& targets);
    std::vector<RescuePath> GenerateRescuePaths(const std::vector<Ref<Entity>>& objects) const;
    bool IsInRescuePath(Vec2 position, const std::vector<RescuePath>& paths) const;
    int GetBasePriorityScore(const Parts& parts) const;
    std::optional<int> CollectorScore(const Parts& parts, const std::string& guid) const;
    int GoalScore(const Parts& parts, const std::string& guid) const;
    int StateScore(const Parts& parts) const;
    bool HasTargetInSpawnInfo(const std::string& reference, const Ref<objects::SpawnInfo>& contents) const;
    LargeMagicTarget BlastAreaAt(const Ref<Entity>& center) const;

    Ref<level::TevikLevel> m_level;
    std::vector<std::string> m_specialCollectiblesGuids;
    std::vector<Ref<objects::ICollector>> m_collectorsInLevel;
    std::vector<Ref<mechanics::Chain>> m_chainsInLevel;

    float m_rescuePathCalculationRange = 1;
    int m_subGoalScore = 200, m_dispenserScore = 200, m_chainAnchorScore = 150, m_levelGoalScore = 100;
    int m_inRescuePathScore = 50, m_largePigBalloonBonusScore = 10, m_extraScorePerMissingHP = 0;
    int m_sandContentsExtraScore = 0, m_chainedScore = 10, m_glassTrappedScore = 10, m_matchableScore = 0;
    int m_additionalHitScoreReduction = 10;
    std::vector<CustomPriorityCategory> m_customCategories;
};

}  // namespace game::rules
