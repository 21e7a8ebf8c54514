// SpecialSpawnable: an item that now and then comes in a special look and is worth more.
#pragma once
#include "core/objects/Spawnable.h"

namespace game {
class Sprite;
}

namespace game::boosters {
class ParticleAdderExtended;
}

namespace game::parameters {
class GameParametersBase;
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
        Ref<ParticleSystem> particle;  // while it is there
        Ref<ParticleSystem> destroyParticle;
        void Describe(Fields& f);
        void CheckSanity() const;  // throws for a missing sprite or a count below 1
    };

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnEnabled() override;

    bool IsSpecial() const { return m_isSpecial; }

    bool GetSpecial();  // draws whether it is; harder levels have more of them
    const SpawnerData& GetSpawnerData() const;
    void SetItem(const SpawnerData& data);
    void GenerateParticles();

private:
    std::vector<SpawnerData> m_spawnerData;  // the normal look, then the special one
    Ref<SpriteRenderer> m_renderer;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Ref<rules::LevelGoals> m_levelGoals;
    bool m_notFirstRound = false, m_specialUsed = false, m_isSpecial = false;
    Ref<boosters::ParticleAdderExtended> m_particleAdder;
};

}  // namespace game::objects
