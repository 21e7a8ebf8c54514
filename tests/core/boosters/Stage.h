// A level with room for boosters and nothing else: what is put into it lies still.
#pragma once
#include "Support.h"
#include "core/boosters/BoosterBlock.h"
#include "core/boosters/BoosterManager.h"
#include "core/boosters/ball/BoosterBall.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Matchable.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/physics/Body.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Assets.h"
#include "shared/contracts/signals/PlaySignals.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::boosters {

class Stage {
public:
    explicit Stage(const Ref<parameters::GameParameterData>& parameters = nullptr) {
        Physics::SetRunning(false);
        auto services = New<Container>(Scenes::Services());
        if (parameters) {
            auto all = New<parameters::GameParametersBase>();
            all->SetData(parameters);
            services->Instance<parameters::GameParametersBase>(all);
        }
        root = Instantiate(Assets::Template("Level", Json::Parse(LEVEL)), nullptr, services);
        level = root->Find<level::TevikLevel>();
        manager = level->Boosters();
        level->LevelCamera()->FinishInitialMove();
        manager->Init(level);
        explosion = level->BoosterExplosion();
    }

    Ref<objects::Matchable> Bubble(Vec2 at, int color = 0) const {
        auto bubble = Place(R"({"use": "core/bubbles/Bubble"})", at)->Find<objects::Matchable>();
        bubble->Init(color, false, false, false);
        level->Spawner()->AddToSpawnedObjects(bubble);
        return bubble;
    }

    Ref<BoosterBall> Bird(records::BlastFlag flags, Vec2 at, int matched = 4) const {
        using enum records::BoosterFormType;
        return manager->CreateBooster(flags, matched, at, Matched, false, true)->Find<BoosterBall>();
    }

    void SetOff(const Ref<Booster>& booster) const { manager->AddActivatedBoostersToQueue({booster}); }

    Ref<Entity> Place(const char* json, Vec2 at) const {
        auto object = Instantiate(Assets::Template("Piece", Json::Parse(json)), root);
        object->SetPosition(at);
        return object;
    }

    Ref<Entity> root;
    Ref<level::TevikLevel> level;
    Ref<BoosterManager> manager;
    Ref<BoosterExplosion> explosion;

private:
    static constexpr const char* LEVEL = R"({
        "TevikLevel": {"matchManager": "#Level", "spawner": "#Level", "levelCamera": "#Camera",
            "templateManager": "core/Templates", "boosters": "#Boosters", "m_boosterExplosion": "#Boosters"},
        "SpawnableSpawner": {}, "MatchManager": {},
        "children": [{"name": "Camera", "LevelCamera": {"cam": "#Camera"}, "Camera": {}},
            {"name": "Boosters", "use": "core/boosters/Boosters"}]})";
};

}  // namespace game::boosters
