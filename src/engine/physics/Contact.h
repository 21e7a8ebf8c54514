// Contacts are reported after the physics step, to every component with one of these interfaces on the collider's
// object or its Body's. A listener may create and destroy anything at once.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Math.h"

namespace game {

struct Contact {
    Ref<Collider> own, other;
    Vec2 point;
    Vec2 normal;      // It points from the other collider to this one.
    float speed = 0;  // The impact speed along the normal. It is 0 in a list of lasting contacts.
};

struct ICollisionListener {
    virtual ~ICollisionListener() = default;
    virtual void OnCollisionEnter(const Contact& contact) = 0;
};

// Both sides are notified of each pair of colliders of which one is a trigger. Each enter is followed by one exit, at
// once when a side is disabled. Two static colliders never form a pair.
struct ITriggerListener {
    virtual ~ITriggerListener() = default;

    virtual void OnTriggerEnter(const Ref<Collider>& /*other*/) {}

    virtual void OnTriggerExit(const Ref<Collider>& /*other*/) {}
};

}  // namespace game
