/*
 * Runs splats and pulses one after another for a level. Splatter, MagicSplat and Pulse wrap their
 * work in an action for Enqueue, which takes the holds on stability and, if asked, on spawning,
 * and starts RunQueue when the queue was empty. A SplatAction picks its bubbles when it is
 * launched and then lives on in the callbacks of its flyers, which change the look of each bubble
 * as they land. Each hold taken is given back once, either by RunQueue or by OnDisabled.
 */
#include "core/mechanics/paint/PaintSystem.h"

#include "audio/Core.h"
#include "core/boosters/effects/ParticleManager.h"
#include "core/boosters/explosion/ExplodedBy.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Matchable.h"
#include "core/rules/flyers/InGameFlyerManager.h"
#include "core/rules/match/MatchManager.h"
#include "core/rules/match/MatchableReplacementSystem.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "core/rules/stability/LevelStability.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/particles/TrailRenderer.h"
#include "engine/render/SpriteRenderer.h"

namespace game::mechanics {

using level::TevikLevel;
using objects::Matchable;

// --- The queue

bool PaintSystem::IsActionRunning(const Ref<TevikLevel>& level) {
    // A level gets its system with its first action, so having none means that nothing is running.
    auto system = level->Find<PaintSystem>();
    return system && !system->m_actionQueue.empty();
}

void PaintSystem::Enqueue(const Ref<TevikLevel>& level, QueuedAction action) {
    auto system = level->Owner()->FindOrAdd<PaintSystem>();
    system->m_level = level;
    // The hold begins when the action is queued, not when it runs, so the level cannot count as
    // settled in between.
    if (auto stability = level->Find<rules::LevelStabilityTracker>()) stability->Hold();
    if (action.holdsSpawning) level->Spawner()->HoldAutoSpawning();
    system->m_actionQueue.push_back(std::move(action));
    // A size of 1 means the queue was empty and no routine is busy with it. A running action stays
    // in the queue until it is done, so one that queues another makes the size 2 and starts no
    // second routine.
    if (system->m_actionQueue.size() == 1) system->StartRoutine(system->RunQueue());
}

Routine PaintSystem::RunQueue() {
    // The first action runs a frame after it was queued, never inside the caller's own call. The
    // loop itself has no wait, so actions queued together all run in that frame.
    co_await Frames(1);
    while (!m_actionQueue.empty()) {
        // This is a copy, because running the action may add to the queue or empty it, and a
        // reference into it would then dangle.
        auto action = m_actionQueue.front();
        Guarded("PaintSystem", [&] { action.run(); });
        if (action.onDone) Guarded("PaintSystem", [&] { action.onDone(); });
        // The queue is empty if the action has ended the level.
        if (m_actionQueue.empty()) break;
        m_actionQueue.erase(m_actionQueue.begin());
        // The holds end once the action has launched, while its flyers may still be in the air.
        ReleaseHolds(action);
    }
}

void PaintSystem::ReleaseHolds(const QueuedAction& action) {
    if (auto stability = Find<rules::LevelStabilityTracker>()) stability->Release();
    // The level or its spawner may already be gone when this is called from OnDisabled.
    if (action.holdsSpawning && m_level && m_level->Spawner()) m_level->Spawner()->ReleaseAutoSpawning();
}

void PaintSystem::OnDisabled() {
    // The queue is emptied before the holds are released. If an action in progress caused this,
    // RunQueue finds the queue empty and does not release that action's holds again.
    for (auto& action : std::exchange(m_actionQueue, {})) ReleaseHolds(action);
}

// --- Splats

std::pair<PaintSystem::Matchables, int> PaintSystem::GetAffectedMatchables(int anteriorColorIndex, int amount,
                                                                           const Ref<TevikLevel>& level,
                                                                           Condition additionalCondition) {
    // Launch uses the second part of the result as the number of bubbles that could not be found.
    return rules::MatchableReplacementSystem::GetMatchables({.amount = amount,
                                                             .unallowedColor = anteriorColorIndex,
                                                             .additionalCondition = std::move(additionalCondition),
                                                             .level = level});
}

namespace {

// This is one splat, from picking its bubbles to the landing of its last flyer.
class SplatAction : public Object {
public:
    enum class Kind { Paint, Magic };

    SplatAction(Kind kind, Ref<TevikLevel> level, int matchIndex, Splat splat)
        : m_isMagic(kind == Kind::Magic),
          m_level(std::move(level)),
          m_matchIndex(matchIndex),
          m_splat(std::move(splat)) {}

