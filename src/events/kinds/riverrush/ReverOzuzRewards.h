// The gifts of a river, on its island and in the popup where the player chooses one.
#pragma once
#include "events/kinds/riverrush/ReverOzuzEvent.h"
#include "framework/ui/popups/Popup.h"
#include "framework/ui/widgets/ToolTip.h"
#include "shared/Forward.h"

namespace game::events {
class FlyingRewards;
}

namespace game::events::riverrush {

class ReverOzuzCoreEvent;

class ReverOzuzRewardContainer : public Component {  // One gift. The avatar of who has taken it lies on top.
public:
    void Describe(Fields& f) override;
    void Setup(const Items& items, const std::optional<GiftTaker>& taker);
    void SetSelectedIcon(bool isSelected);

    bool IsTaken() const { return m_taker.has_value(); }

    const Ref<Button>& SelectionButton() const { return m_button; }

    const Ref<FlyingRewards>& Rewards() const { return m_items; }

private:
    void ShowToolTip();

    Ref<FlyingRewards> m_items;
    Ref<Button> m_button;
    Ref<Entity> m_selectedIcon, m_taken;
    Ref<ui::FrameBadgeBase> m_takerBadge;
    std::optional<GiftTaker> m_taker;
    Inject<assets::BadgeSpriteMapping> m_badges;
};

class ReverOzuzRewards : public Component {
public:
    void Describe(Fields& f) override;

    void Setup(const ReverOzuzEvent& evt, bool selectionMode);
    void AnimateRewardFlyers();  // The selected gift flies to where the player keeps it.

    int SelectedRewardIndex() const { return m_selectedRewardIndex; }  // It is -1 for none.

    void BlockSelection() { m_blockSelection = true; }

private:
    void Toggle(int index);
    void RefreshClaimState();

    Ref<ReverOzuzRewardContainer> m_itemContainer;      // The template.
    std::vector<Ref<Entity>> m_islandRewardsPositions;  // The gifts beyond these lie in the object itself.
    Ref<Button> m_claimButton;
    std::vector<Ref<ReverOzuzRewardContainer>> m_rewardContainers;
    int m_selectedRewardIndex = -1;
    bool m_blockSelection = false;
};

class ReverOzuzRewardSelectionPopup : public ui::Popup {
public:
    static constexpr float ClaimRewardTimeoutSeconds = 30;

    enum class Answer { None, Won, Failed };

    void Describe(Fields& f) override;
    void Setup(const ReverOzuzEvent& evt);

    Answer GetAnswer() const { return m_answer; }

    void AnimateRewardsFlying();

    void BackButtonPress() override {}

private:
    void ClaimRewardClicked();
    Routine Claim();

    Ref<ReverOzuzRewards> m_rewards;
    Ref<Entity> m_claimButton, m_loading;
    std::vector<Ref<Entity>> m_positionTitles;  // For the first at the top, the second and so on.
    std::string m_eventId, m_bundleId;
    Answer m_answer = Answer::None;
    Inject<ReverOzuzEventManager> m_manager;
    Inject<ReverOzuzCoreEvent> m_coreEvent;
    Inject<contracts::IRewardManager> m_rewardManager;
};

class AvatarAndText : public ui::ToolTip {  // Tells who has taken a gift.
public:
    void Describe(Fields& f) override;
    void Setup(const Ref<records::BadgeData>& badge, const std::string& name);

private:
    Ref<ui::FrameBadgeBase> m_playerBadge;
};

}  // namespace game::events::riverrush
