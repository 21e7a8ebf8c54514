// The marker of a reward at one tier of a bar with several tiers. The template is ui/events/TierRewardMarker.
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Component.h"
#include "foundation/records/Items.h"

namespace game::events {

class RewardButton;

class MultiTierProgressBarReward : public Component {
public:
    void Describe(Fields& f) override;

    void Setup(bool isCollected, const std::string& text,
               const std::vector<records::InventoryItemStacked>& rewardItems);
    void Collect();

private:
    Ref<Entity> m_rewardIcon;
    Ref<RichText> m_text;
    Ref<RewardButton> m_rewardButton;
};

}  // namespace game::events
