/*
 * Runs a bomb that counts down with hits, arms itself at zero health and then shoots trails in a
 * ring for each explosion. Matches and blasts go to the base class first, and ShowHit then reads
 * the health and updates the picture. A blast on an armed bomb puts it into the queue of the
 * booster manager. WaitForExplosionsRoutine starts the animation for the current explosion and
 * waits until an animation event calls OnExplosionEvent, which shoots the trails. The two share
 * m_explosionsShown, so the counter must be set before the wait begins.
 */
#include "core/mechanics/bombs/MegaBomb.h"

#include "core/boosters/BoosterManager.h"
#include "core/boosters/effects/ParticleManager.h"
#include "core/level/root/TemplateManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/mechanics/ElementAnimation.h"
#include "core/objects/Destroyable.h"
#include "core/objects/elements/MultiExplosion.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Physics.h"
#include "engine/tween/Tween.h"
#include "framework/runtime/SceneObjectPool.h"

namespace game::mechanics {

void MegaBomb::Describe(Fields& f) {
    MultiHPBoosterBlock::Describe(f);
    f("m_skeletalAnimator", m_skeletalAnimator)("m_multiExplosionBoosterComponent", m_multiExplosionBoosterComponent);
    f("m_explosion1EventName", m_explosion1EventName)("m_explosion2EventName", m_explosion2EventName);
    f("m_onExplosionParticle", m_onExplosionParticle)("m_onExplosionParticleHit", m_onExplosionParticleHit);
    f("m_particleMegabombTrailReference", m_particleMegabombTrailReference)("m_onHitParticle", m_onHitParticle);
    f("m_velocityOfTrailSeconds", m_velocityOfTrailSeconds);
}

void MegaBomb::OnAwake() {
    MultiHPBoosterBlock::OnAwake();
    // Both events share one handler, which relies on the counter and not on the event name.
    for (auto& name : {m_explosion1EventName, m_explosion2EventName})
        m_skeletalAnimator->AddTrackEntryEventHandler(name, [self = Ref(this)] { self->OnExplosionEvent(); });
}

void MegaBomb::OnLevelLoaded(const Ref<level::TevikLevel>& level) {
    MultiHPBoosterBlock::OnLevelLoaded(level);
    SetLevel(level);
    m_armed = false;
    m_explosionsShown = 0;
    m_multiExplosionBoosterComponent->Reset();
    UpdateVisuals();
}

// A bomb with one health left may already be activated, without waiting for the last hit. Once
// armed it refuses.
bool MegaBomb::CanBeActivated() { return m_health <= 1 && Owner()->IsActive() && !m_armed; }

bool MegaBomb::CanDispose() { return !m_multiExplosionBoosterComponent->HasExplosionsRemaining(); }

// --- Counting down

void MegaBomb::UpdateVisuals() {
    constexpr int MOST_SHOWN = 6;
    // The animations cover 0 to 6 health, so a higher value changes nothing on screen.
    if (m_health > MOST_SHOWN) return;
    int left = std::max(0, m_health);
    // At 6 health this plays Spawn and then loops 6HP. At 4 it plays 5HP_Transition and then 4HP,
    // and at 0 it plays 1HP_Transition and then Waiting1.
    PlayThen(m_skeletalAnimator, left == MOST_SHOWN ? "Spawn" : std::to_string(left + 1) + "HP_Transition",
             {left == 0 ? "Waiting1" : std::to_string(left) + "HP", /*loop=*/true});
}

void MegaBomb::ShowHit() {
    // The health must already be lowered when this runs, so callers let the base class handle the
    // hit first. The hit that arms the bomb shows no hit particles.
    m_armed = m_health < 1;
    if (!m_armed) EmitParticles(m_onHitParticle);
    if (m_audioGameplaySystem) m_audioGameplaySystem->OnProcessEvent(this, records::AudioGameplayTrigger::Damaged);
    UpdateVisuals();
}

void MegaBomb::OnMatchInNeighbor(const OnMatchInNeighborData& data) {
    MultiHPBoosterBlock::OnMatchInNeighbor(data);
    if (!m_armed) ShowHit();
}

void MegaBomb::OnBlast(const OnBlastData& data) {
    // The blast of the bomb itself reaches this method too and must not count as a hit.
    if (data.Booster == Ref(this)) return;
    MultiHPBoosterBlock::OnBlast(data);
    // The blast that brings the health to zero arms the bomb in ShowHit and returns here. A later
    // one reaches the queue below.
    if (!m_armed) return ShowHit();
    // Both tests keep a bomb that is active or already waiting from being queued twice.
    if (!Activated() && !m_boosterManager->ContainsActivatedExplosion(this))
        m_boosterManager->AddActivatedBoostersToQueue({this});
}

// --- Exploding

Routine MegaBomb::WaitForExplosionsRoutine() {
    constexpr double LONGEST_SECONDS = 1.5;
    m_armed = true;
    int count = m_multiExplosionBoosterComponent->CurrentExplosionCount();
    if (count > 1) co_return;
    // The counter starts at the number of finished explosions, and the loop below ends when the
    // event raises it.
    m_explosionsShown = count;
    if (count == 0)
        PlayThen(m_skeletalAnimator, {"Explosion1"}, {"Waiting2", /*loop=*/true});
    else
        PlayAlone(m_skeletalAnimator, {"Explosion2"});
    // The time limit keeps the routine from waiting forever if the animation never sends its
    // event.
    for (double end = Time::Real() + LONGEST_SECONDS; m_explosionsShown == count && Time::Real() < end;)
        co_await Frames(1);
}

Routine MegaBomb::WaitForEndOfAnimationRoutine(bool) {
    // The explosion that is running has not been counted yet.
    auto& explosions = *m_multiExplosionBoosterComponent;
    // With a maximum of 2, the first explosion gives 0 + 1 and does not wait, while the second
    // gives 1 + 1 and waits for the animation to end.
    if (explosions.CurrentExplosionCount() + 1 >= explosions.MaxExplosionsCount())
        co_await WaitForAnimation(m_skeletalAnimator);
}

void MegaBomb::OnExplosionEvent() {
    constexpr float FIRST_DEGREES = 18.9f;
    ++m_explosionsShown;
    // The listeners are moved out before they run, so the second explosion does not call them
    // again.
    std::exchange(onDestroyed, {})();
    EmitParticles(m_onExplosionParticle);
    if (m_audioGameplaySystem) m_audioGameplaySystem->OnProcessEvent(this, records::AudioGameplayTrigger::Destroyed);
    // The five trails are 72 degrees apart, at 18.9, 90.9, 162.9, 234.9 and 306.9 degrees.
    for (int i = 0; i < RAYCAST_COUNT; ++i)
        ShootTrail(Vec2(1, 0).Turned(FIRST_DEGREES + static_cast<float>(i) * 360 / RAYCAST_COUNT));
}

void MegaBomb::ShootTrail(Vec2 direction) {
    constexpr float REACH = 15, FREE_FLIGHT_FACTOR = 7.5f;
    Vec2 start = Owner()->Position();
    std::vector<RayHit> hits;
    Physics::RayAll(start, direction, REACH, hits, {~Layers::Mask({"Touchable"})});
    // Hits on other objects do not stop a trail. It ends at the first listed hit whose collider
    // can block explosions.
    auto barrier = std::ranges::find_if(hits, [](const RayHit& hit) {
        auto proof = hit.collider->Find<objects::IBirdProof>();
        return proof && proof->CanBlockExplosion();
    });
    bool isStopped = barrier != hits.end();
    Vec2 end = isStopped ? barrier->point : start + direction * REACH;

    auto trail = runtime::SceneObjectPool::New(m_particleMegabombTrailReference);
    trail->SetParent(Level()->ParticlesRoot());
    trail->SetPosition(start);
    // A trail to a barrier takes the set time whatever the distance. A free one flies all 15 units
    // in 7.5 times as long, so 0.2 seconds become 1.5.
    MoveTo(trail, end, m_velocityOfTrailSeconds * (isStopped ? 1 : FREE_FLIGHT_FACTOR))
        ->SetEase(Ease::Linear)
        ->OnComplete([trail, end, particles = Level()->ParticleManagerRef(),
                      hit = isStopped ? m_onExplosionParticleHit : nullptr] {
            runtime::SceneObjectPool::Dispose(trail);
            if (particles) particles->EmitParticles(hit, end, 0);
        });
}

void MegaBomb::CleanUp() {
    // A second call during destruction must not tell the listeners or touch the queue again.
    if (Owner()->IsDestroying()) return;
    if (IsExploding()) m_boosterManager->RemoveActivatedBoosterFromQueue(this);
    TellDestroyed();
    m_activated = true;
    if (Level()) Level()->Spawner()->RemoveFromLists(this);
    Destroy(Owner());
}

// --- Pools and counting

std::size_t MegaBomb::TrailCount() const {
    return static_cast<std::size_t>(RAYCAST_COUNT * m_multiExplosionBoosterComponent->MaxExplosionsCount());
}

std::vector<Ref<Entity>> MegaBomb::GetPrewarmedObjects() {
    return std::vector(TrailCount(), m_particleMegabombTrailReference);
}

std::vector<Ref<ParticleSystem>> MegaBomb::GetPrewarmedParticles(int, int) {
    // Each trail may end in a hit effect, so there is one for each. Two explosions need 10, and
    // the particle for hits on the bomb makes 11.
    std::vector all(TrailCount(), m_onExplosionParticleHit);
    all.push_back(m_onHitParticle);
    return all;
}

objects::ILevelGoal::OverrideCountResult MegaBomb::OnOverrideCount(const CountOverrideData& data, int& totalFound) {
    // Goals for anything but level objects add nothing, and this still counts as success.
    if (data.GoalTarget != level::GoalTarget::LevelObject) return OverrideCountResult::Successful;
    auto templates = level::TemplateManager::GetTemplateManagerAsset(Level());
    if (!templates)
        LogError("Template Manager is null in " + Owner()->Name());
    else if (objects::Destroyable::CheckOverrideCountGuidValidity(data, Level(), templates->GetTemplateGuid(Owner())))
        ++totalFound;
    return OverrideCountResult::Successful;
}

COMPONENT(MegaBomb);

}  // namespace game::mechanics
