// While a milestone event runs, each match and blast shows how many bubbles it has earned.
#pragma once
#include "engine/core/Math.h"
#include "engine/scene/Component.h"
#include "shared/Forward.h"

namespace game::contracts {
struct MatchablesBlastedEvent;
struct MatchablesMatchedEvent;
}  // namespace game::contracts

namespace game::level {
class TevikLevel;
}

namespace game::rules {

class MatchMadeEventEffect : public Component {  // It is on the template of the effect, beside its particles.
public:
    void Describe(Fields& f) override;
    void MatchMade(int amount);

private:
    Ref<RichText> m_text;
};

class EventsEffectsManager : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;

    // Decides once whether this level shows the effect.
    void Init(const Ref<level::TevikLevel>& level, const Ref<contracts::ICoreEventHooks>& coreEventHooks,
              const Ref<contracts::IEventQuery>& eventQuery);

private:
    void InstantiateEventParticlesMatched(contracts::MatchablesMatchedEvent* data);
    void InstantiateEventParticlesBlasted(contracts::MatchablesBlastedEvent* data);
    void Show(int amount, Vec2 position);

    Ref<level::TevikLevel> m_tevikLevel;
    Ref<ParticleSystem> m_matchEffect;  // It is null if the level shows no effect.
};

}  // namespace game::rules
