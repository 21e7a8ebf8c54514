/*
 * Gives an item a normal or a special look each time it is enabled. OnAwake checks the looks and
 * hands their particles to the adder; from then on OnEnabled rolls with GetSpecial and applies the
 * result through SetItem. The result is kept in m_isSpecial, which picks the look as well as the
 * particles, so the roll has to come before SetItem.
 */
#include "core/objects/SpecialSpawnable.h"

#include "core/boosters/effects/EffectHelpers.h"
#include "core/objects/Destroyable.h"
#include "core/rules/goals/LevelGoals.h"
#include "engine/core/Game.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Scene.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::objects {

void SpecialSpawnable::SpawnerData::Describe(Fields& f) {
    f("sprite", sprite)("deltaCount", deltaCount)("particle", particle)("destroyParticle", destroyParticle);
}

void SpecialSpawnable::SpawnerData::CheckSanity() const {
    if (!sprite) throw Error("Missing sprite");
    if (deltaCount <= 0) throw Error("Delta count cannot be 0 or negative");
}

void SpecialSpawnable::Describe(Fields& f) {
    Spawnable::Describe(f);
    f("m_spawnerData", m_spawnerData)("m_renderer", m_renderer);
}

void SpecialSpawnable::OnAwake() {
    Spawnable::OnAwake();
    for (auto& look : m_spawnerData) look.CheckSanity();
    // The search has to come before GenerateParticles, which does nothing without the adder.
    m_particleAdder = Owner()->FindInChildren<boosters::ParticleAdderExtended>(Include::Inactive);
    GenerateParticles();
}

void SpecialSpawnable::GenerateParticles() {
    std::vector<Ref<ParticleSystem>> particles;
    // The order of the looks is kept, because SetItem later picks the particles by the same index,
    // 0 or 1.
    for (auto& look : m_spawnerData) particles.push_back(look.particle);
    if (m_particleAdder) m_particleAdder->GenerateParticles(particles);
}

void SpecialSpawnable::OnEnabled() {
    Spawnable::OnEnabled();
    if (std::exchange(m_notFirstRound, true)) GetSpecial();  // The first one is always normal.
    SetItem(GetSpawnerData());
}

bool SpecialSpawnable::GetSpecial() {
    constexpr int HARDEST = 5;
    if (!m_levelGoals) m_levelGoals = Scenes::Find<rules::LevelGoals>();
    auto data = m_levelGoals ? m_levelGoals->Data() : nullptr;
    // Without goals or their data the difficulty counts as 0, and a difficulty of 7 is cut to 5.
    auto difficulty = static_cast<std::size_t>(Clamp(data ? data->Difficulty : 0, 0, HARDEST));
    auto parameters = m_gameParameters ? m_gameParameters->Data() : nullptr;
    float percent = 0;
    if (parameters && difficulty < parameters->specialItemBasePercentage.size())
        percent = static_cast<float>(parameters->specialItemBasePercentage[difficulty]);
    // After its first special round, this object keeps only a tenth of the chance: 20 percent
    // becomes 2.
    if (m_specialUsed) percent /= 10;
    m_isSpecial = Random::Shared().Range(0.0f, 100.0f) < percent;
    m_specialUsed |= m_isSpecial;
    return m_isSpecial;
}

const SpecialSpawnable::SpawnerData& SpecialSpawnable::GetSpawnerData() const {
    // at() throws if the look has no entry, so a successful roll needs a list of at least two.
    return m_spawnerData.at(m_isSpecial ? 1 : 0);
}

void SpecialSpawnable::SetItem(const SpawnerData& data) {
    m_renderer->SetSprite(data.sprite);
    SetDeltaCount(data.deltaCount);
    if (auto destroyable = GetDestroyable()) destroyable->SetDestroyParticle(data.destroyParticle);
    if (m_particleAdder) m_particleAdder->SetParticles(m_isSpecial ? 1 : 0);
}

COMPONENT(SpecialSpawnable);

}  // namespace game::objects
