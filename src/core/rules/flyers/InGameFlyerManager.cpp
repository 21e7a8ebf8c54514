/*
 * Moves a pooled entity or a particle instance along a curved path to a target. Each SpawnFlyer
 * overload ends in Launch, which starts a routine that waits one frame, makes the flyer, reports
 * it to the start callback and steers it until time runs out or the flyer or target is gone. The
 * target position is asked for through a function in each frame, so a moving entity and a fixed
 * place share the same flight code.
 */
#include "core/rules/flyers/InGameFlyerManager.h"

#include "core/boosters/effects/ParticleManager.h"
#include "core/level/root/TevikLevel.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/scene/Pool.h"
#include "framework/geometry/Bezier.h"
#include "shared/ui/floaters/Heading.h"

namespace game::rules {

void InGameFlyerManager::Describe(Fields& f) {
    f("m_tevikLevel", m_tevikLevel)("m_particleManager", m_particleManager)("m_particleRoot", m_particleRoot);
}

// --- launching

void InGameFlyerManager::SpawnFlyer(const Ref<Entity>& sceneTemplate, const FlyerSettings& flyer,
                                    StartCallback startCallback) {
    Launch(sceneTemplate, nullptr, flyer, [target = flyer.target] { return target->Position(); }, startCallback);
}

void InGameFlyerManager::SpawnFlyer(const Ref<ParticleSystem>& particles, const FlyerSettings& flyer,
                                    StartCallback startCallback) {
    Launch(nullptr, particles, flyer, [target = flyer.target] { return target->Position(); }, startCallback);
}

void InGameFlyerManager::SpawnFlyer(const Ref<Entity>& sceneTemplate, Vec2 targetPosition, const FlyerSettings& flyer,
                                    StartCallback startCallback) {
    // The place is fixed, but flyer.target is still needed: the flight starts and goes on only
    // while that entity exists.
    Launch(sceneTemplate, nullptr, flyer, [targetPosition] { return targetPosition; }, startCallback);
}

void InGameFlyerManager::SpawnFlyer(const Ref<ParticleSystem>& particles, Vec2 targetPosition,
                                    const FlyerSettings& flyer, StartCallback startCallback) {
    Launch(nullptr, particles, flyer, [targetPosition] { return targetPosition; }, startCallback);
}

void InGameFlyerManager::Launch(const Ref<Entity>& sceneTemplate, const Ref<ParticleSystem>& particles,
                                const FlyerSettings& flyer, Func<Vec2> targetPosition, StartCallback startCallback) {
    // The routines run on after this call and write into the settings, so they get a copy and the
    // caller's stay as they were.
    auto settings = New<FlyerSettings>(flyer);
    settings->targetPosition = std::move(targetPosition);
    StartRoutine(FlyStartRoutine(sceneTemplate, particles, settings, std::move(startCallback)));
}

Routine InGameFlyerManager::FlyStartRoutine(Ref<Entity> sceneTemplate, Ref<ParticleSystem> particles,
                                            Ref<FlyerSettings> flyer, StartCallback startCallback) {
    // The handle is made before the wait, so that a target that vanishes during that frame is
    // noticed.
    InThisLife target(flyer->target);
    co_await Frames(1);
    if (!target || !flyer->target->IsActive()) co_return;
    flyer->flyerTrans = MakeFlyer(sceneTemplate, particles, flyer->startPosition);
    if (!flyer->flyerTrans) co_return;
    if (startCallback) startCallback(flyer->flyerTrans, flyer->target);
    co_await FlyingRoutine(flyer, target);
}

Vec2 InGameFlyerManager::Root() const { return m_particleRoot ? m_particleRoot->Position() : Vec2(); }

Ref<Entity> InGameFlyerManager::MakeFlyer(const Ref<Entity>& sceneTemplate, const Ref<ParticleSystem>& particles,
                                          Vec2 position) {
    if (!sceneTemplate) {
        auto instance = m_particleManager
                            ? m_particleManager->InstantiateParticles(particles, position, /*pooled=*/false)
                            : nullptr;
        return instance ? instance->Owner() : nullptr;
    }
    auto flyer = Pool::Take(sceneTemplate);
    flyer->SetLocalScale(sceneTemplate->LocalScale());  // Its last flight has left it turned and mirrored.
    flyer->SetLocalAngle(sceneTemplate->LocalAngle());
    if (m_particleRoot) flyer->SetParent(m_particleRoot);
    flyer->SetPosition(position + Root());
    return flyer;
}

// --- flying

namespace {

// From the start to the target, bent to one side by half the way.
class BentPath {
public:
    // The middle lies beside the straight line: from (0, 0) to (4, 0) it is (2, 2), or (2, -2) on
    // the other side. The curve has no node there; it only shapes the tangents, in the first case
    // (1.6, 1.6) and (1.6, -1.6).
    BentPath(Vec2 from, Vec2 to, bool otherSide) {
        Vec2 way = to - from;
        Vec2 aside = Vec2(-way.y, way.x) * (otherSide ? -0.5f : 0.5f);
        m_middle = from + way * 0.5f + aside;
        m_curve.AddNode(from, (m_middle - from) * TANGENT);
        m_curve.AddNode(to, (to - m_middle) * TANGENT);
    }

