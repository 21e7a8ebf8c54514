/*
 * Keeps returned instances of a template switched off under a "Pools" object of the active scene,
 * and hands them out again, first in, first out. PoolHome holds a queue for each template Id;
 * Pooled on the instance remembers that Id, so that Return finds the queue. Take makes an instance
 * when the queue yields none.
 */
#include "engine/scene/Pool.h"

#include <deque>

#include "engine/core/Game.h"
#include "engine/scene/Scene.h"

namespace game {

// Marks an instance with the template it came from.
class Pooled : public Component {
public:
    int templateId = 0;
    // True while the instance has an entry in a queue. It keeps Return from adding a second.
    bool waiting = false;
};

// The pools of one scene: its instances rest below it and end with it.
class PoolHome : public Component {
public:
    std::unordered_map<int, std::deque<Ref<Entity>>> queues;

    static Ref<PoolHome> Get(bool make = true) {
        auto top = Scenes::Active()->Top();
        for (auto& e : top->Children())
            if (auto home = e->Find<PoolHome>()) return home;
        return make ? Entity::Make("Pools")->Add<PoolHome>() : nullptr;
    }

    Ref<Entity> MakeInstance(const Ref<Entity>& original, const Ref<Entity>& parent) {
        auto instance = Instantiate(original, parent);
        instance->FindOrAdd<Pooled>()->templateId = original->Id();
        return instance;
    }
};

Ref<Entity> Pool::Take(const Ref<Entity>& original, const Ref<Entity>& parent) {
    auto home = PoolHome::Get();
    auto& queue = home->queues[original->Id()];
    while (!queue.empty()) {
        auto instance = queue.front();
        queue.pop_front();
        // It was destroyed while it waited.
        if (!instance) continue;
        instance->Find<Pooled>()->waiting = false;
        if (instance->IsActiveSelf()) continue;  // Somebody has switched it on and is using it.
        instance->SetParent(parent, Keep::Local);
        instance->SetActive(true);
        return instance;
    }
    auto instance = home->MakeInstance(original, parent);
    instance->SetActive(true);
    return instance;
}

Ref<Entity> Pool::Take(const Ref<Entity>& original, Vec2 position, const Ref<Entity>& parent) {
    auto instance = Take(original, parent);
    instance->SetPosition(position);
    return instance;
}

void Pool::Return(const Ref<Entity>& instance) {
    if (!instance) return;
    auto pooled = instance->Find<Pooled>();
    // Returning does not make a home: with no pools in the active scene, the instance is destroyed
    // like one without Pooled.
    auto home = pooled ? PoolHome::Get(false) : nullptr;
    if (!home) {
        Destroy(instance);
        return;
    }
    bool isQueued = std::exchange(pooled->waiting, true);
    // A second return does nothing. An instance that was switched on while still queued is put to
    // rest again under its old entry.
    if (isQueued && !instance->IsActiveSelf()) return;
    // The life ends first, so that OnDisabled already finds InThisLife references to it false.
    instance->EndLife();
    instance->SetActive(false);
    instance->SetParent(home->Owner(), Keep::Local);
    if (!isQueued) home->queues[pooled->templateId].push_back(instance);
}

void Pool::Prepare(const Ref<Entity>& original, int count) {
    std::vector<Ref<Entity>> made;
    for (int i = 0; i < count; ++i) made.push_back(PoolHome::Get()->MakeInstance(original, nullptr));
    for (auto& instance : made) Return(instance);
}

// Counts queue entries, some of which Take may skip.
int Pool::Waiting(const Ref<Entity>& original) {
    auto home = PoolHome::Get(false);
    return home ? static_cast<int>(home->queues[original->Id()].size()) : 0;
}

}  // namespace game
