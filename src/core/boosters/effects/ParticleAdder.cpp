/*
 * Puts copies of particle templates under the owner: ParticleAdder makes one when it starts, while
 * ParticleAdderExtended makes a hidden set and shows one at a time.
 */
#include "core/boosters/effects/EffectHelpers.h"
#include "engine/core/Game.h"

namespace game::boosters {

static Ref<ParticleSystem> AddTo(const Ref<Entity>& owner, const Ref<ParticleSystem>& particles) {
    auto instance = Instantiate(particles, owner);
    instance->Owner()->SetLocalPosition({});
    return instance;
}

void ParticleAdder::Describe(Fields& f) { f("m_particleTemplate", m_particleTemplate); }

void ParticleAdder::OnStart() {
    if (m_particleTemplate) m_instanceParticle = AddTo(Owner(), m_particleTemplate);
}

// This only stores the template; OnStart makes the instance, so a template set after that creates
// nothing here.
void ParticleAdder::SetParticleSystem(const Ref<ParticleSystem>& particles, bool enable) {
    m_particleTemplate = particles;
    Owner()->SetActive(enable);
}

COMPONENT(ParticleAdder);

void ParticleAdderExtended::GenerateParticles(const std::vector<Ref<ParticleSystem>>& particles) {
    for (auto& original : particles) {
        // Skipped nulls take no place in the list: from A, null, B the index of B is 1.
        if (!original) continue;
        m_particles.push_back(AddTo(Owner(), original));
        m_particles.back()->Owner()->SetActive(false);
    }
}

void ParticleAdderExtended::SetParticles(int index) {
    if (m_particles.empty()) return;
    auto show = [this](bool active) { m_particles[static_cast<std::size_t>(m_index)]->Owner()->SetActive(active); };
    // At -1 nothing has been shown yet, so there is nothing to hide.
    if (m_index >= 0) show(false);
    // With three systems, 5 shows the last one and -2 the first.
    m_index = Clamp(index, 0, static_cast<int>(m_particles.size()) - 1);
    show(true);
}

COMPONENT(ParticleAdderExtended);

}  // namespace game::boosters
