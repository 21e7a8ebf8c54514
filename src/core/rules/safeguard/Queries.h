// The queries that count how many items of a goal can still reach the player, each from one source.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "core/rules/safeguard/Counting.h"
#include "engine/scene/Entity.h"

namespace game::level {
class TevikLevel;
}

namespace game::rules {

constexpr int NO_COLLECTOR = -1;

class QueryUtils {
public:
    // Returns whether the object is near enough to reach the collector. Without a collector every object is.
    static bool CheckVisible(const Ref<level::TevikLevel>& level, const Ref<Entity>& object, int collectorInstanceID);
    static bool IsParentLeafPileVisible(const Ref<level::TevikLevel>& level, const Ref<Entity>& object);
};

class QueryCountSystem {
public:
    QueryCountSystem& AddNewQuery(Ref<IQueryObjectCounter> query);
    // Adds up the results of all queries and forgets them.
    CountResult Count();

private:
    std::vector<Ref<IQueryObjectCounter>> m_queryObjectCounters;
};

struct QueryTarget {
    Ref<level::TevikLevel> level;
    std::optional<std::string> guid;  // Bubbles have none.
    int matchIndex = -1;
    int collectorId = NO_COLLECTOR;
};

class Query : public IQueryObjectCounter {
public:
    explicit Query(QueryTarget target) : m_target(std::move(target)) {}

protected:
    ObjectScope Instantiated(std::optional<std::string> checkerGuid = {}) const;
    ObjectScope Potential(std::optional<std::string> checkerGuid, int checkerIndex, int hpOrState) const;
    bool IsVisible(const Ref<Entity>& object) const;
    // Returns the answer itself for a visible object, and otherwise its amount as out of bounds.
    CountResult Book(const Ref<Entity>& object, const CountResult& answer) const;

    QueryTarget m_target;
};

// These count items other than bubbles: placed, spawned, held by either, or still to be spawned.
struct QueryPrePlaced : Query {
    using Query::Query;
    CountResult Count() override;
};

struct QueryPrePlacedSpawners : Query {
    using Query::Query;
    CountResult Count() override;
};

struct QuerySpawnables : Query {
    using Query::Query;
    CountResult Count() override;
};

struct QuerySpawnableSpawners : Query {
    using Query::Query;
    CountResult Count() override;
};

struct QueryLevelSpawner : Query {
    using Query::Query;
    CountResult Count() override;
};

// These count bubbles of one colour in the same places.
struct QueryPrePlacedMatchables : Query {
    using Query::Query;
    CountResult Count() override;
};

struct QuerySpawnedAndPreplacedMatchables : Query {
    using Query::Query;
    CountResult Count() override;
};

struct QueryPrePlacedMatchableSpawners : Query {
    using Query::Query;
    CountResult Count() override;
};

struct QuerySpawnedMatchableSpawner : Query {
    using Query::Query;
    CountResult Count() override;
};

struct QueryLevelSpawnerMatchableSpawners : Query {
    using Query::Query;
    CountResult Count() override;
};

struct QueryLevelSpawnerMatchables : Query {
    using Query::Query;
    CountResult Count() override;
};

}  // namespace game::rules
