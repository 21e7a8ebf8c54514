/*
 * Makes a piece's body static and adds a component that turns it dynamic on disabling, whatever
 * its type was before.
 */
#include "core/objects/PinnedBody.h"

#include "engine/core/Game.h"
#include "engine/physics/Body.h"

namespace game::objects {

void PinnedBody::Pin(const Ref<Entity>& piece) {
    auto body = piece->Find<Body>();
    if (!body) return;
    body->SetType(BodyType::Static);
    piece->FindOrAdd<PinnedBody>();
}

void PinnedBody::OnDisabled() { Find<Body>()->SetType(BodyType::Dynamic); }

COMPONENT(PinnedBody);

}  // namespace game::objects
