#include "core/level/format/LevelCheck.h"

#include <fmt/format.h>

#include "core/level/format/LevelData.h"
#include "engine/core/Game.h"

namespace game::level {

constexpr double FARTHEST = 1000, LARGEST = 200;  // In world units. A screen is 6 high.
constexpr int MOST_PLACED = 5000, MOST_ON_BOARD = 1000, MOST_MOVES = 1000, MOST_OF_A_GOAL = 100'000;
constexpr double WIDEST_GROUND = 50, DEEPEST_GROUND = 300, LONGEST_HANDLE = 50;
constexpr int MOST_GROUND_POINTS = 2000, MOST_IN_ONE_PLACE = 100, MOST_WEIGHT = 1'000'000, MOST_KINDS = 1000;
constexpr int LAST_COLOUR = static_cast<int>(MatchableColor::Pink);
constexpr int MOST_TOLD = 10;

static bool Crosses(Vec2 a, Vec2 b, Vec2 c, Vec2 d) {
    return Cross(b - a, c - a) * Cross(b - a, d - a) < 0 && Cross(d - c, a - c) * Cross(d - c, b - c) < 0;
}

static bool CrossesItself(const std::vector<Vec2>& points) {
    // A line that only runs from left to right is an open surface: nothing joins its ends.
    if (std::ranges::is_sorted(points, {}, &Vec2::x)) return false;
    for (std::size_t i = 0; i + 1 < points.size(); ++i)
        for (std::size_t k = i + 2; k < points.size(); ++k)
            if (Crosses(points[i], points[i + 1], points[k], points[(k + 1) % points.size()])) return true;
    return false;
}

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
        if (!goals) return Problem("there are no goals and no moves");
        Between("the number of moves", goals->MovesAmount, 1, MOST_MOVES);
        for (auto& goal : goals->Goals) {
            Between("the amount of a goal", goal.Amount, 0, MOST_OF_A_GOAL);
            if (goal.Target == GoalTarget::Matchable) Between("the colour of a goal", goal.TargetId, -1, LAST_COLOUR);
            if (goal.Target != GoalTarget::Matchable && !goal.TargetGuid.empty()) Template("a goal", goal.TargetGuid);
        }
    }

    void Placed() {
        Between("the number of placed objects", static_cast<double>(m_level.LevelObjectDatas.size()), 0, MOST_PLACED);
        std::map<std::pair<long, long>, int> crowds;  // By squares of a quarter unit.
        for (auto& object : m_level.LevelObjectDatas) {
            if (++crowds[{std::lround(object.Position.x * 4), std::lround(object.Position.y * 4)}] ==
                MOST_IN_ONE_PLACE + 1)
                Problem("more than {} objects are placed at {}, {}", MOST_IN_ONE_PLACE, object.Position.x,
                        object.Position.y);
            auto name = fmt::format("placed object {}", object.InstanceId);
            Template(name, object.TemplateGuid);
            Within("the position of " + name, object.Position.XY(), FARTHEST);
            Within("the scale of " + name, object.Scale, LARGEST);
        }
    }

    void Grounds() {
        if (m_level.TerrainPathDatas.empty() && m_level.BezierCurveDatas.empty()) Problem("there is no ground");
        for (auto& terrain : m_level.TerrainPathDatas) {
            if (!terrain.Path) continue;
            std::vector<Vec2> handles;
            for (auto& control : terrain.Path->PointControlList)
                handles.insert(handles.end(), {control.controlNext, control.controlPrev, {control.radius, 0}});
            Ground(terrain.InstanceId, terrain.Path->PositionList, handles);
        }
        for (auto& ground : m_level.BezierCurveDatas) {
            std::vector<Vec2> points, handles;
            for (auto& node : ground.BezierCurve.Nodes) {
                points.push_back(node.Position.XY());
                handles.insert(handles.end(), {node.Tangent0.XY(), node.Tangent1.XY()});
            }
            Ground(ground.InstanceId, points, handles);
        }
    }

    void Ground(int id, const std::vector<Vec2>& points, const std::vector<Vec2>& handles) {
        auto name = fmt::format("ground {}", id);
        Between("the number of points of " + name, static_cast<double>(points.size()), 3, MOST_GROUND_POINTS);
        for (auto point : points) {
            Within("a point of " + name, point.x, WIDEST_GROUND);
            Within("a point of " + name, point.y, DEEPEST_GROUND);
        }
        for (auto handle : handles) Within("a handle of " + name, handle, LONGEST_HANDLE);
        if (points.size() <= MOST_GROUND_POINTS && CrossesItself(points)) Problem("{} crosses itself", name);
    }

    void Node(const std::string& what, const BezierNode& node) {
        Within(what, node.Position.XY(), FARTHEST);
        for (auto tangent : {node.Tangent0, node.Tangent1})
            Within("a tangent of " + what, tangent.XY(), LONGEST_HANDLE);
    }

    void Kinds(const SpawnDefinitionData& spawning) {
        // The two limits together keep the sum of all weights within an int.
        auto kinds = spawning.Matchables.size() + spawning.Spawnables.size();
        Between("the number of kinds that spawn", static_cast<double>(kinds), 0, MOST_KINDS);
        for (auto& kind : spawning.Spawnables) Between("a spawn weight", kind.SpawnWeight, 0, MOST_WEIGHT);
        for (auto& kind : spawning.Matchables) {
            Between("a spawn weight", kind.SpawnWeight, 0, MOST_WEIGHT);
            if (kind.MatchIndex > LAST_COLOUR) Problem("there is no colour {} to spawn", kind.MatchIndex);
        }
        auto spawns = [](auto& kind) { return kind.SpawnWeight > 0 || kind.MinTotalCount > 0; };
        if (std::ranges::none_of(spawning.Matchables, spawns)) Problem("no colour of bubbles is ever spawned");
    }

    void Spawning() {
        auto spawning = m_level.SpawnDefinition();
        if (!spawning) return Problem("nothing says what is spawned");
        Between("the number of pieces on the board", spawning->TotalAmount, 0, MOST_ON_BOARD);
        if (spawning->GetTotalAmount(0) == 0) Problem("the first screen is to hold no pieces");
        Kinds(*spawning);
        for (int amount : spawning->TotalAmountPerScreen)
            Between("the number of pieces on a screen", amount, 0, MOST_ON_BOARD);
        for (auto& spawnable : spawning->Spawnables)
            if (!spawnable.SpawnGuid.empty()) Template("what is spawned", spawnable.SpawnGuid);
        for (auto& set : spawning->SpawnPointSets)
            for (auto& point : set.Nodes) Node("a spawn point", point.Node);
        if (spawning->SpawnBezier)
            for (auto& node : spawning->SpawnBezier->Nodes) Node("a node of the spawn line", node);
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
