// A group of rewards that can fly to where the player keeps them. The template is ui/events/FlyingRewards.
//   m_carried->Show(items, /*most=*/7);   m_carried->Fly();
#pragma once
#include "engine/core/Container.h"
#include "engine/scene/Component.h"
#include "foundation/records/Items.h"
#include "shared/Forward.h"

namespace game::events {

class SeasonPassItemReward;

class FlyingRewards : public Component {
public:
    using Items = std::vector<records::InventoryItemStacked>;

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

}  // namespace game::events
