#include "core/mechanics/spawning/Beehive.h"

#include "core/level/root/LevelDataKinds.h"
#include "core/level/root/TevikLevel.h"
#include "core/mechanics/ElementAnimation.h"
#include "core/mechanics/honey/BeePig.h"
#include "core/objects/Matchable.h"
#include "engine/core/Game.h"
#include "framework/runtime/SceneObjectPool.h"

namespace game::mechanics {

using level::BeehiveData;
using records::AudioGameplayTrigger;

namespace {
struct Look {
    const char *idle, *hit;
};

// The index is the health. Higher values alternate between the last two rows.
constexpr Look LOOKS[] = {{"Destroy", "1Bee_Hit_2"},     {"1Bee_Idle_2", "1Bee_Hit_1"}, {"1Bee_Idle_1", "2Bee_Hit_2"},
                          {"2Bee_Idle_2", "2Bee_Hit_1"}, {"2Bee_Idle_1", "3Bee_Hit_2"}, {"3Bee_Idle_2", "3Bee_Hit_1"},
                          {"3Bee_Idle_1", "4Bee_Hit_2"}, {"4Bee_Idle_2", "4Bee_Hit_1"}};
}  // namespace

void Beehive::RegisterComponentTypes() {
    SpawningDestroyable::RegisterComponentTypes();
    Cache()->AddComponentTypes(objects::ComponentType::Beehive);
}

void Beehive::OnAwake() {
    SpawningDestroyable::OnAwake();
    m_skeletalAnimation->AddTrackEntryEventHandler("Bee_Spawn",
                                                   [self = Ref(this)] { self->m_jumpToEndOfDelay = true; });
}

void Beehive::UpdateStateAndAnimations(bool wasDamaged) {
    auto& look = LOOKS[std::min(m_currentHealth, 6 + m_currentHealth % 2)];
    Animation idle{look.idle, /*loop=*/m_currentHealth > 0};
    if (!wasDamaged) return PlayAlone(m_skeletalAnimation, idle);
    PlayThen(m_skeletalAnimation, {look.hit}, idle);
    PostAudio(AudioGameplayTrigger::Damaged);
}

void Beehive::PlayKillAudioAndAnimation() {
    m_skeletalAnimation->ClearStack();
    m_skeletalAnimation->SetAnimationUnlessAlreadyPlaying({"Destroy"});
    PostAudio(AudioGameplayTrigger::Destroyed);
    EmitParticles(m_destroyParticles);
}

void Beehive::FlyAndReplace(const Ref<objects::Matchable>& matchable) {
    if (!matchable) return SpawningDestroyable::FlyAndReplace(matchable);
    auto bee = runtime::SceneObjectPool::New(m_spawnObjectTemplate);
    bee->SetParent(Level()->PlayAreaRoot());
    bee->SetPositionAndAngle(FlightStart(), 0);
    // The flying bee goes back to its pool last. Otherwise the replacement could be that bee, in the middle of its
    // routine.
    bee->Find<BeePig>()->SetFlightPath(matchable->Owner(), [bee, replace = ReplacementOf(matchable)] {
        replace();
        runtime::SceneObjectPool::Dispose(bee);
    });
}

void Beehive::OnSpawned(const Ref<Entity>& spawnee) { spawnee->Find<BeePig>()->SetIdle(); }

COMPONENT(Beehive);
LEVEL_DATA_KIND(Beehive, BeehiveData, BeehiveBlockDatas, 25, 26, level::NOT_IN_PASS);

}  // namespace game::mechanics
