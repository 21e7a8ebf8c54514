// A WindParticlePath shows a wind by sending trails along a curve. A silent copy of it blows in the background.
#pragma once
#include <deque>
#include <vector>

#include "core/level/format/ElementRecords.h"
#include "core/objects/LevelElement.h"
#include "core/objects/SingleUse.h"
#include "framework/geometry/Bezier.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::mechanics {

class WindParticlePath : public runtime::SceneBehaviour,
                         public objects::IData<level::WindParticlePathData>,
                         public objects::ILevelReferencer,
                         public objects::ISingleUse,
                         public objects::IPreWarmable {
public:
    void Describe(Fields& f) override;
    void OnLateUpdate() override;

    void OnDisabled() override { UnregisterLateUpdate(); }

    void LevelDataLoaded(const Ref<level::TevikLevel>&) override { LevelLoaded(/*initial=*/true); }

    void SaveTo(level::WindParticlePathData& data) const override { data.PathBezier = m_windPathBezier; }

    std::vector<Ref<Entity>> GetPrewarmedObjects() override { return {}; }

    std::vector<Ref<ParticleSystem>> GetPrewarmedParticles(int index, int extraIndex) override;

protected:
    void Apply(const level::WindParticlePathData& data) override;

private:
    struct Wind {
        Ref<ParticleSystem> Particle;
        float TravelSpeed = 0;     // This is in units a second.
        float SpawnFrequency = 0;  // These are the seconds between two particles.
    };

    struct WindParticle {
        Ref<ParticleSystem> Particle;
        float Timer = 0;  // This is the place on the path, from 0 to 1.
    };

    const Wind& CurrentWind() const { return m_onForeground ? m_foreground : m_background; }

    void LevelLoaded(bool initial);
    Routine CopyToBackground();
    void CalculateLength();
    void SpawnWindParticle();
    bool Advance(WindParticle& particle);  // Returns false once the particle has finished its run.

    geometry::Bezier m_windPathBezier;
    Wind m_foreground, m_background;
    std::vector<WindParticle> m_currentWindParticles;
    std::deque<Ref<ParticleSystem>> m_pausedWindParticles;
    float m_spawnTimer = 0, m_totalLength = 0;
    bool m_onForeground = true;
};

}  // namespace game::mechanics
