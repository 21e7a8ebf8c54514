// Pools: instances of a template that are used again instead of being made anew.
//   auto bubble = Pool::Take(m_bubbleTemplate, position);  ...  Pool::Return(bubble);
// A taken instance is active. Reuse runs only OnEnabled and OnDisabled; fields keep their values. An instance in the
// pool still tests as existing, so flights and delayed callbacks compare its Life(), which each return raises.
#pragma once
#include "engine/scene/Entity.h"

namespace game {

class Pool {
public:
    static Ref<Entity> Take(const Ref<Entity>& original, const Ref<Entity>& parent = nullptr);
    static Ref<Entity> Take(const Ref<Entity>& original, Vec2 position, const Ref<Entity>& parent = nullptr);
    // Destroys an object that is not from a pool. Returning twice is harmless.
    static void Return(const Ref<Entity>& instance);
    static void Prepare(const Ref<Entity>& original, int count);
    static int Waiting(const Ref<Entity>& original);
};

}  // namespace game
