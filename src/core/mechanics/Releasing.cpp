#include "core/mechanics/Releasing.h"

#include "core/level/root/TemplateManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Destroyable.h"
#include "core/rules/flyers/InGameFlyerManager.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/scene/Scene.h"
#include "engine/tween/Tween.h"
#include "framework/runtime/SceneObjectPool.h"

namespace game::mechanics {

Ref<Entity> SpawnReleased(const Ref<level::TevikLevel>& level, const Ref<Entity>& spawnable, Vec2 position) {
    if (!level || !spawnable) return nullptr;
    auto guid = level->TemplateManagerRef()->GetSpawnableTemplateGuid(spawnable);
    return level->Spawner()->SpawnObjectManually(rules::SpawnUnit::Thing(guid), position);
}

void SendTrail(const Ref<level::TevikLevel>& level, const Ref<ParticleSystem>& effect, Vec2 from, Vec2 to,
               float seconds, Action<> onArrival) {
    constexpr float RESERVED_SECONDS = 1, FADING_SECONDS = 0.4f;
    auto reservation = level->Spawner()->CreateTempCollider(to, RESERVED_SECONDS);
    auto trail = runtime::SceneObjectPool::New(effect->Owner());
    trail->SetParent(level->ParticlesRoot());
    trail->SetPositionAndAngle(from, 0);
    trail->Find<ParticleSystem>()->Play();
    MoveTo(trail, to, seconds)->SetEase(Ease::Linear)->OnComplete([=] {
        if (reservation) DestroyNow(reservation);
        if (!level) return;
        trail->Find<ParticleSystem>()->Stop();
        level->IngameFlyerManagerRef()->DisposeAfterDelay(trail, FADING_SECONDS);
        onArrival();
    });
}

bool GoalAsksFor(const objects::ILevelGoal::CountOverrideData& data, const Ref<level::TevikLevel>& level,
                 const Ref<Entity>& spawnable) {
    auto root = level ? level : Scenes::Find<level::TevikLevel>();
    auto guid = root && spawnable ? root->TemplateManagerRef()->GetSpawnableTemplateGuid(spawnable) : "";
    return !guid.empty() && objects::Destroyable::CheckOverrideCountGuidValidity(data, root, guid);
}

}  // namespace game::mechanics