    // Only the end node follows the target; the start and the middle stay where the constructor
    // put them.
    Vec2 PointTowards(Vec2 target, float progress) {
        Vec2 tangent = (target - m_middle) * TANGENT;
        m_curve.Item(1)->Set(target, tangent, -tangent);
        return m_curve.GetPointBetweenNodes(0, 1, progress).XY();
    }

private:
    static constexpr float TANGENT = 0.8f;
    geometry::Bezier m_curve;
    Vec2 m_middle;
};

}  // namespace

Routine InGameFlyerManager::FlyingRoutine(Ref<FlyerSettings> flyer, InThisLife target) {
    constexpr float SWELLING = 0.25f;
    InThisLife flying(flyer->flyerTrans);
    auto particles = flyer->flyerTrans->Find<ParticleSystem>();
    // Each frame works from this first scale; using the current one would pile up the swelling and
    // the mirroring.
    Vec2 scale = flyer->flyerTrans->LocalScale();
    ui::Heading heading;
    BentPath path(flyer->startPosition, flyer->targetPosition(),
                  flyer->randomiseDirection && Random::Shared().Unit() <= 0.5f);

    // A duration of 0 skips the loop, so nothing is divided by it. Time is added before it is
    // used, so the last share may lie slightly above 1.
    for (float time = 0; time < flyer->duration && flying && target;) {
        time += Time::Delta();
        float share = time / flyer->duration;
        Vec2 next = path.PointTowards(flyer->targetPosition(), flyer->flightPath.Evaluate(share));
        // Standing still, it looks where it looked.
        if (Vec2 way = next - flying->Position(); way != Vec2()) heading = ui::Heading::Of(way);
        if (!flyer->preventRotation) flying->SetLocalAngle(heading.angle);
        Vec2 facing{heading.mirrored && flyer->allowFlip ? -scale.x : scale.x, scale.y};
        // The sine is 0 at both ends and 1 halfway: with a startScale of 1 the flyer grows to 1.25
        // times its size and shrinks back.
        flying->SetLocalScale(facing * (flyer->startScale + SWELLING * std::sin(share * PI)));
        flying->SetPosition(next + Root());
        co_await Frames(1);
    }

    if (flying && particles) particles->Stop();
    // The end effect needs the target but not the flyer, which may have gone first.
    if (target && m_particleManager && flyer->endParticle)
        m_particleManager->EmitParticles(flyer->endParticle, flyer->targetPosition(), 0);
    // This also runs after a flight cut short. The flight does not return the flyer to its pool;
    // the receiver can do so through DisposeAfterDelay.
    if (flyer->onEnd) flyer->onEnd(flying.Get(), target.Get());
}

void InGameFlyerManager::DisposeAfterDelay(const Ref<Entity>& target, float delay) {
    // The handle is made now, not after the delay, so it stands for the entity as it lives at this
    // moment.
    if (target) StartRoutine(DisposeRoutine(InThisLife(target), delay));
}

Routine InGameFlyerManager::DisposeRoutine(InThisLife target, float delay) {
    co_await Seconds(delay);
    Pool::Return(target.Get());
}

COMPONENT(InGameFlyerManager);

}  // namespace game::rules
