/*
 * Bursts a ball and passes its effect on to several bubbles. DestroySelf runs the part that is
 * common to the balls and then calls Splatter, which each concrete ball supplies. That queues a
 * splat with PaintSystem or, for an immediate MagicBall, attacks with the magic manager. The ball
 * leaves only when the callback comes back, so it stays on the board, no longer targetable, while
 * its action waits. Completing the level stops both the burst and a callback that is still due.
 */
#include "core/mechanics/paint/SplatterBalls.h"

#include "core/level/root/TevikLevel.h"
#include "core/objects/Spawnable.h"
#include "core/rules/magic/MagicManager.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/SpriteRenderer.h"
#include "framework/data/ListExt.h"

namespace game::mechanics {

using data::ListExt;
using Effects = std::vector<Ref<ParticleSystem>>;

// The lists may lack an entry for a colour, so callers can collect effects without checking each
// one.
static Effects WithoutMissing(Effects effects) {
    std::erase(effects, nullptr);
    return effects;
}

// --- SplatterBallBase

void SplatterBallBase::Describe(Fields& f) {
    Destroyable::Describe(f);
    f("m_amount", m_amount)("m_rotationLocked", m_rotationLocked)("m_visualsRoot", m_visualsRoot);
    f("m_flightCurve", m_flightCurve)("m_flightDuration", m_flightDuration);
}

void SplatterBallBase::OnStart() {
    Destroyable::OnStart();
    SetupVisuals();
    // The spawnable gets the index here because the colour may have been replaced while the level
    // data was loaded.
    if (auto spawnable = GetSpawnable()) spawnable->SetIndex(m_matchIndex);
}

void SplatterBallBase::OnEnabled() {
    Destroyable::OnEnabled();
    RegisterLateUpdate();
    // A ball can be enabled again after an earlier level, so the flag of that level must not keep
    // it from bursting.
    m_isLevelCompleted = false;
    Signals::Connect<contracts::LevelCompleted>(this, &SplatterBallBase::OnLevelCompleted);
}

void SplatterBallBase::OnDisabled() {
    Destroyable::OnDisabled();
    UnregisterLateUpdate();
    Signals::Disconnect<contracts::LevelCompleted>(this, &SplatterBallBase::OnLevelCompleted);
}

void SplatterBallBase::OnLateUpdate() {
    // Turning each part by the opposite of the ball's angle keeps it upright. At a ball angle of
    // 30 the part gets -30. This runs in the late update, so it uses the angle that the frame's
    // ordinary updates have left.
    for (auto& part : m_rotationLocked) part->SetLocalAngle(-Owner()->LocalAngle());
}

void SplatterBallBase::DestroySelf() {
    // The exchange marks the ball and tests the old mark in one step, so two matches beside it in
    // the same frame give one splat. On a completed level the mark is not set at all.
    if (m_isLevelCompleted || std::exchange(m_destroyed, true)) return;
    SetTargetable(false);
    PostAudio(records::AudioGameplayTrigger::Destroyed);
    EmitParticles(GetDestroyParticles());
    // The callback may come frames later. The handle from InThisLife tells whether the ball is
    // still in the same life, so a ball that has gone or been reused meanwhile is not ended by an
    // old splat.
    Splatter([this, ball = InThisLife(Owner())] {
        if (ball && !m_isLevelCompleted) DestroyCallback();
    });
}

void SplatterBallBase::DestroyCallback() {
    // The ball is reset and has left before the event goes out, so listeners hear of it last.
    OnReset();
    Leave();
    if (m_callOnDestroyedEvent) TellDestroyed(/*cleanUp=*/false);
}

// Position and curve are read now and copied, so the splat keeps its starting point even if the
// ball rolls on while it is queued. The flight curve must be assigned.
Splat SplatterBallBase::MakeSplat() const {
    return {.startPosition = Owner()->Position(),
            .amount = m_amount,
            .duration = m_flightDuration,
            .flightCurve = m_flightCurve->CurrentValue()};
}

rules::CountResult SplatterBallBase::CountSplattedBubbles(const rules::ObjectScope& scope) const {
    // For a ball with an amount of 3, a matching colour gives 3 and another colour gives 0. A ball
    // that is not instantiated is judged by the checker's colour.
    int color = scope.IsInstantiated() ? m_matchIndex : scope.CheckerMatchIndex;
    return {.MatchableFound = color == scope.TargetMatchIndex ? m_amount : 0};
}

void PaintBallBase::ThrowPaint(const Ref<ParticleSystem>& flyer, const Ref<ParticleSystem>& landing, bool makeLarge,
                               Action<> callback) {
    auto splat = MakeSplat();
    splat.flightParticles = flyer;
    splat.endParticles = landing;
    splat.makeLarge = makeLarge;
    PaintSystem::Splatter(Level(), m_matchIndex, splat, std::move(callback));
}

// --- PaintBall

void PaintBall::Describe(Fields& f) {
    PaintBallBase::Describe(f);
    f("m_indexLabel", m_indexLabel)("m_indexPaint", m_indexPaint)("m_labelSprites", m_labelSprites);
    f("m_paintSprites", m_paintSprites)("m_indexParticles", m_indexParticles);
    f("m_indexFlyParticles", m_indexFlyParticles)("m_indexEndParticles", m_indexEndParticles);
}

void PaintBall::RegisterComponentTypes() {
    PaintBallBase::RegisterComponentTypes();
    Cache()->AddComponentTypes(objects::ComponentType::PaintBall);
}

// A record that names no colour, or an unknown one, gets one of the level's colours.
void PaintBall::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    if (!ListExt::At(m_paintSprites, m_matchIndex))
        SetMatchIndex(rules::SpawnDefinitions::GetRandomMatchableColor(level));
    PaintBallBase::LevelDataLoaded(level);
}

