/*
 * Copies the place of a puppet's bone onto its own object, once when Follow succeeds and again on
 * every late frame; without the puppet or bone, the object stays put.
 */
#include "engine/puppet/BoneFollower.h"

#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"
#include "engine/scene/Entity.h"

namespace game {

void BoneFollower::Describe(Fields& f) { f("puppet", m_puppet)("bone", m_bone)("turn", m_turn)("scale", m_scale); }

bool BoneFollower::Follow(const Ref<Puppet>& puppet, const std::string& bone) {
    if (!puppet || !puppet->HasBone(bone)) return false;
    m_puppet = puppet;
    m_bone = bone;
    Place();
    return true;
}

void BoneFollower::StopFollowing(const Ref<Puppet>& puppet) {
    if (m_puppet == puppet) m_puppet = nullptr;
}

void BoneFollower::OnLateFrame() { Place(); }

void BoneFollower::Place() {
    if (!m_puppet || !m_puppet->HasBone(m_bone)) return;
    auto* object = OwnerPtr();
    Affine world = m_puppet->BoneInWorld(m_bone);
    object->SetPosition(world.at);
    if (m_turn) object->SetAngle(world.Angle());
    // This scale comes from the bone in the puppet's own space, so the scale of the puppet's
    // object is not included.
    if (m_scale) object->SetLocalScale(m_puppet->Bone(m_bone).Scale());
}

COMPONENT(BoneFollower);

}  // namespace game
