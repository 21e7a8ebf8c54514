// BoosterTNT is a block that a match beside it sets off. In glass or in chains it must be freed first.
#pragma once
#include "core/boosters/BoosterBlock.h"
#include "core/boosters/explosion/ExplodedBy.h"
#include "core/level/format/ElementRecords.h"
#include "core/objects/LevelElement.h"
#include "engine/Forward.h"
#include "engine/core/Fields.h"

namespace game::level {
class TevikLevel;
}

namespace game::boosters {

class BoosterTNT : public BoosterBlock, public objects::IData<level::BoosterTNTData> {
public:
    enum class State { plain, glassTrapped, chained };

    void Describe(Fields& f) override;
    void OnEnabled() override;

    State CurrentState() const { return m_state; }

    // The value is clamped. Neither the index nor the sprites change.
    void SetCurrentState(int state);

    bool IsTnt() const override { return true; }

    ExplodedBy BlastsAs() override { return ExplodedBy::TNT; }

    bool CanBeActivated() override { return BoosterBlock::CanBeActivated() && m_state == State::plain; }

    void OnMatchInNeighbor(const OnMatchInNeighborData& data) override;
    void OnBlast(const OnBlastData& data) override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;

    bool DelayActivation() override { return m_state == State::plain && BoosterBlock::DelayActivation(); }

    bool Activate(bool initial, Action<> callback) override;
    bool AllowTargeting() override;

    void SaveTo(level::BoosterTNTData& data) const override { data.State = static_cast<int>(m_state); }

protected:
    void Apply(const level::BoosterTNTData& data) override;

private:
    void Free();
    void ShowState();

    Ref<SpriteRenderer> m_glassSprite, m_chainSprite;
    Ref<ParticleSystem> m_glassBreakParticle, m_chainBreakParticle;
    State m_state = State::plain;
};

}  // namespace game::boosters
