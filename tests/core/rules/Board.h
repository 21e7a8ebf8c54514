// A small board drawn by hand, standing still:
//   Board board({"aab",
//                ".Ab"});          a to f: bubbles by colour; in capitals: chained; # a block; . nothing
//   board.Tap(0, 0);  board.Text() gives what is left.
// Neighbours in a row or a column touch, those across a corner do not.
#pragma once
#include "core/level/root/TevikLevel.h"
#include "core/objects/Destroyable.h"
#include "core/objects/Matchable.h"
#include "core/rules/goals/LevelGoals.h"
#include "core/rules/hints/SuggestedMoveSystem.h"
#include "core/rules/match/MatchManager.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Frame.h"

namespace game::rules {

class Board {
public:
    static constexpr float GAP = 0.42f;  // The distance between the centres of two bubbles.
    using Rows = std::vector<std::string>;

    explicit Board(Rows rows) : m_rows(std::move(rows)) {
        root = Instantiate(Assets::Template("Level", Json::Parse(LEVEL)));
        level = root->Find<level::TevikLevel>();
        spawner = root->Find<SpawnableSpawner>();
        matcher = root->Find<MatchManager>();
        level->LevelGoals()->Data()->MovesAmount = 20;
        root->Find<SuggestedMoveSystem>()->PrepareSuggestedMoveSystem(false);
        for (std::size_t y = 0; y < m_rows.size(); ++y)
            for (std::size_t x = 0; x < m_rows[y].size(); ++x) Put(m_rows[y][x], At(x, y));
        Frame::Run(0.02);
    }

    Vec2 At(std::size_t x, std::size_t y) const {  // The first row is in the middle of the view.
        float left = static_cast<float>(m_rows[0].size() - 1) / 2;
        return Vec2(static_cast<float>(x) - left, -static_cast<float>(y)) * GAP;
    }

    Ref<objects::Matchable> Bubble(std::size_t x, std::size_t y) const {
        for (auto& bubble : matcher->GetAllMatchables())
            if (Distance(bubble->Owner()->Position(), At(x, y)) < 0.1f) return bubble;
        return nullptr;
    }

    // From the first look at the level to the moment when it can be played.
    static void Start(const Ref<level::TevikLevel>& level) {
        level->SkipLevelStartTransitions();
        level->StartRoutine(level->StartLevel());
        for (int i = 0; i < 50 && !level->IsLevelRunning(); ++i) Frame::Run(0.02);
    }

    bool Tap(std::size_t x, std::size_t y) { return matcher->FindMatch(Bubble(x, y)); }

    static char Letter(const Ref<objects::Matchable>& bubble) {
        return bubble ? static_cast<char>((bubble->Chained() ? 'A' : 'a') + bubble->Index()) : '.';
    }

    Rows Text() const {
        auto rows = m_rows;
        for (std::size_t y = 0; y < rows.size(); ++y)
            for (std::size_t x = 0; x < rows[y].size(); ++x)
                if (std::isalpha(rows[y][x])) rows[y][x] = Letter(Bubble(x, y));
        return rows;
    }

    Ref<Entity> Place(const char* json, Vec2 position) const {
        auto object = Instantiate(Assets::Template("Piece", Json::Parse(json)), root);
        object->SetPosition(position);
        return object;
    }

    Ref<Entity> root;
    Ref<level::TevikLevel> level;
    Ref<SpawnableSpawner> spawner;
    Ref<MatchManager> matcher;

private:
    static constexpr const char* LEVEL = R"({
        "TevikLevel": {"matchManager": "#Level", "spawner": "#Level", "m_suggestedMoveSystem": "#Level",
            "spawnDefinitions": "#Level", "levelGoals": "#Level", "levelCamera": "#Camera",
            "templateManager": "core/Templates"},
        "SpawnableSpawner": {"m_templateManager": "core/Templates"}, "SpawnDefinitions": {}, "MatchManager": {}, "LevelGoals": {"tevikLevel": "#Level"},
        "SuggestedMoveSystem": {"m_level": "#Level"},
        "children": [{"name": "Camera", "LevelCamera": {"cam": "#Camera"}, "Camera": {}}]})";

    void Put(char what, Vec2 position) const {
        if (what == '#')
            Place(R"({"layer": "MatchInteractable", "Destroyable": {}, "BoxCollider": {"size": [0.4, 0.4]}})",
                  position);
        if (!std::isalpha(what)) return;
        auto bubble = Place(R"({"use": "core/bubbles/Bubble", "Body": {"type": "Static"}})", position)
                          ->Find<objects::Matchable>();
        bubble->Init(std::tolower(what) - 'a', std::isupper(what), false, false);
        spawner->AddToSpawnedObjects(bubble);
    }

    Rows m_rows;
};

}  // namespace game::rules
