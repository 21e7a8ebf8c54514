// A BackgroundSpawner lies behind the bubbles and holds one piece, which it releases when it is destroyed.
#pragma once
#include "core/mechanics/paint/SplatterBalls.h"
#include "core/objects/Destroyable.h"
#include "core/objects/Highlighting.h"

namespace game::mechanics {

// By this class, goal counting recognises the ball that a background spawner releases.
class BackgroundSpawnable : public MagicBall {};

class BackgroundSpawner : public objects::Destroyable,
                          public objects::ICriticalCameraObject,
                          public objects::IHighlightedWithSurroundings,
                          public rules::ISpawnerCountProvider {
public:
    void Describe(Fields& f) override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;

    void Spawn();
    void DestroySelf() override;
    void DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>& level) override;

    bool IsCriticalForCamera() override { return true; }

    Ref<Entity> GetOverrideCollectableTemplate() override;
    OverrideCountResult OnOverrideCount(const CountOverrideData& data, int& totalFound) override;
    rules::CountResult OnSpawnerCount(const rules::ObjectScope& scope) override;

private:
    bool m_spawned = false;
    Ref<objects::Spawnable> m_toSpawnTemplate;
};

}  // namespace game::mechanics
