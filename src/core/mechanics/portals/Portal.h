// Portal is one end of a pair: the entrance draws in the pieces near it, and they come out of the exit with its id.
#pragma once
#include "core/level/format/ElementRecords.h"
#include "core/objects/LevelElement.h"
#include "engine/physics/Contact.h"
#include "engine/scene/InThisLife.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/contracts/IGameplayAudio.h"

namespace game::objects {
// Forward declarations are enough here because the class holds just Refs to these types. A source
// file that uses their members needs the full headers.
class PieceInTransit;
class SkeletalAnimator;
}  // namespace game::objects

namespace game::mechanics {

class LockMechanism;

// Both ends run this one class, and the Entrance flag in the level record picks the role. It
// decides, for example, which radius Size() returns.
class Portal : public runtime::SceneBehaviour,
               public objects::IData<level::PortalData>,
               public objects::IBirdProof,
               public objects::IBlastable,
               public contracts::IAudioGameplayObject,
               public ITriggerListener {
public:
    // These are in seconds.
    static constexpr float AnimationLockedToInIdleTransitionTime = 0.933f;
    static constexpr float AnimationLockedToOutIdleTransitionTime = 0.467f;
    static constexpr float FrequencyOfPush = 0.4f, TimeOut = 0.1f;

    void Describe(Fields& f) override;
    void OnFrame() override;
    void OnTriggerEnter(const Ref<Collider>& other) override;
    void OnTriggerExit(const Ref<Collider>& other) override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;
    void OnBlast(const OnBlastData& data) override;

    // This reads the level record at each call, so there is no second copy to keep in step. The
    // bird-proof flag differs: Apply() copies it into a field.
    bool Entrance() const { return Data().Entrance; }

    int PortalID() const { return Data().PortalID; }

    bool IsLocked() const { return m_isLocked; }

    // A portal that the level marks as bird-proof also reports that it can block explosions,
    // because both answers come from one flag.
    bool CanBlockExplosion() override { return m_isBirdProof; }

    Ref<ConfigAsset> AudioData() const override { return m_audioData; }

protected:
    void Apply(const level::PortalData& data) override { m_isBirdProof = data.IsBirdProof; }

private:
    // The object and its transit stay in one record, so a list passed from step to step cannot
    // pair them wrongly.
    struct ObjectPortalizedData {
        InThisLife object;
        Ref<objects::PieceInTransit> transit;
    };

    using Objects = std::vector<ObjectPortalizedData>;

    void InitializeEntrance(const level::TevikLevel& level);
    void InitializeLook(bool locked);
    void SetLocked(bool locked);
    void OnLockOpened();
    Routine Transition(float seconds);

    Objects PickObjects(float radius);
    // The list is passed by value because a coroutine goes on after its caller has returned. A
    // reference parameter could dangle after the first wait, while a copy lives in the coroutine's
    // own frame. Teleport() takes its list the same way.
    Routine Transport(Objects objects, bool attractFirst);
    void PullIn(const Objects& objects);
    Routine Teleport(Objects objects);
    void SetRunning(bool running);
    // States loop unless told otherwise, so a state that must play once needs an explicit false.
    void Play(const std::string& state, bool loop = true);
    void PostAudio(const std::string& key);

    // The two radii start equal at 0.3, so the choice matters once one of them is changed.
    float Size() const { return Entrance() ? m_portalInRadius : m_portalOutRadius; }

    Inject<contracts::IAudioGameplaySystem> m_audioGameplaySystem;
    float m_pushForceMultiplier = 200;
    float m_portalInRadius = 0.3f, m_portalOutRadius = 0.3f;
    int m_maxEnterAmount = 3;
    Ref<ParticleSystem> m_portalInParticles, m_portalOutParticles;
    Ref<Entity> m_particleRoot;
    Ref<LockMechanism> m_lockMechanism;
    Ref<Entity> m_lockMechanismVisual;
    Ref<objects::SkeletalAnimator> m_animator;
    Ref<ConfigAsset> m_audioData;

    Ref<ParticleSystem> m_particleRunning;
    Ref<Portal> m_connectedTo;  // Only an entrance knows its partner.
    std::vector<Ref<Collider>> m_objectsOnTop, m_found;
    bool m_isBirdProof = false, m_isLocked = false, m_isPortaling = false, m_running = false;
    int m_portalizationsCount = 0;
};

}  // namespace game::mechanics
