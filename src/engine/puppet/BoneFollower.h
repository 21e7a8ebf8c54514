// BoneFollower: keeps its object on a bone of a puppet: a hat, a label in a hand, sparks at a wand.
//   "BoneFollower": { "puppet": "#Bird", "bone": "Wing" }
//   object->FindOrAdd<BoneFollower>()->Follow(bird, "Wing");
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Component.h"

namespace game {

class BoneFollower : public Component {
public:
    void Describe(Fields& f) override;
    void OnLateFrame() override;
    bool Follow(const Ref<Puppet>& puppet, const std::string& bone);  // Returns false if there is no such bone.
    void StopFollowing(const Ref<Puppet>& puppet);                    // Does nothing if it follows another puppet.

private:
    void Place();
    Ref<Puppet> m_puppet;
    std::string m_bone;
    bool m_turn = true, m_scale = true;  // These choose what it copies besides the position.
};

}  // namespace game
