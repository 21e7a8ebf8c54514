#include "core/level/root/PreWarmer.h"

#include "core/boosters/effects/ParticleManager.h"
#include "core/level/format/SpawnRecords.h"
#include "core/level/root/TemplateManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/LevelElement.h"
#include "core/objects/LevelObject.h"
#include "core/rules/magic/MagicManager.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "framework/runtime/SceneObjectPool.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::level {

using contracts::BeforeStartLevelEvent;
using objects::IPreWarmable;

void PreWarmer::Prewarmables::Add(const std::vector<Ref<Entity>>& templates, int times) {
    for (auto& original : templates) {
        auto room = MOST_OF_A_KIND - static_cast<int>(std::ranges::count(objects, original));
        if (original) objects.insert(objects.end(), static_cast<std::size_t>(Clamp(times, 0, room)), original);
    }
}

void PreWarmer::Prewarmables::Add(const std::vector<Ref<ParticleSystem>>& effects) {
    for (auto& effect : effects)
        if (effect && std::ranges::count(particles, effect) == 0) particles.push_back(effect);
}

void PreWarmer::Describe(Fields& f) {
    f("m_level", m_level)("m_staticPreWarmObjects", m_staticPreWarmObjects)("m_staticPreWarmParticles",
                                                                            m_staticPreWarmParticles);
}

void PreWarmer::OnEnabled() { Signals::Connect<BeforeStartLevelEvent>(this, &PreWarmer::OnLevelStart); }

void PreWarmer::OnDisabled() { Signals::Disconnect<BeforeStartLevelEvent>(this, &PreWarmer::OnLevelStart); }

PreWarmer::Prewarmables PreWarmer::FindDynamicPrewarmables() const {
    Prewarmables found;
    for (auto& [id, object] : m_level->LevelObjectInstances()) {
        auto element = object ? object->Find<IPreWarmable>() : nullptr;
        if (!element) continue;
        found.Add(element->GetPrewarmedObjects(), 1);
        found.Add(element->GetPrewarmedParticles(-1, -1));
    }
    if (auto& spawning = m_level->SpawnDefinitions()->Data()) AddSpawned(*spawning, found);
    return found;
}

void PreWarmer::AddSpawned(const SpawnDefinitionData& spawning, Prewarmables& found) const {
    constexpr int CHAINED = 1, MAGIC = 2;
    auto& templates = m_level->TemplateManagerRef();
    int total = spawning.GetTotalAmount(0);
    auto repetitions = [total](auto& definition) {
        int most = std::max(definition.MinTotalCount, definition.MaxTotalCount);
        return most != 0 ? most : (total + 9) / 10;
    };
    for (auto& definition : spawning.Spawnables) {
        auto info = templates->GetTemplateByGuid(definition.SpawnGuid);
        auto element = info && info->TemplateReference ? info->TemplateReference->Find<IPreWarmable>() : nullptr;
        if (!element) continue;
        found.Add(element->GetPrewarmedObjects(), repetitions(definition));
        found.Add(element->GetPrewarmedParticles(definition.AdditionalIndex, -1));
    }
    auto original = templates->GetMatchable(/*large=*/false);
    auto bubble = original->Find<IPreWarmable>();
    found.Add(bubble->GetPrewarmedObjects(), total);
    found.Add({original}, total);
    for (auto& definition : spawning.Matchables) {
        if (auto& magic = m_level->MagicManager(); magic && definition.Magic) {
            found.Add({magic->MagicFlyerTemplate(definition.Large)}, repetitions(definition));
            found.Add({magic->MagicFlyerParticles(definition.Large)});
        }
        found.Add(bubble->GetPrewarmedParticles(definition.MatchIndex,
                                                (definition.Magic ? MAGIC : 0) | (definition.Chained ? CHAINED : 0)));
    }
}

Routine PreWarmer::CreatePrewarmed(Prewarmables wanted) {
    constexpr Vec2 FAR_AWAY{-10000, 0};
    co_await Frames(1);
    wanted.Add(m_staticPreWarmObjects, 1);
    wanted.Add(m_staticPreWarmParticles);
    for (auto& effect : wanted.particles) m_level->ParticleManagerRef()->EmitParticles(effect, FAR_AWAY, 0);
    // The instances go back before the frame is drawn, so that none is ever seen.
    std::vector<Ref<Entity>> instances;
    for (auto& original : wanted.objects)
        instances.push_back(runtime::SceneObjectPool::NewWithPhysicalPositionUpdate(
            original, {0, static_cast<float>(instances.size() + 1)}));
    for (auto& instance : instances) runtime::SceneObjectPool::Dispose(instance);
}

COMPONENT(PreWarmer);

}  // namespace game::level
