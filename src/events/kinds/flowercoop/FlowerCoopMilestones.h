// How far a flower has grown: the bars of both screens, and the rewards that lie along the large one.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Container.h"
#include "engine/scene/Component.h"
#include "events/framework/SinglePlayerEvent.h"

namespace game::economy {
class InventoryItemView;
}

namespace game::events {
class FlowerCoopEvent;
}

namespace game::popups {
class RewardPreviewToolTip;
}

namespace game::events::flowercoop {

class FlowerCoopEventManager;
struct FlowerSlot;

class BaseFlowerCoopMilestoneBar : public Component {
public:
    void Describe(Fields& f) override;
    void Setup(const FlowerCoopEvent& ev, int slotIndex);  // Shows what the player has last seen.

    // The markers lie at equal distances, whatever their prices are. Before the last one, the bar never looks full.
    static float CalculateFillAmount(const std::vector<SinglePlayerEventReward>& rewards, int totalScore,
                                     float endBarOffset = 0.02f);

protected:
    struct Fill {
        float both = 0, partner = 0;  // The second is a part of the first.
    };

    static Fill FillOf(const FlowerCoopEvent& ev, int slotIndex, const FlowerSlot& slot);
    void Show(Fill fill);

    Fill m_shown;
    Inject<FlowerCoopEventManager> m_flowerCoopEventManager;

private:
    Ref<Image> m_playerFillBar, m_friendFillBar;
};

class FlowerCoopMainScreenMilestoneBar : public BaseFlowerCoopMilestoneBar {};

class FlowerCoopMilestoneReward : public Component {
public:
    void Describe(Fields& f) override;

    void Refresh(const FlowerCoopEvent& ev, int slotIndex, int rewardIndex);

private:
    enum class State { Locked, Reached, Claimed };

    void OnTap();
    Task<> AnimateRewardsAsync();

    Ref<Entity> m_chest, m_check;
    Ref<economy::InventoryItemView> m_inventoryItem;  // Its copies fly out of a chest.
    Ref<popups::RewardPreviewToolTip> m_toolTipTemplate;
    std::string m_milestoneTooltipKey;
    float m_tooltipAutoCloseTime = 2;

    State m_state = State::Locked;
    std::vector<records::InventoryItemStacked> m_items;
    int m_scoreMissing = 0;
    std::string m_friendName;
    Inject<FlowerCoopEventManager> m_flowerCoopEventManager;
    Inject<Container> m_diContainer;
};

class FlowerCoopMilestoneBar : public BaseFlowerCoopMilestoneBar {
public:
    void Describe(Fields& f) override;

    void Setup(const FlowerCoopEvent& ev, int slotIndex);      // Fills up from what the player has last seen.
    void RefreshUI(const FlowerCoopEvent& ev, int slotIndex);  // Also shows new claims.

private:
    std::vector<Ref<FlowerCoopMilestoneReward>> m_milestoneItems;  // In the order of the milestones.
    float m_fillAnimationDuration = 1;
    Ref<Tween> m_filling;
};

}  // namespace game::events::flowercoop
