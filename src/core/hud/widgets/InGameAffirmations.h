// InGameAffirmations shows a word of praise when the level's rules signal a large turn, and a warning for the last
// move.
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::contracts {
class IFlockRushEventManager;
}  // namespace game::contracts

namespace game::hud {

class InGameAffirmations : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnStart() override;
    void OnDestroyed() override;
    void PlayParticle();  // Plays the particles of the size that is showing.

private:
    enum Size : std::size_t { Small, Medium, Big, SIZES };

    bool IsInFlockRush();

    void ShowSimpleAffirmation() { ShowAffirmation(Small); }

    void ShowMediumAffirmation() { ShowAffirmation(Medium); }

    void ShowBigAffirmation() { ShowAffirmation(Big); }

    void ShowLastMoveAffirmation();
    void ShowAffirmation(Size size);
    void HideAll();
    void Play(const Ref<Entity>& container, const std::string& animation);
    Routine HideWhenEnded(Ref<ClipPlayer> animator);
    std::size_t GetNextShuffleBagIndex(Size size);

    std::array<Ref<Entity>, SIZES> m_containers;  // Each has one child for each of its texts.
    Ref<Entity> m_lastMoveAffirmation;
    std::vector<Ref<ParticleSystem>> m_particles;  // Indexed by size.

    std::vector<Token> m_connections;
    RoutineHandle m_animationRoutine;
    std::size_t m_currentParticleIndex = 0;
    std::array<std::vector<std::size_t>, SIZES> m_shuffleBags;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::IEventQuery> m_eventQuery;
    Inject<contracts::IFlockRushEventManager> m_flockRushEventManager;
};

// Lets the animation of a word fire its particles.
class IngameAffirmationParticleTrigger : public Component {
public:
    void Describe(Fields& f) override;

    void TriggerParticle() { m_InGameAffirmations->PlayParticle(); }

private:
    Ref<InGameAffirmations> m_InGameAffirmations;
};

}  // namespace game::hud
