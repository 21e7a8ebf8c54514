/*
 * Sends particle systems along a Bezier path and reuses those that have finished. LevelLoaded
 * measures the path, spawns the first particle and registers for late updates, which spawn more on
 * a timer and move the running ones. Finished particles wait in m_pausedWindParticles until
 * SpawnWindParticle takes them again. The background copy runs the same code with m_onForeground
 * false, which selects its own wind settings and skips the sounds.
 */
#include "core/mechanics/fields/WindParticlePath.h"

#include "audio/Core.h"
#include "core/level/root/LevelDataKinds.h"
#include "core/level/root/TevikLevel.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/particles/TrailRenderer.h"

namespace game::mechanics {

using level::WindParticlePathData;

void WindParticlePath::Describe(Fields& f) {
    f("m_windPathBezier", m_windPathBezier)("m_windParticle", m_foreground.Particle);
    f("m_windTravelSpeed", m_foreground.TravelSpeed)("m_windParticleSpawnFrequency", m_foreground.SpawnFrequency);
    f("m_backgroundWindParticle", m_background.Particle)("m_backgroundWindTravelSpeed", m_background.TravelSpeed);
    f("m_backgroundWindParticleSpawnFrequency", m_background.SpawnFrequency);
}

void WindParticlePath::Apply(const WindParticlePathData& data) {
    // A record without a path leaves an empty curve, whose length counts as 0.
    m_windPathBezier = data.PathBezier.value_or(geometry::Bezier());
}

std::vector<Ref<ParticleSystem>> WindParticlePath::GetPrewarmedParticles(int, int) {
    if (!m_background.Particle) return {m_foreground.Particle};
    return {m_foreground.Particle, m_background.Particle};
}

void WindParticlePath::LevelLoaded(bool initial) {
    // This must be set before the first spawn, because CurrentWind depends on it.
    m_onForeground = initial;
    // Only the original makes a copy. Otherwise each copy would make another.
    if (initial && m_background.Particle) StartRoutine(CopyToBackground());
    CalculateLength();
    SpawnWindParticle();
    RegisterLateUpdate();
}

// The copy is made only once the level has finished loading, so LevelLoaded has already spawned a
// foreground particle by then.
Routine WindParticlePath::CopyToBackground() {
    while (Level()->IsLoadingLevel()) co_await Frames(1);
    auto copy = Instantiate(Ref(this), Level()->Layers()[level::BACKGROUND]);
    Level()->InitializeLevelObject(Owner(), copy->Owner());
    // Spawned particles are children of the owner, so the copy may have brought foreground
    // particles along.
    copy->Owner()->ClearChildren();
    copy->LevelLoaded(/*initial=*/false);
}

void WindParticlePath::CalculateLength() {
    // Each stretch between two nodes is measured as ten straight pieces, so three nodes give
    // twenty. Fewer than two nodes give a length of 0.
    constexpr int PIECES = 10;
    m_totalLength = 0;
    for (int node = 1; node < m_windPathBezier.Count(); ++node) {
        auto sample = [&](int i) {
            return m_windPathBezier.GetPointBetweenNodes(node - 1, node, static_cast<float>(i) / PIECES).XY();
        };
        for (int i = 0; i < PIECES; ++i) m_totalLength += Distance(sample(i), sample(i + 1));
    }
}

void WindParticlePath::SpawnWindParticle() {
    Ref<ParticleSystem> particle;
    // The particle that finished last is not reused, because its trail is still fading.
    if (m_pausedWindParticles.size() >= 2) {
        // The front has been waiting longest. Taking it only when two are waiting leaves the
        // newest one to fade.
        particle = m_pausedWindParticles.front();
        m_pausedWindParticles.pop_front();
    }
    // This also covers a waiting particle that has been destroyed in the meantime.
    if (!particle) particle = Instantiate(CurrentWind().Particle, Owner());
    m_currentWindParticles.push_back({particle});
    particle->Owner()->SetPosition(m_windPathBezier.GetPoint(0, /*loop=*/false).XY());
    particle->Owner()->SetActive(true);
    // The particle has just jumped from the end of the path to its start, and an old trail would
    // draw a streak between them.
    if (auto trail = particle->Find<TrailRenderer>()) trail->Clear();
    particle->Play();
    if (m_onForeground) audio::Core::PostEvent("gameplay/magicwind");
}

void WindParticlePath::OnLateUpdate() {
    m_spawnTimer += Time::Delta();
    if (m_spawnTimer >= CurrentWind().SpawnFrequency) {
        SpawnWindParticle();
        // The timer starts again from zero, so a long frame spawns one particle at most.
        m_spawnTimer = 0;
    }
    for (auto particle = m_currentWindParticles.begin(); particle != m_currentWindParticles.end();)
        particle = Advance(*particle) ? particle + 1 : m_currentWindParticles.erase(particle);
}

bool WindParticlePath::Advance(WindParticle& particle) {
    // A destroyed particle leaves the list without joining the waiting ones.
    if (!particle.Particle) return false;
    // Dividing by the length keeps the speed in units. At speed 5 on a path of length 20 the timer
    // gains 0.25 a second, so a run takes 4 seconds. A length of 0 is replaced by 1 to avoid
    // dividing by zero.
    particle.Timer += Time::Delta() * CurrentWind().TravelSpeed / (m_totalLength > 0 ? m_totalLength : 1);
    // The clamp puts the last step exactly on the end of the path.
    particle.Particle->Owner()->SetPosition(m_windPathBezier.GetPoint(Clamp01(particle.Timer), /*loop=*/false).XY());
    if (particle.Timer <= 1) return true;
    particle.Particle->Stop();
    m_pausedWindParticles.push_back(particle.Particle);
    if (m_onForeground) audio::Core::PostEvent("gameplay/magicwind_stop");
    return false;
}

COMPONENT(WindParticlePath);
LEVEL_DATA_KIND(WindParticlePath, WindParticlePathData, WindParticlePathDatas, 22, 23, 24);

}  // namespace game::mechanics
