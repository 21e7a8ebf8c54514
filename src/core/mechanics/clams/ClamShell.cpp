/*
 * The two flags are turned into physics and looks here. Load and LetGo both go through Hold, which
 * keeps the body, the velocity limiter and the skin in step with isStatic. The opening and closing
 * animations each lead into the matching idle loop.
 */
#include "core/mechanics/clams/ClamShell.h"

#include "core/mechanics/ElementAnimation.h"
#include "core/objects/PhysicsHelpers.h"
#include "engine/core/Game.h"
#include "engine/physics/Body.h"

namespace game::mechanics {

static const Animation CLOSED_IDLE{
    "Closed_Idle", /*loop=*/true, 1, {{"Closed_Idle-Activity1", false, 0.1f}, {"Closed_Idle-Activity2", false, 0.1f}}};
static const Animation OPEN_IDLE{
    "Open_Idle",
    /*loop=*/true,
    1,
    {{"Open_Idle-Activity1", false, 0.1f}, {"Open_Idle-Activity2", false, 0.1f}, {"Open_Idle-Activity3", false, 0.1f}}};

void ClamShell::Describe(Fields& f) {
    f("m_skeletalAnimator", animator)("m_isStatic", isStatic)("m_isBirdProof", isBirdProof);
}

void ClamShell::Read(const level::BrambleBirdData& data) {
    isStatic = data.IsStatic;
    isBirdProof = data.IsBirdProof;
}

void ClamShell::Write(level::BrambleBirdData& data) const {
    data.IsStatic = isStatic;
    data.IsBirdProof = isBirdProof;
}

void ClamShell::Load(const Ref<Entity>& clam, const std::string& skinFamily) const {
    Hold(clam, skinFamily);
    // Loading replaces whatever was playing, so a reused clam does not start out open.
    PlayAlone(animator, CLOSED_IDLE);
}

bool ClamShell::LetGo(const Ref<Entity>& clam, const std::string& skinFamily) {
    // The flag is cleared before Hold reads it, so Hold makes the body dynamic and picks the skin
    // without "-Static". A clam that was already loose is not touched.
    if (!std::exchange(isStatic, false)) return false;
    Hold(clam, skinFamily);
    return true;
}

void ClamShell::Hold(const Ref<Entity>& clam, const std::string& skinFamily) const {
    // A kinematic body is not moved by gravity or by hits, which is what pins the clam. The
    // limiter is of use only to a body that moves freely.
    if (auto body = clam->Find<Body>()) body->SetType(isStatic ? BodyType::Kinematic : BodyType::Dynamic);
    if (auto limiter = clam->Find<objects::VelocityLimiter>()) limiter->SetEnabled(!isStatic);
    // The order of the suffixes is part of the skin's name: "Basic" with both flags gives
    // "Basic-Static-BP", and with isBirdProof alone "Basic-BP".
    if (animator) animator->SetSkin(skinFamily + (isStatic ? "-Static" : "") + (isBirdProof ? "-BP" : ""));
}

void ClamShell::PlayOpening() const { PlayThen(animator, {"Transition_Closed_Open"}, OPEN_IDLE); }

void ClamShell::PlayClosing() const { PlayThen(animator, {"Transition_Open_Shuts"}, CLOSED_IDLE); }

}  // namespace game::mechanics
