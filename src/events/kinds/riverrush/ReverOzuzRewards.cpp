#include "events/kinds/riverrush/ReverOzuzRewards.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"
#include "engine/ui/Button.h"
#include "events/kinds/riverrush/ReverOzuzCoreEvent.h"
#include "events/ui/FlyingRewards.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/assets/BadgeSpriteMapping.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/ui/controls/FrameBadgeBase.h"
#include "shared/ui/tooltips/ToolTipKinds.h"

namespace game::events::riverrush {

using ui::PopupHost;

// --- one gift

void ReverOzuzRewardContainer::Describe(Fields& f) {
    STORED(m_items, m_button, m_selectedIcon, m_taken, m_takerBadge);
    f.Operation("ShowToolTip", this, &ReverOzuzRewardContainer::ShowToolTip);
}

void ReverOzuzRewardContainer::Setup(const Items& items, const std::optional<GiftTaker>& taker) {
    m_taker = taker;
    m_items->Show(items);
    m_items->Owner()->SetActive(!IsTaken());
    m_taken->SetActive(IsTaken());
    SetSelectedIcon(false);
    if (taker) m_takerBadge->SetBadge(m_badges->GetPlayerBadge(taker->avatar));
}

void ReverOzuzRewardContainer::SetSelectedIcon(bool isSelected) {
    if (m_selectedIcon) m_selectedIcon->SetActive(isSelected);
}

void ReverOzuzRewardContainer::ShowToolTip() {
    if (m_taker) {
        auto tip = PopupHost::ShowToolTip<AvatarAndText>("ReverOzuzTakenReward");
        if (!tip) return;
        tip->Setup(m_badges->GetPlayerBadge(m_taker->avatar), m_taker->name);
        tip->Owner()->SetPosition(Owner()->Position());
    } else if (auto tip = PopupHost::ShowToolTip<ui::EventInfoTooltip>("ReverOzuzAvailableReward")) {
        tip->SetLocalizationKey("EVENTS/RIVERRUSH/GiftIsLeft");
        tip->Owner()->SetPosition(Owner()->Position());
    }
}

void AvatarAndText::Describe(Fields& f) {
    ToolTip::Describe(f);
    STORED(m_playerBadge);
}

void AvatarAndText::Setup(const Ref<records::BadgeData>& badge, const std::string& name) {
    m_playerBadge->SetBadge(badge);
    Owner()->FindInChildren<ui::LocalizedRichText>()->SetArgument("name", name);
}

// --- the gifts of a river

void ReverOzuzRewards::Describe(Fields& f) { STORED(m_itemContainer, m_islandRewardsPositions, m_claimButton); }

void ReverOzuzRewards::Setup(const ReverOzuzEvent& evt, bool selectionMode) {
    for (auto& container : std::exchange(m_rewardContainers, {})) {
        container->Owner()->SetActive(false);
        Destroy(container->Owner());
    }
    m_itemContainer->Owner()->SetActive(false);
    auto& options = evt.Round().rewards;
    for (std::size_t i = 0; i < options.size(); ++i) {
        int gift = static_cast<int>(i);
        auto container =
            Instantiate(m_itemContainer, i < m_islandRewardsPositions.size() ? m_islandRewardsPositions[i]
                                                                             : m_itemContainer->Owner()->Parent());
        container->Owner()->SetActive(true);
        container->Setup(options[i], evt.TakerOf(gift));
        // A gift that somebody has taken cannot be selected.
        if (selectionMode && !container->IsTaken())
            container->SelectionButton()->OnClick().Add([this, gift] { Toggle(gift); });
        m_rewardContainers.push_back(container);
    }
    m_selectedRewardIndex = -1;
    if (selectionMode) RefreshClaimState();
}

void ReverOzuzRewards::Toggle(int index) {
    if (m_blockSelection) return;
    m_selectedRewardIndex = index == m_selectedRewardIndex ? -1 : index;
    RefreshClaimState();
}

void ReverOzuzRewards::RefreshClaimState() {
    m_claimButton->SetInteractable(m_selectedRewardIndex >= 0);
    for (int i = 0; i < std::ssize(m_rewardContainers); ++i)
        m_rewardContainers[static_cast<std::size_t>(i)]->SetSelectedIcon(i == m_selectedRewardIndex);
}

void ReverOzuzRewards::AnimateRewardFlyers() {
    if (m_selectedRewardIndex < 0) return;
    auto& selected = m_rewardContainers[static_cast<std::size_t>(m_selectedRewardIndex)];
    selected->SetSelectedIcon(false);
    selected->Rewards()->Fly();
}

// --- the choice

void ReverOzuzRewardSelectionPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_rewards, m_claimButton, m_loading, m_positionTitles);
    f.Operation("ClaimRewardClicked", this, &ReverOzuzRewardSelectionPopup::ClaimRewardClicked);
}

void ReverOzuzRewardSelectionPopup::Setup(const ReverOzuzEvent& evt) {
    m_eventId = evt.Id();
    m_bundleId = evt.GiftBundleId();
    m_rewards->Setup(evt, /*selectionMode=*/true);
    m_loading->SetActive(false);
    int title = std::min(evt.TakenGiftCount(), static_cast<int>(m_positionTitles.size()) - 1);
    for (int i = 0; i < std::ssize(m_positionTitles); ++i)
        m_positionTitles[static_cast<std::size_t>(i)]->SetActive(i == title);
}

void ReverOzuzRewardSelectionPopup::ClaimRewardClicked() {
    if (m_rewards->SelectedRewardIndex() < 0 || m_loading->IsActiveSelf()) return;
    m_rewards->BlockSelection();
    m_claimButton->SetActive(false);
    m_loading->SetActive(true);
    StartRoutine(Claim());
}

// Somebody may have been faster, or an earlier claim whose answer was lost may have succeeded. So only the gift counts.
Routine ReverOzuzRewardSelectionPopup::Claim() {
    CancelSource timeout;
    timeout.CancelAfter(ClaimRewardTimeoutSeconds);
    int gift = m_rewards->SelectedRewardIndex();
    auto claim = m_manager->ClaimRewardBundle(m_eventId, gift, timeout.Token());
    co_await Until([claim] { return claim.IsDone(); });
    m_answer = m_rewardManager->GetExistingRewardBundle(m_bundleId) ? Answer::Won : Answer::Failed;
    if (m_answer == Answer::Won) m_coreEvent->SendEventActionAnalytics(m_eventId, "choose_reward", gift);
}

void ReverOzuzRewardSelectionPopup::AnimateRewardsFlying() {
    m_loading->SetActive(false);
    m_rewards->AnimateRewardFlyers();
}

COMPONENT(ReverOzuzRewardContainer);
COMPONENT(ReverOzuzRewards);
COMPONENT(ReverOzuzRewardSelectionPopup);
COMPONENT(AvatarAndText);

}  // namespace game::events::riverrush
