#include "core/mechanics/spawning/Dandelion.h"

#include "audio/Core.h"
#include "core/level/root/LevelDataKinds.h"
#include "core/level/root/TevikLevel.h"
#include "core/mechanics/ElementAnimation.h"
#include "engine/core/Game.h"

namespace game::mechanics {

using level::DandelionData;

void DandelionAudio::SpawnPuff(Dandelion::State state, bool infinite) {
    constexpr const char* BY_STATE[] = {"gameplay/dandelion/dandelion_spawn_full",
                                        "gameplay/dandelion/dandelion_spawn_half",
                                        "gameplay/dandelion/dandelion_spawn_empty"};
    audio::Core::PostEvent("gameplay/dandelion/dandelion_spawn");
    audio::Core::PostEvent(infinite ? "gameplay/dandelion/dandelion_spawn_inf" : BY_STATE[static_cast<int>(state)]);
    audio::Core::PostEvent("gameplay/dandelion/dandelion_oink");
}

void DandelionAudio::Shatter() {
    audio::Core::PostEvent("gameplay/dandelion/dandelion_shatter");
    audio::Core::PostEvent("gameplay/dandelion/dandelion_oink");
}

void DandelionAudio::StopBlizzard() { audio::Core::PostEvent("gameplay/dandelion/dandelion_blizzard_stop"); }

void Dandelion::RegisterComponentTypes() {
    SpawningDestroyable::RegisterComponentTypes();
    Cache()->AddComponentTypes(objects::ComponentType::Dandelion);
}

void Dandelion::OnDestroyed() {
    SpawningDestroyable::OnDestroyed();
    DandelionAudio::StopBlizzard();
}

void Dandelion::PlayInfiniteEffect(bool) { PlayAlone(m_skeletalAnimation, {"Infinite"}); }

void Dandelion::UpdateStateAndAnimations(bool) {
    constexpr const char* LOOKS[] = {"Full", "Half", "Empty"};
    constexpr int LOOKS_INFINITE_FROM = 4;
    if (m_currentHealth > 0)
        m_state = m_currentHealth > 2 ? State::Full : m_currentHealth == 2 ? State::Half : State::Empty;
    std::string look =
        m_isInfinite || m_currentHealth >= LOOKS_INFINITE_FROM ? "Infinite" : LOOKS[static_cast<int>(m_state)];
    PlayThen(m_skeletalAnimation, "Damage" + look, look);
}

void Dandelion::PlaySpawnAudio() { DandelionAudio::SpawnPuff(m_state, m_isInfinite); }

void Dandelion::PlayKillAudioAndAnimation() {
    PlayAlone(m_skeletalAnimation, {"Destroy"});
    EmitParticles(m_destroyParticles);
    DandelionAudio::Shatter();
}

COMPONENT(Dandelion);
LEVEL_DATA_KIND(Dandelion, DandelionData, DandelionBlockDatas, 24, 25, level::NOT_IN_PASS);

}  // namespace game::mechanics
