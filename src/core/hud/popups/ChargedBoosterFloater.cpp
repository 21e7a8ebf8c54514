#include "core/hud/popups/ChargedBoosterFloater.h"

#include "audio/Core.h"
#include "core/objects/elements/BoosterAnimator.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"

namespace game::hud {

using records::BlastFlag;

void ChargedBoosterFloater::Describe(Fields& f) {
    f("animations", m_animations)("m_effectOnReachTarget", m_effectOnReachTarget)("m_effectTrail", m_effectTrail);
    f("m_spawnAudioEvent", m_spawnAudioEvent)("m_reachTargetAudioEvent", m_reachTargetAudioEvent);
    f("m_appearMovementCurve", m_appear.movement)("m_appearScaleCurve", m_appear.scale);
    f("m_appearCurveAmount", m_appear.curveAmount)("m_appearCurveDistance", m_appear.curveDistance);
    f("m_appearSpeedMultiplier", m_appear.speedMultiplier)("m_appearParticles", m_appearParticles);
    f("m_flyingMovementCurve", m_flying.movement)("m_flyingScaleCurve", m_flying.scale);
    f("m_flyingCurveAmount", m_flying.curveAmount)("m_flyingCurveDistance", m_flying.curveDistance);
    f("m_flyingSpeedMultiplier", m_flying.speedMultiplier);
}

void ChargedBoosterFloater::OnDestroyed() {
    SceneBehaviour::OnDestroyed();
    if (m_destroyOnTarget) Complete();
}

void ChargedBoosterFloater::Setup(BlastFlag birdType) {
    Setup(birdType == BlastFlag::FourWay ? 1 : birdType == BlastFlag::Circle ? 2 : 0);
}

void ChargedBoosterFloater::Setup(int boosterIconIndex) {
    auto& shown = m_animations.at(static_cast<std::size_t>(boosterIconIndex));
    for (auto& bird : m_animations) bird->Owner()->SetActive(bird == shown);
    shown->ChargedBoosterAppear();
    shown->AddTrackEntryEventHandler("AppearFX", [this] { m_appearParticles->Owner()->SetActive(true); });
}

void ChargedBoosterFloater::Appear(Vec2 targetPosition, Action<> callback) {
    m_current = &m_appear;
    Owner()->SetLocalScale(0);
    if (!m_spawnAudioEvent.empty()) audio::Core::PostEvent(m_spawnAudioEvent);
    StartFloater(targetPosition, callback, /*destroyOnTarget=*/false);
}

void ChargedBoosterFloater::FlyToTarget(Vec2 targetPosition, Action<> callback) {
    m_current = &m_flying;
    StartFloater(targetPosition, callback, /*destroyOnTarget=*/true);
}

void ChargedBoosterFloater::StartFloater(Vec2 targetPosition, Action<> callback, bool destroyOnTarget) {
    m_targetPosition = targetPosition;
    m_onComplete = std::move(callback);
    m_destroyOnTarget = destroyOnTarget;
    CalculatePath();
    RegisterUpdate();
    if (m_effectTrail) m_effectTrail->SetActive(true);
}

void ChargedBoosterFloater::CalculatePath() {
    Vec2 start = Owner()->Position(), way = m_targetPosition - start;
    Vec2 bend = Vec2(-way.y, way.x) * m_current->curveAmount.Evaluate(Random::Shared().Unit());
    Vec2 midpoint = start + way * (m_current->curveDistance * 0.5f) + bend;
    m_curve = {};
    m_curve.AddNode({start, 0}, {midpoint - start, 0});
    m_curve.AddNode({m_targetPosition, 0}, {m_targetPosition - midpoint, 0});
    m_startTime = Time::Now();
}

void ChargedBoosterFloater::UpdateFunction() {
    float time = static_cast<float>(Time::Now() - m_startTime) * m_current->speedMultiplier;
    if (time > m_current->movement.Length()) return Arrive();
    float progress = m_current->movement.Evaluate(time);
    Owner()->SetLocalScale(m_current->scale.Evaluate(progress));
    Owner()->SetPosition(m_curve.GetPoint(progress, /*closed=*/false).XY());
}

void ChargedBoosterFloater::Arrive() {
    UnregisterUpdate();
    if (m_effectOnReachTarget) {
        Instantiate(m_effectOnReachTarget, Owner()->Parent())->SetPosition(m_targetPosition);
        if (!m_reachTargetAudioEvent.empty()) audio::Core::PostEvent(m_reachTargetAudioEvent);
    }
    if (m_destroyOnTarget)
        Destroy(Owner());
    else
        Complete();
}

void ChargedBoosterFloater::Complete() {
    if (auto callback = std::exchange(m_onComplete, {})) callback();
}

COMPONENT(ChargedBoosterFloater);

}  // namespace game::hud
