// SpecialSpawnable: an item that now and then comes in a special look and is worth more.
#pragma once
#include "core/objects/Spawnable.h"
#include "shared/Forward.h"

namespace game::boosters {
class ParticleAdderExtended;
}

namespace game::rules {
class LevelGoals;
}

namespace game::objects {

class SpecialSpawnable : public Spawnable {
public:
    struct SpawnerData {
        Ref<Sprite> sprite;
        int deltaCount = 1;
        Ref<ParticleSystem> particle;  // It plays while the object is there.
        Ref<ParticleSystem> destroyParticle;
        void Describe(Fields& f);
        void CheckSanity() const;  // Throws for a missing sprite or a count below 1.
    };

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnEnabled() override;

    bool IsSpecial() const { return m_isSpecial; }

    bool GetSpecial();  // Decides by chance. Harder levels have more special ones.
    const SpawnerData& GetSpawnerData() const;
    void SetItem(const SpawnerData& data);
    void GenerateParticles();

private:
    std::vector<SpawnerData> m_spawnerData;  // The normal look comes first, then the special one.
    Ref<SpriteRenderer> m_renderer;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Ref<rules::LevelGoals> m_levelGoals;
    bool m_notFirstRound = false, m_specialUsed = false, m_isSpecial = false;
    Ref<boosters::ParticleAdderExtended> m_particleAdder;
};

}  // namespace game::objects
