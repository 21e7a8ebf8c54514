/*
 * Scales a piece and takes it out of the physics, remembering in optional fields what has to be
 * restored. The first scaling stores the full size and the first Hold stores the body type. Going
 * back to factor 1 and calling Release clear them, and OnDisabled does both.
 */
#include "core/objects/PieceInTransit.h"

#include "engine/core/Game.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Entity.h"
#include "engine/tween/Tween.h"

namespace game::objects {

Vec2 PieceInTransit::FullScale() {
    // Measured only once: measuring again at half size would turn a second factor of 0.5 into a
    // quarter.
    if (!m_fullScale) m_fullScale = Owner()->LocalScale();
    return *m_fullScale;
}

void PieceInTransit::SetScale(float factor) {
    // A tween still running would overwrite the scale set here.
    if (m_scaling) m_scaling->Kill();
    Owner()->SetLocalScale(FullScale() * factor);
    if (factor == 1) m_fullScale.reset();
}

void PieceInTransit::ScaleOver(float factor, float seconds) {
    if (m_scaling) m_scaling->Kill();
    m_scaling = ScaleTo(Owner(), FullScale() * factor, seconds);
    m_scaling->SetEase(Ease::Linear);
    if (factor == 1) m_scaling->OnComplete([this] { m_fullScale.reset(); });
}

void PieceInTransit::Hold(const Ref<Collider>& collider) {
    auto body = Find<Body>();
    // A second Hold would otherwise store Kinematic as the type to restore.
    if (!m_bodyType) m_bodyType = body->Type();
    m_collider = collider;
    collider->SetEnabled(false);
    body->SetType(BodyType::Kinematic);
    body->SetVelocity({});
    body->SetAngularVelocity(0);
}

void PieceInTransit::EnableCollider() {
    // The exchange empties the field, so Release may follow an earlier EnableCollider without
    // effect on the collider.
    if (auto collider = std::exchange(m_collider, nullptr)) collider->SetEnabled(true);
}

void PieceInTransit::Release() {
    EnableCollider();
    if (auto type = std::exchange(m_bodyType, std::nullopt)) Find<Body>()->SetType(*type);
}

void PieceInTransit::OnDisabled() {
    SetScale(1);
    Release();
}

COMPONENT(PieceInTransit);

}  // namespace game::objects
