#include "core/mechanics/water/PufferfishDispenser.h"

#include "core/level/root/LevelDataKinds.h"
#include "core/level/root/TevikLevel.h"
#include "core/mechanics/Releasing.h"
#include "core/mechanics/water/Pufferfish.h"
#include "core/mechanics/water/WaterContainer.h"
#include "core/objects/Matchable.h"
#include "core/rules/safeguard/HeldTemplate.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"

namespace game::mechanics {

using level::PufferfishDispenserData;

void PufferfishDispenser::Describe(Fields& f) {
    DispenserBase::Describe(f);
    f("m_skeletalAnimator", m_skeletalAnimator)("m_pufferfishTemplate", m_pufferfishTemplate);
    f("m_spawnParticles", m_spawnParticles);
}

void PufferfishDispenser::TrySetSpawnCap() {
    if (CollectType() != level::GoalTarget::LevelObject) SetSpawnCap(CurrentAmount());
}

// Without this answer the safeguard would spawn the pufferfish that a goal asks for.
rules::CountResult PufferfishDispenser::OnSpawnerCount(const rules::ObjectScope& scope) {
    return m_spawned ? rules::CountResult() : rules::CountHeldTemplate(m_pufferfishTemplate, /*matchIndex=*/-1, scope);
}

// The bubble that makes room counts as collected.
Vec2 PufferfishDispenser::MakeRoom() {
    auto& spawner = Level()->Spawner();
    auto bubble = spawner->GetCenterMatchable();
    if (!bubble) return spawner->GetSpawnPosition();
    Vec2 position = bubble->Owner()->Position();
    spawner->SendSingleMatchableMatchEventForCollection(bubble);
    spawner->DestroySpawnable(bubble, /*predisposed=*/false);
    return position;
}

void PufferfishDispenser::Spawn() {
    if (std::exchange(m_spawned, true)) return;
    auto fish = SpawnReleased(Level(), m_pufferfishTemplate, MakeRoom());
    if (!fish) return LogError("PufferDispenser - Unable to create puffer");
    if (auto container = fish->Find<WaterContainer>(); container && WaterChange() != 0)
        container->SetData({.WaterLevelChange = WaterChange()});
    fish->Find<Pufferfish>()->AnimateFromPosition(Owner()->Position(), Level());
    m_skeletalAnimator->SetActive(false);
    EmitParticles(m_spawnParticles, Owner()->Position());
    StartRoutine(DestroySelf());
}

COMPONENT(PufferfishDispenser);
LEVEL_DATA_KIND(PufferfishDispenser, PufferfishDispenserData, PufferfishDispenserDatas, 15, 16, 17);
LEVEL_OBJECT_PART(PufferfishDispenser, objects::ComponentType::PufferfishDispenser);

}  // namespace game::mechanics
