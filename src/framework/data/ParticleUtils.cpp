/*
 * Takes the emission settings out of particle systems, leaving empty ones, and later puts them
 * back. The caller keeps the settings in between. Lists are matched by position, so both calls
 * need the same order.
 */
#include "framework/data/ParticleUtils.h"

namespace game::data {

ParticleUtils::EmissionSettings ParticleUtils::StopEmission(const Ref<ParticleSystem>& ps) {
    auto& s = ps->Settings();
    // The order follows the fields of EmissionSettings. A second stop returns the empty settings,
    // so keep the first result.
    return {std::exchange(s.rate, {}), std::exchange(s.rateOverDistance, {}), std::exchange(s.bursts, {})};
}

void ParticleUtils::RestoreEmission(const Ref<ParticleSystem>& ps, const EmissionSettings& settings) {
    auto& s = ps->Settings();
    s.rate = settings.rateOverTime;
    s.rateOverDistance = settings.rateOverDistance;
    s.bursts = settings.bursts;
}

std::vector<ParticleUtils::EmissionSettings> ParticleUtils::StopEmission(const Systems& particleSystems) {
    std::vector<EmissionSettings> settings;
    for (auto& ps : particleSystems) settings.push_back(StopEmission(ps));
    return settings;
}

void ParticleUtils::RestoreEmission(const Systems& particleSystems, const std::vector<EmissionSettings>& settings) {
    // With fewer settings than systems, at() throws after the earlier systems have been restored.
    for (std::size_t i = 0; i < particleSystems.size(); ++i) RestoreEmission(particleSystems[i], settings.at(i));
}

}  // namespace game::data
