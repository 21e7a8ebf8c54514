// Stops particle systems from making particles, and lets them go on. Living particles live on.
//   auto settings = ParticleUtils::StopEmission(sparkles);   ...   ParticleUtils::RestoreEmission(sparkles, settings);
#pragma once
#include "engine/particles/ParticleSystem.h"

namespace game::data {

class ParticleUtils {
public:
    struct EmissionSettings {
        Spread rateOverTime, rateOverDistance;
        std::vector<ParticleBurst> bursts;
    };

    using Systems = std::vector<Ref<ParticleSystem>>;
    static EmissionSettings StopEmission(const Ref<ParticleSystem>& ps);
    static std::vector<EmissionSettings> StopEmission(const Systems& particleSystems);
    static void RestoreEmission(const Ref<ParticleSystem>& ps, const EmissionSettings& settings);
    static void RestoreEmission(const Systems& particleSystems, const std::vector<EmissionSettings>& settings);
};

}  // namespace game::data
