// The bars of the kite festival: the way to the next chest, and the worth of a flight after each win in a row.
#pragma once
#include "events/kinds/kite/KiteFestivalEvent.h"
#include "events/ui/MilestoneProgressionBar.h"
#include "events/ui/ScrollableBarControl.h"
#include "foundation/records/RewardItem.h"
#include "shared/Forward.h"

namespace game::economy {
class ShopSpriteMapping;
}

namespace game::events {
class EventManager;
}

namespace game::events::kite {

// A chest of another size from the server becomes a small one.
records::ChestType ChestTypeOf(int visual);

struct KiteScoreBarModel {
    int InitialScore = 0, CurrentScore = 0;  // Scores inside a tier.
    int FirstTier = 0, LastTier = 0;         // The bar passes through these.
    std::optional<int> UnsubmittedScore;     // If it is set, the bar shows where a launch would lead.
    bool Animated = false;
    Action<> OnAnimationComplete;
};

class KiteScoreBarControl : public ui::ModelControlBase<KiteScoreBarModel> {
public:
    void Describe(Fields& f) override;

    Ref<Entity> ChestSource() const;  // Chests fly in from here.

protected:
    void OnModelUpdate(const Ref<KiteScoreBarModel>& model) override;

private:
    MilestoneProgressionBarModel::Reward ShowNextChest(int tier);
    void ShowRewardToolTip();

    Ref<Button> ChestTooltipButton;
    Ref<Image> m_chestImage;
    Ref<MilestoneProgressionBarControl> BarControl;
    std::vector<records::InventoryItemStacked> m_shownReward;
    Inject<EventManager> m_eventManager;
    Inject<economy::ShopSpriteMapping> m_shopSpriteMapping;
};

class KiteWinsBarLevelGroup : public Component {  // One step of the bar of wins.
public:
    void Describe(Fields& f) override;
    void Init(const std::string& milestoneText, const std::string& tierNumberText, bool isSelected);

private:
    Ref<RichText> m_milestoneScoreText, m_tierNumberText;
    Ref<ui::CompositeStateSwitcher> m_stateSwitcher;
};

struct KiteConsecutiveWinsBarModel {
    std::vector<WinsMilestone> Milestones;
    int CurrentTier = 0;  // The wins in a row.

    int SelectedIndex() const;
    int GetScrollPosition(int stepsBeforeIt) const;
};

class KiteConsecutiveWinsBarControl : public ScrollableBarControlBase<KiteConsecutiveWinsBarModel> {
public:
    void Describe(Fields& f) override;

    void OnAwake() override { SpringBackAfterDrags(); }

protected:
    void OnModelUpdate(const Ref<KiteConsecutiveWinsBarModel>& model) override;

private:
    Task<> ScrollAsync(int index, CancelToken ct);

    Ref<Entity> m_kiteWinsBarLevelGroup, m_levelGroupsHolder;
    int MaxIndexesToScroll = 2;  // So many steps stay in view before the present one.
    Inject<Container> m_diContainer;
};

}  // namespace game::events::kite
