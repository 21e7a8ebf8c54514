// What objects hear of touches, after the physics step: every component on the collider's object and on its Body's that
// has one of these interfaces. It may create and destroy anything at once.
#pragma once
#include "engine/core/Math.h"

namespace game {

class Collider;

struct Contact {
    Ref<Collider> own, other;
    Vec2 point;
    Vec2 normal;      // leads from the other one to this
    float speed = 0;  // at which they met, along the normal; 0 in a list of lasting contacts
};

struct ICollisionListener {
    virtual ~ICollisionListener() = default;
    virtual void OnCollisionEnter(const Contact& contact) = 0;
};

// Both sides hear of each pair of colliders of which one is a trigger. Each enter is followed by one exit, inside the
// call when a side is switched off. Two colliders that both stand still, without a Body or with a static one, are no
// pair.
struct ITriggerListener {
    virtual ~ITriggerListener() = default;

    virtual void OnTriggerEnter(const Ref<Collider>& /*other*/) {}

    virtual void OnTriggerExit(const Ref<Collider>& /*other*/) {}
};

}  // namespace game
