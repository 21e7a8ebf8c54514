// A group of rewards on the heist's screens. They can fly to where the player keeps them.
//   m_carried->Show(map.GetRewardsCarried(score, NodeType::RewardChoice), /*most=*/7);   m_carried->Fly();
#pragma once
#include "engine/core/Container.h"
#include "engine/scene/Component.h"
#include "events/kinds/heist/NimbraHeistEvent.h"

namespace game::contracts {
class IRewardManager;
class IShopSpriteMapping;
}  // namespace game::contracts

namespace game::records {
class IBadgeSpriteMapping;
}

namespace game::events {
class SeasonPassItemReward;
}

namespace game::events::heist {

class HeistRewards : public Component {
public:
    void Describe(Fields& f) override;

    int Show(const Items& items, std::size_t most = SIZE_MAX);  // Replaces what it shows, and returns the number.
    // To where they are kept, or to the given place. Avatars and envelopes have screens of their own.
    void Fly(const Ref<Entity>& place = nullptr, float speed = 1);

private:
    Ref<SeasonPassItemReward> m_template;
    std::vector<Ref<SeasonPassItemReward>> m_views;
    Inject<contracts::IRewardManager> m_rewardManager;
    Inject<contracts::IShopSpriteMapping> m_shopSpriteMapping;
    Inject<records::IBadgeSpriteMapping> m_badgeSpriteMapping;
};

}  // namespace game::events::heist
