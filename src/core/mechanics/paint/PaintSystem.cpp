#include "core/mechanics/paint/PaintSystem.h"

#include "core/boosters/effects/ParticleManager.h"
#include "core/boosters/explosion/ExplodedBy.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Matchable.h"
#include "core/rules/match/MatchManager.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/physics/Collider.h"
#include "foundation/records/Presentation.h"

namespace game::mechanics {

void PaintSystem::Enqueue(const Ref<level::TevikLevel>& level, Action<> action) {
    auto system = level->Owner()->FindOrAdd<PaintSystem>();
    system->m_actionQueue.push_back(std::move(action));
    if (system->m_actionQueue.size() == 1) system->StartRoutine(system->RunQueue());
}

Routine PaintSystem::RunQueue() {
    co_await Frames(1);
    for (auto& action : std::exchange(m_actionQueue, {})) Guarded("PaintSystem", [&] { action(); });
}

PaintSystem::Matchables PaintSystem::GetPulseAffectedMatchables(float radius, Vec2 position, int matchIndex, int amount,
                                                                const Ref<level::TevikLevel>& level) {
    auto bubbles = level->Spawner()->GetMatchables();
    std::erase_if(bubbles, [&](const Ref<objects::Matchable>& bubble) {
        auto object = bubble->Owner();
        bool isInReach = radius > 0 ? Distance(object->Position(), position) <= radius + bubble->Radius()
                                    : level->Matcher()->IsVisible(object);
        return !isInReach || !object->IsActive() || bubble->Selected() ||
               (matchIndex >= 0 && bubble->Index() != matchIndex);
    });
    if (amount > 0) {
        Random::Shared().Shuffle(bubbles);
        bubbles.resize(std::min(bubbles.size(), static_cast<std::size_t>(amount)));
    }
    return bubbles;
}

void PaintSystem::Pulse(const Ref<level::TevikLevel>& level, int matchIndex, Vec2 position, int amount, float radius,
                        Action<> onDone) {
    Enqueue(level, [=] {
        for (auto& bubble : GetPulseAffectedMatchables(radius, position, matchIndex, amount, level)) {
            if (!bubble->Chained()) level->Spawner()->SendSingleMatchableMatchEventForCollection(bubble);
            bubble->OnBlast(level->ParticleManagerRef(), boosters::ExplodedBy::None);
        }
        if (onDone) onDone();
    });
}

COMPONENT(PaintSystem);

}  // namespace game::mechanics
