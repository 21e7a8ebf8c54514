// Spawnable: the base of everything that the spawner makes and moves about: bubbles, boosters, rescued animals, items.
#pragma once
#include "core/objects/CoreSceneObject.h"
#include "core/objects/LevelElement.h"
#include "engine/physics/Contact.h"
#include "shared/contracts/IGameplayAudio.h"

namespace game::boosters {
class BoosterBlock;
class ParticleManager;
}  // namespace game::boosters

namespace game::level {
class TemplateManager;
}

namespace game::rules {
class MovementTracker;
class SpawnableSpawner;
}  // namespace game::rules

namespace game::objects {

class Matchable;
class OutOfBoundsCooldownHandler;
class Rescuable;

class Spawnable : public CoreSceneObject,
                  public IMovementTrackable,
                  public ICollisionListener,
                  public contracts::IAudioCollisionSource,
                  public contracts::IAudioGameplayObject {
public:
    ENUM_MEMBER(SpawnableType, Matchable, Rescuable, Destroyable, Booster, Blastable)

    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnLateUpdate() override;
    void OnCollisionEnter(const Contact& contact) override;

    virtual void Init(const Ref<rules::SpawnableSpawner>&) {}

    virtual void ShowHighlight(bool enable);
    void HighlightFor(float seconds);

    virtual void SetLayer(const std::string& /*layerName*/) {}  // It is the layer of its picture.

    virtual void EmitParticles(const Ref<boosters::ParticleManager>& particleManager);

    SpawnableType Type() const { return m_type; }

    int Index() const { return m_index; }  // Returns its colour.

    void SetIndex(int index) { m_index = index; }

    int SpawnIndex = 0;
    std::string TemplateGuid;     // The guid of the template that has made it.
    bool IsPrePlaced = false;     // It comes from the level document.
    bool HasBeenRevealed = true;  // A placed one counts only after it was seen.
    int AssignedSpawnScreen = 0, AssignedSpawnPoint = 0;

    int DeltaCount() const { return m_deltaCount; }  // The number of goal items that it is worth.

    void SetDeltaCount(int count) { m_deltaCount = count; }

    const Ref<ParticleSystem>& Particles() const { return m_destroyParticle; }

    void SetParticles(const Ref<ParticleSystem>& particles) { m_destroyParticle = particles; }

    Ref<objects::LevelObject> LevelObject() const { return GetLevelObject(); }

    Ref<Body> RigidBody2D() const { return GetRigidbody2D(); }

    Ref<ConfigAsset> AudioData() const override { return m_audioData; }

    // This object as what it is, or null. Those classes override their own.
    virtual Ref<Matchable> AsMatchable() { return nullptr; }

    virtual Ref<boosters::Booster> AsBooster() { return nullptr; }

    virtual Ref<boosters::BoosterBlock> AsBoosterBlock() { return nullptr; }

    virtual Ref<Rescuable> AsRescuable() { return nullptr; }

    bool IsMoving() override;
    void RegisterWithTracker(const Ref<rules::LevelStabilityTracker>& tracker) override;
    void UnregisterFromTracker() override;
    void EnsureOutOfBoundsCooldownHandler();
    // Returns null without a level.
    static Ref<level::TemplateManager> GetTemplateManager(const Ref<level::TevikLevel>& level);

protected:
    void RegisterComponentTypes() override;
    SpawnableType m_type = SpawnableType::Matchable;
    int m_index = 0;
    Ref<Entity> m_fixedRotation;              // It stays upright while the body turns.
    Ref<SpriteRenderer> m_highlightRenderer;  // It covers the object.
    Ref<ParticleSystem> m_destroyParticle;
    int m_deltaCount = 1;
    Ref<ConfigAsset> m_audioData;
    Inject<contracts::IAudioGameplaySystem> m_audioGameplaySystem;
    Inject<contracts::IAudioCollisionHandler> m_audioCollisionHandler;
    Inject<contracts::IAudioEventSystem> m_audioEventSystem;

private:
    Ref<OutOfBoundsCooldownHandler> m_cooldownHandler;
    Ref<rules::MovementTracker> m_movementTracker;
    float m_highlightTimeLeft = 0;  // In seconds.
};

}  // namespace game::objects