    void Launch() {
        auto qualifies = [this](const Ref<Matchable>& bubble) {
            // Magic looks for bubbles that are not magic yet. Paint takes any bubble, except that
            // an enlarging splat skips those already large.
            return m_isMagic ? !bubble->IsMagic() : !(m_splat.makeLarge && bubble->Large());
        };
        auto [bubbles, missing] = PaintSystem::GetAffectedMatchables(m_matchIndex, m_splat.amount, m_level, qualifies);
        for (auto& bubble : bubbles) FlyTo(bubble);
        // If 12 bubbles are wanted and 3 are missing, the spawner is asked for 3 new ones with the
        // same effect, and 3 flyers go to the spawn position, where they only make their splash.
        for (int i = 0; i < missing; ++i) {
            QueueWithSpawner();
            Fly(m_level->Spawner()->Owner(), m_level->SpawnPosition(), [self = Ref(this)] { self->PlaySplash(); });
        }
    }

private:
    // The bubble changes at once for matches and later splats. Its look changes when the flyer lands.
    void FlyTo(const Ref<Matchable>& bubble) {
        // The colour has to be read before SetMatchIndex below, because Land reports the bubble
        // under its old one.
        int oldColor = bubble->Index();
        // The bubble stays selected until its flyer lands, which also keeps a pulse from picking
        // it meanwhile.
        bubble->SetSelected(true);
        // An enlarging splat changes nothing yet, since Enlarge replaces the whole bubble on
        // landing.
        if (!m_splat.makeLarge && m_isMagic) bubble->SetIsMagic(true);
        if (!m_splat.makeLarge && m_matchIndex >= 0) bubble->SetMatchIndex(m_matchIndex);
        Fly(bubble->Owner(), std::nullopt, [self = Ref(this), target = InThisLife(bubble->Owner()), oldColor] {
            // The bubble may have been matched or destroyed during the flight. A large one is then
            // ordered from the spawner instead, while a plain splat has nothing left to change.
            if (target && target->IsActive())
                self->Land(target->Find<Matchable>(), oldColor);
            else if (self->m_splat.makeLarge)
                self->QueueWithSpawner();
        });
    }

    // Sends one flyer to a fixed place if one is given, otherwise to the target itself.
    void Fly(const Ref<Entity>& target, std::optional<Vec2> place, Action<> onLanded) {
        rules::FlyerSettings flight{.target = target,
                                    .startPosition = m_splat.startPosition,
                                    .flightPath = m_splat.flightCurve,
                                    .endParticle = m_splat.endParticles,
                                    .duration = m_splat.duration,
                                    .randomiseDirection = true};
        // The queue has dropped its action by the time a flyer lands, so the callbacks carry their
        // own Ref to this splat.
        flight.onEnd = [self = Ref(this), onLanded](Ref<Entity> flyer, Ref<Entity>) {
            onLanded();
            self->Retire(flyer);
        };
        auto onStart = [self = Ref(this)](Ref<Entity> flyer, Ref<Entity>) { self->Dress(flyer); };
        // The parameter is generic because a look is either an entity template or a particle
        // system.
        auto spawn = [&](auto& look) {
            if (place)
                m_level->IngameFlyerManagerRef()->SpawnFlyer(look, *place, flight, onStart);
            else
                m_level->IngameFlyerManagerRef()->SpawnFlyer(look, flight, onStart);
        };
        if (m_splat.flyerTemplate)
            spawn(m_splat.flyerTemplate);
        else
            spawn(m_splat.flightParticles);
    }

    bool HasPaintedFlyers() const { return !m_isMagic && m_splat.flyerTemplate; }

    void Dress(const Ref<Entity>& flyer) const {
        if (!HasPaintedFlyers()) return;
        if (auto trail = flyer->Find<TrailRenderer>()) {
            trail->Settings().colorOverLength = {{{0, m_splat.flyColor.WithAlpha(1)}, {1, Color(0, 0, 0, 0)}}};
            // Clearing drops points the trail already holds, which would otherwise show up in this
            // flight.
            trail->Clear();
        }
        if (auto sprite = flyer->Find<SpriteRenderer>()) {
            if (m_splat.flySprite) sprite->SetSprite(m_splat.flySprite);
            // Retire switches the sprite off, so a flyer that is used again needs it switched back
            // on.
            sprite->SetEnabled(true);
        }
    }

    void Retire(const Ref<Entity>& flyer) const {
        constexpr float TRAIL_SECONDS = 0.3f;
        if (!flyer || !m_splat.flyerTemplate) return;
        // The sprite vanishes on landing, while the flyer itself stays for 0.3 seconds so that its
        // trail can fade out.
        if (auto sprite = flyer->Find<SpriteRenderer>(); sprite && HasPaintedFlyers()) sprite->SetEnabled(false);
        m_level->IngameFlyerManagerRef()->DisposeAfterDelay(flyer, TRAIL_SECONDS);
    }

