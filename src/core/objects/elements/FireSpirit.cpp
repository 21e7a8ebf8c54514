/*
 * Runs an obstacle with up to three lives that leaps to another place after each hit it survives.
 * A hit plays its animation, sends out particles and sound, and then OnPostExplosion either leaves
 * the end to the base class or picks a bubble to fly to. FlyTo moves it along a curve and calls
 * Land, which resets it with the lives that are left. The lives have gone down before the hit is
 * shown, so the hit and the flight use m_health + 1, and the landing uses m_health.
 */
#include "core/objects/elements/FireSpirit.h"

#include <fmt/format.h>

#include "core/level/root/TevikLevel.h"
#include "core/objects/Matchable.h"
#include "core/objects/elements/MultiHPBoosterBlock.h"
#include "core/objects/elements/SkeletalAnimator.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/tween/Tween.h"
#include "foundation/records/enums/AudioEnums.h"
#include "framework/data/ListExt.h"

namespace game::objects {

static constexpr int LIVES = 3;

static std::string Named(int lives, const char* state = "") {
    // The clamp keeps the name within the puppet's three sets: 2 with "_Hit" gives "2HP_Hit", and
    // 0 still gives "1HP".
    return fmt::format("{}HP{}", Clamp(lives, 1, LIVES), state);
}

void FireSpirit::Describe(Fields& f) {
    MultiHPBoosterBlock::Describe(f);
    f("m_finalExplosionScale", m_finalExplosionScale)("m_onHitParticles", m_onHitParticles);
    f("m_animationCurve", m_animationCurve)("m_skeletalAnimator", m_skeletalAnimator);
}

void FireSpirit::OnLevelLoaded(const Ref<level::TevikLevel>& level) {
    MultiHPBoosterBlock::OnLevelLoaded(level);
    m_collider = Find<CircleCollider>();
    Play(/*animation=*/"", /*loop=*/false, /*thenIdle=*/true);
}

void FireSpirit::OnReset(bool resetHealth) {
    static const std::vector RADIUS_BY_LIVES{0.19f, 0.17f, 0.15f};
    MultiHPBoosterBlock::OnReset(resetHealth);
    if (!m_collider) return;
    // ActivationRoutine switches the collider off, so each reset has to bring it back.
    m_collider->SetEnabled(true);
    // The check keeps the index from falling to -1 at no lives, and more than three lives count as
    // three.
    if (m_health > 0) m_collider->SetRadius(data::ListExt::At(RADIUS_BY_LIVES, std::min(m_health, LIVES) - 1));
}

void FireSpirit::Play(const std::string& animation, bool loop, bool thenIdle) {
    if (!m_skeletalAnimator) return;
    m_skeletalAnimator->ClearStack();
    // The idle loop goes below the animation for the current lives, so it must be pushed before
    // SetAnimation puts the other one on top.
    if (thenIdle)
        m_skeletalAnimator->PushAnimation({Named(m_health),
                                           /*loop=*/true,
                                           1,
                                           {{Named(m_health, "_IdleActivity1"), /*loop=*/false, 0.1f},
                                            {Named(m_health, "_IdleActivity2"), /*loop=*/false, 0.1f}}},
                                          0, /*clearTracks=*/false);
    m_skeletalAnimator->SetAnimation({animation, loop}, 0, /*clearTracks=*/true);
}

// --- Exploding. The hit has already taken a life.

bool FireSpirit::DelayActivation() {
    MultiHPBoosterBlock::DelayActivation();
    if (!Activated()) Play(Named(m_health, "_Waiting"), /*loop=*/true);
    return true;
}

Routine FireSpirit::ActivationRoutine(bool initial, Action<> callback) {
    co_await MultiHPBoosterBlock::ActivationRoutine(initial, callback);
    m_collider->SetEnabled(false);
}

// Going from 3 lives to 2 plays "3HP_Hit"; losing the last one plays "1HP_Destroy".
void FireSpirit::OnHit() { Play(m_health < 1 ? "1HP_Destroy" : Named(m_health + 1, "_Hit"), /*loop=*/false); }

bool FireSpirit::CanProceedWithExplosion() {
    // Without an animator there is nothing to wait for, so the explosion may go on at once.
    return !m_skeletalAnimator || m_skeletalAnimator->CurrentAnimationEnded();
}

void FireSpirit::OnPostHit() {
    // The list runs from the first hit to the last: 2 lives left take entry 0, 1 takes entry 1,
    // and 0 takes entry 2.
    EmitParticles(data::ListExt::At(m_onHitParticles, LIVES - 1 - Clamp(m_health, 0, LIVES - 1)));
    if (m_audioGameplaySystem)
        m_audioGameplaySystem->OnProcessEvent(
            this, m_health < 1 ? records::AudioGameplayTrigger::Destroyed : records::AudioGameplayTrigger::Damaged);
}

void FireSpirit::OnPostExplosion() {
    constexpr float FLIGHT_RANGE = 4;
    if (m_health < 1) return MultiHPBoosterBlock::OnPostExplosion();
    // The target is picked before OnFireSpiritHit runs. If no bubble is found, it lands where it
    // is.
    auto bubble = Level()->Spawner()->GetRandomMatchable(Owner()->Position(), FLIGHT_RANGE);
    OnFireSpiritHit();
    if (bubble)
        FlyTo(bubble->Owner()->Position());
    else
        Land();
}

// --- Flying

// The path bends one unit to the left of the flight, and ends just short of the target.
static std::vector<Vec2> GetBezierPoints(Vec2 from, Vec2 to) {
    constexpr int SEGMENTS = 10;
    // This is the control point, one unit beside the middle; the curve itself strays less, at most
    // 4/9 of a unit.
    Vec2 bisector = (from + to) / 2 + (to - from).Normalized().Turned(90);
    std::vector<Vec2> points;
    for (int i = 1; i < SEGMENTS; ++i) {
        float t = static_cast<float>(i) / SEGMENTS, rest = 1 - t;
        // A cubic curve whose last two control points are both the target. From (0, 0) to (4, 0)
        // with the bisector at (2, 1), t = 0.5 gives (2.75, 0.375), and the last point, at t =
        // 0.9, is about (3.94, 0.03).
        points.push_back(from * (rest * rest * rest) + bisector * (3 * t * rest * rest) +
                         to * (3 * t * t * rest + t * t * t));
    }
    return points;
}

void FireSpirit::FlyTo(Vec2 target) {
    constexpr float FLIGHT_SECONDS = 0.5f;
    auto path = GetBezierPoints(Owner()->Position(), target);
    auto body = RigidBody2D();
    // A kinematic body ignores forces, and without velocity it does not drift, so the path alone
    // moves it.
    body->SetType(BodyType::Kinematic);
    body->SetVelocity({});
    body->SetAngularVelocity(0);
    Play(Named(m_health + 1, "_Flying-loop"), /*loop=*/true);
    if (m_audioGameplaySystem)
        m_audioGameplaySystem->OnProcessEvent(this, records::AudioGameplayTrigger::Custom, "moved");
    Owner()->SetAngle(0);
    // The picture is turned round for a flight to the right. This reads the path, so it has to
    // come before the path is moved away below.
    if (m_visuals) m_visuals->SetTilt({0, path.back().x > Owner()->Position().x ? -180.0f : 0.0f});
    MoveAlong(Owner(), std::move(path), FLIGHT_SECONDS)->SetEase(m_animationCurve)->OnComplete(this, &FireSpirit::Land);
}

void FireSpirit::Land() {
    Play(Named(m_health, "_Spawn"), /*loop=*/false, /*thenIdle=*/true);
    if (m_activationAnimation) m_activationAnimation->Stop();
    // The health is not refilled, so the lost life stays lost; the collider is switched on again
    // for the next hit.
    OnReset(/*resetHealth=*/false);
}

COMPONENT(FireSpirit);

}  // namespace game::objects
