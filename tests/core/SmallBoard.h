// SmallBoard is the real level scene with a few pieces, drawn by hand. Nothing falls and nothing is spawned.
//   SmallBoard board({"aa#b"}, R"({ "#": { "template": "core/blocks/Rock" } })");
//   board.Tap(0, 0);   board.Blast(2, 0);   board.Run(1);   EXPECT_EQ(board.Text()[0], "...b");
// The letters a to f are bubbles by colour, and capitals are chained ones. The legend gives any other sign as an object
// of a level file (content/levels/README.md). Neighbours in a row or a column touch; those across a corner do not.
#pragma once
#include <string>
#include <vector>

#include <fmt/format.h>

#include "Support.h"
#include "core/boosters/BoosterManager.h"
#include "core/level/format/LevelGoalsDataRuntime.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/LevelObject.h"
#include "core/objects/Matchable.h"
#include "core/rules/goals/LevelGoals.h"
#include "core/rules/match/MatchManager.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "engine/core/Json.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Content.h"
#include "engine/scene/Entity.h"
#include "engine/scene/Frame.h"
#include "engine/scene/InThisLife.h"
#include "engine/scene/Scene.h"

namespace game::rules {

class SmallBoard {
public:
    using Rows = std::vector<std::string>;

    static constexpr float GAP = 0.45f;

    // The sections are laid over those of a level that has 20 moves and asks for 99 pink bubbles.
    explicit SmallBoard(Rows rows, const char* legend = "{}", const char* sections = "{}");

    static void LetFall() {
        Physics::SetGravity({0, -9.81f});
        Physics::SetRunning(true);
    }

    // The first row lies in the middle of the view.
    Vec2 At(std::size_t x, std::size_t y) const {
        float left = static_cast<float>(m_rows[0].size() - 1) / 2;
        return Vec2(static_cast<float>(x) - left, -static_cast<float>(y)) * GAP;
    }

    // Returns the component of the piece that started in the cell, or null once that piece is gone.
    template <class T> Ref<T> Get(std::size_t x, std::size_t y) const {
        auto& piece = m_pieces.at(y * m_rows[0].size() + x);
        return piece && piece->IsActive() ? piece->Find<T>() : nullptr;
    }

    // Returns the rows with a dot for every piece that is gone.
    Rows Text() const {
        auto rows = m_rows;
        ForEachCell([&](std::size_t x, std::size_t y) {
            if (!Get<objects::LevelObject>(x, y)) rows[y][x] = '.';
        });
        return rows;
    }

    bool Tap(std::size_t x, std::size_t y) const { return level->Matcher()->FindMatch(Get<objects::Matchable>(x, y)); }

    // The default radius reaches only the cell itself.
    void Blast(std::size_t x, std::size_t y, float radius = 0.1f) const {
        level->Boosters()->ManualExplosion(At(x, y), {radius, radius});
        Run(0.5);
    }

    static void Run(double seconds) {
        for (double time = 0; time < seconds; time += FRAME) Frame::Run(FRAME);
    }

    int GoalAmount(std::size_t index = 0) const { return level->LevelGoals()->Progress()->Goals().at(index)->Amount; }

    Ref<level::TevikLevel> level;

private:
    static constexpr double FRAME = 0.02;
    static constexpr int FIRST_ID = 100;

    template <class F> void ForEachCell(F&& visit) const {
        for (std::size_t y = 0; y < m_rows.size(); ++y)
            for (std::size_t x = 0; x < m_rows[0].size(); ++x) visit(x, y);
    }

    int IdOf(std::size_t x, std::size_t y) const { return FIRST_ID + static_cast<int>(y * m_rows[0].size() + x); }

    Ref<Entity> Placed(std::size_t x, std::size_t y) const {
        auto object = level->LevelObjectInstances().Get(IdOf(x, y));
        return object ? object->Owner() : nullptr;
    }

    std::string LevelText(const Json& legend, const Json& sections) const;

    Rows m_rows;
    std::vector<InThisLife> m_pieces;
};

}  // namespace game::rules
