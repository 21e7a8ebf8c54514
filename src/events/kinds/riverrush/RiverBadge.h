// A player's badge on the river. It hops from stone to stone, and puppets carry it through the water and the air.
#pragma once
#include "engine/core/Container.h"
#include "engine/scene/Component.h"
#include "shared/Forward.h"

namespace game {
class BoneFollower;
}  // namespace game

namespace game::events::riverrush {

// The puppets have a bone "Avatar", which the badge follows while one of them plays.
class RiverBadge : public Component {
public:
    enum class Carrier { Water, Crocodile, Balloon };

    void Describe(Fields& f) override;
    void OnAwake() override;

    void ShowPlayer(const records::Player& player);
    void ShowAvatar(int avatar);

    // The badges on a stone fan out to the left.
    void StandAside(int steps);
    void Hop(float seconds);

    Routine Carry(Carrier carrier, std::string animation);  // Ends with the animation.
    void SetVisible(bool isVisible);                        // It also takes the badge from its carrier.

private:
    void PutBack();

    Ref<ui::FrameBadgeBase> m_badge;
    Ref<BoneFollower> m_holder;  // The badge is its child.
    Ref<ClipPlayer> m_hop;
    std::vector<Ref<Puppet>> m_carriers;  // In the order of Carrier. An opponent has only the first.
    Inject<assets::BadgeSpriteMapping> m_badges;
};

}  // namespace game::events::riverrush
