#include "core/level/format/LevelCheck.h"

#include <fmt/format.h>

#include "core/level/format/LevelData.h"
#include "engine/core/Game.h"

namespace game::level {

constexpr double FARTHEST = 1000, LARGEST = 200;  // world units; a screen is 6 high
constexpr int MOST_PLACED = 5000, MOST_ON_BOARD = 1000, MOST_MOVES = 1000, MOST_OF_A_GOAL = 100'000;
constexpr int MOST_TOLD = 10;

namespace {
class Check {
public:
    Check(const LevelData& level, const std::function<bool(const std::string& guid)>& hasTemplate)
        : m_level(level), m_hasTemplate(hasTemplate) {}

    std::string Run() {
        Goals();
        Placed();
        Grounds();
        Spawning();
        if (auto camera = m_level.LevelCameraData())
            for (auto& waypoint : camera->Waypoints)
                Within("the depth of a camera's waypoint", waypoint.depth, FARTHEST);
        return std::move(m_problems);
    }

private:
    template <class... A> void Problem(fmt::format_string<A...> text, A&&... parts) {
        if (++m_count <= MOST_TOLD) m_problems += "\n" + fmt::format(text, std::forward<A>(parts)...);
    }

    void Between(const std::string& what, double value, double least, double most) {
        if (!(value >= least && value <= most)) Problem("{} is {}, not {} to {}", what, value, least, most);
    }

    void Within(const std::string& what, double value, double most) { Between(what, value, -most, most); }

    void Within(const std::string& what, Vec2 place, double most) {
        Within(what, place.x, most);
        Within(what, place.y, most);
    }

    void Template(const std::string& whose, const std::string& guid) {
        if (!m_hasTemplate(guid)) Problem("the template \"{}\" of {} is unknown", guid, whose);
    }

    void Goals() {
        auto goals = m_level.LevelGoalData();
        if (!goals || goals->Goals.empty()) return Problem("there are no goals");
        Between("the number of moves", goals->MovesAmount, 1, MOST_MOVES);
        for (auto& goal : goals->Goals) {
            Between("the amount of a goal", goal.Amount, 0, MOST_OF_A_GOAL);
            if (goal.Target != GoalTarget::Matchable && !goal.TargetGuid.empty()) Template("a goal", goal.TargetGuid);
        }
    }

    void Placed() {
        Between("the number of placed objects", static_cast<double>(m_level.LevelObjectDatas.size()), 0, MOST_PLACED);
        for (auto& object : m_level.LevelObjectDatas) {
            auto name = fmt::format("placed object {}", object.InstanceId);
            Template(name, object.TemplateGuid);
            Within("the position of " + name, object.Position.XY(), FARTHEST);
            Within("the scale of " + name, object.Scale, LARGEST);
        }
    }

    void Grounds() {
        for (auto& terrain : m_level.TerrainPathDatas)
            if (terrain.Path)
                for (auto point : terrain.Path->PositionList)
                    Within(fmt::format("a point of ground {}", terrain.InstanceId), point, FARTHEST);
        for (auto& ground : m_level.BezierCurveDatas)
            for (auto& node : ground.BezierCurve.Nodes)
                Within(fmt::format("a node of ground {}", ground.InstanceId), node.Position.XY(), FARTHEST);
    }

    void Spawning() {
        auto spawning = m_level.SpawnDefinition();
        if (!spawning) return Problem("nothing says what is spawned");
        Between("the number of pieces on the board", spawning->TotalAmount, 0, MOST_ON_BOARD);
        for (int amount : spawning->TotalAmountPerScreen)
            Between("the number of pieces on a screen", amount, 0, MOST_ON_BOARD);
        for (auto& spawnable : spawning->Spawnables)
            if (!spawnable.SpawnGuid.empty()) Template("what is spawned", spawnable.SpawnGuid);
        for (auto& set : spawning->SpawnPointSets)
            for (auto& point : set.Nodes) Within("a spawn point", point.Node.Position.XY(), FARTHEST);
    }

    const LevelData& m_level;
    const std::function<bool(const std::string& guid)>& m_hasTemplate;
    std::string m_problems;
    int m_count = 0;
};
}  // namespace

std::string FindLevelProblems(const LevelData& level, const std::function<bool(const std::string& guid)>& hasTemplate) {
    return Check(level, hasTemplate).Run();
}

}  // namespace game::level