    void Land(const Ref<Matchable>& bubble, int oldColor) const {
        // Magic has the match index -1, so the bubble keeps its own colour.
        int color = m_matchIndex >= 0 ? m_matchIndex : bubble->Index();
        bubble->SetSelected(false);
        if (m_splat.makeLarge) {
            Enlarge(bubble, color);
        } else {
            // Painting a bubble counts as collecting one of its old colour, so the event goes out
            // before the index changes. Magic leaves the colour as it is and sends none.
            if (!m_isMagic) m_level->Spawner()->SendSingleMatchableMatchEventForCollection(bubble, oldColor);
            bubble->SetIndex(color);
        }
        PlaySplash();
    }

    // Puts a new large bubble in the place of the old one. A magic bubble stays magic even when
    // paint enlarges it.
    void Enlarge(const Ref<Matchable>& bubble, int color) const {
        auto unit =
            rules::SpawnUnit::Bubble({.color = color, .isMagic = m_isMagic || bubble->IsMagic(), .isLarge = true});
        m_level->Spawner()->SpawnObjectManually(unit, bubble->Owner()->Position());
        m_level->Spawner()->DestroySpawnable(bubble, /*predisposed=*/false);
        audio::Core::PostEvent("gp_matchable_expand");
    }

    // Orders a bubble from the spawner to make up for one the splat could not change on the board.
    void QueueWithSpawner() const {
        if (m_isMagic)
            m_level->SpawnDefinitions()->QueueMatchableMagic(m_splat.makeLarge);
        else
            m_level->SpawnDefinitions()->QueueMatchable(m_matchIndex, m_splat.makeLarge);
    }

    void PlaySplash() const { audio::Core::PostEvent(m_isMagic ? "gp_magic_splash" : "gp_paint_splash"); }

    bool m_isMagic;
    Ref<TevikLevel> m_level;
    int m_matchIndex;
    Splat m_splat;
};

}  // namespace

void PaintSystem::Splatter(const Ref<TevikLevel>& level, int matchIndex, const Splat& splat, Action<> onDone) {
    auto action = New<SplatAction>(SplatAction::Kind::Paint, level, matchIndex, splat);
    // Here onDone is called right after the launch, not after the last landing. Spawning is held
    // so that no new bubbles arrive while the splat picks its targets.
    Enqueue(level, {.run = [action] { action->Launch(); }, .onDone = onDone, .holdsSpawning = true});
}

void PaintSystem::MagicSplat(const Ref<TevikLevel>& level, const Splat& splat, Action<> onDone) {
    // The index -1 stands for no colour, so the bubbles keep theirs.
    auto action = New<SplatAction>(SplatAction::Kind::Magic, level, /*matchIndex=*/-1, splat);
    Enqueue(level, {.run = [action] { action->Launch(); }, .onDone = onDone, .holdsSpawning = true});
}

// --- The pulse

PaintSystem::Matchables PaintSystem::GetPulseAffectedMatchables(float radius, Vec2 position, int matchIndex, int amount,
                                                                const Ref<level::TevikLevel>& level) {
    auto bubbles = level->Spawner()->GetMatchables();
    std::erase_if(bubbles, [&](const Ref<objects::Matchable>& bubble) {
        auto object = bubble->Owner();
        // The bubble's own radius counts too: with a radius of 2, a bubble of radius 0.5 is hit up
        // to 2.5 away. A radius of 0 or less means everything visible.
        bool isInReach = radius > 0 ? Distance(object->Position(), position) <= radius + bubble->Radius()
                                    : level->Matcher()->IsVisible(object);
        return !isInReach || !object->IsActive() || bubble->Selected() ||
               (matchIndex >= 0 && bubble->Index() != matchIndex);
    });
    // An amount of 0 or less keeps all the bubbles found.
    if (amount > 0) {
        // Shuffling before the cut makes the choice random instead of following the spawner's
        // order.
        Random::Shared().Shuffle(bubbles);
        // The minimum matters, because resizing to more than was found would add empty references.
        bubbles.resize(std::min(bubbles.size(), static_cast<std::size_t>(amount)));
    }
    return bubbles;
}

void PaintSystem::Pulse(const Ref<TevikLevel>& level, int matchIndex, Vec2 position, int amount, float radius,
                        Action<> onDone) {
    // The arguments are copied, since the action runs at least a frame later. The bubbles are
    // picked only then, so the pulse hits what is there at that moment.
    auto blast = [=] {
        for (auto& bubble : GetPulseAffectedMatchables(radius, position, matchIndex, amount, level)) {
            // A chained bubble sends no collection event, but it still takes the blast.
            if (!bubble->Chained()) level->Spawner()->SendSingleMatchableMatchEventForCollection(bubble);
            bubble->OnBlast(level->ParticleManagerRef(), boosters::ExplodedBy::None);
        }
    };
    Enqueue(level, {.run = blast, .onDone = onDone});
}

COMPONENT(PaintSystem);

}  // namespace game::mechanics