void PaintBall::SetupVisuals() {
    // Without a paint sprite for the colour, the present look and destroy effect stay as they are.
    if (!ListExt::At(m_paintSprites, m_matchIndex)) return;
    m_indexLabel->SetSprite(ListExt::At(m_labelSprites, m_matchIndex));
    m_indexPaint->SetSprite(ListExt::At(m_paintSprites, m_matchIndex));
    m_destroyParticles = ListExt::At(m_indexParticles, m_matchIndex);
}

void PaintBall::Splatter(Action<> callback) {
    ThrowPaint(ListExt::At(m_indexFlyParticles, m_matchIndex), ListExt::At(m_indexEndParticles, m_matchIndex),
               /*makeLarge=*/false, std::move(callback));
}

Effects PaintBall::GetPrewarmedParticles(int index, int) {
    // A negative index asks for the ball's own colour, while 2 asks for the effects of colour 2
    // whatever the ball has.
    int color = index < 0 ? m_matchIndex : index;
    return WithoutMissing({ListExt::At(m_indexParticles, color), ListExt::At(m_indexFlyParticles, color),
                           ListExt::At(m_indexEndParticles, color)});
}

COMPONENT(PaintBall);

// --- EnlargingBall

void EnlargingBall::Describe(Fields& f) {
    PaintBallBase::Describe(f);
    f("m_rainbowDestroyParticle", m_rainbowDestroyParticle)("m_rainbowFlyParticle", m_rainbowFlyParticle);
    f("m_rainbowEffectParticle", m_rainbowEffectParticle);
}

void EnlargingBall::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    // ThrowPaint passes this index on, and a negative one lets the enlarged bubbles keep their own
    // colours.
    SetMatchIndex(-1);
    PaintBallBase::LevelDataLoaded(level);
}

void EnlargingBall::Splatter(Action<> callback) {
    ThrowPaint(m_rainbowFlyParticle, m_rainbowEffectParticle, /*makeLarge=*/true, std::move(callback));
}

Effects EnlargingBall::GetPrewarmedParticles(int, int) {
    return WithoutMissing({m_rainbowDestroyParticle, m_rainbowFlyParticle, m_rainbowEffectParticle});
}

COMPONENT(EnlargingBall);

// --- MagicBall

void MagicBall::Describe(Fields& f) {
    SplatterBallBase::Describe(f);
    f("m_makeLarge", m_makeLarge)("m_immediateMagic", m_immediateMagic)("m_flyParticle", m_flyParticle);
    f("m_flyEndParticle", m_flyEndParticle);
}

void MagicBall::RegisterComponentTypes() {
    SplatterBallBase::RegisterComponentTypes();
    Cache()->AddComponentTypes(objects::ComponentType::MagicBall);
}

void MagicBall::Splatter(Action<> callback) {
    // This path skips PaintSystem and its queue, so the magic manager has to run the callback that
    // ends the ball.
    if (m_immediateMagic) return Level()->MagicManager()->QueueAutomaticMagicAttacks(Owner(), Amount(), callback);
    auto splat = MakeSplat();
    splat.flyerTemplate = m_flyParticle;
    splat.endParticles = m_flyEndParticle;
    splat.makeLarge = m_makeLarge;
    PaintSystem::MagicSplat(Level(), splat, std::move(callback));
}

COMPONENT(MagicBall);

}  // namespace game::mechanics
