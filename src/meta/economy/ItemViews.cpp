/*
 * Fills the view of one inventory item and launches the flying copy of a received one. Both take
 * their pictures from the injected sprite mapping, but only the view first converts the item
 * through the reward manager. The animator is registered behind its interface, so callers need not
 * know the class.
 */
#include "meta/economy/ItemViews.h"

#include "engine/core/Game.h"
#include "engine/scene/Assets.h"
#include "engine/text/RichText.h"
#include "engine/ui/Image.h"
#include "foundation/records/RewardItem.h"
#include "framework/ui/localisation/Localizer.h"
#include "meta/economy/DervelAutomationAnnotation.h"
#include "shared/assets/BadgeSpriteMapping.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IShop.h"
#include "shared/ui/floaters/RewardObjectFloater.h"
#include "shared/ui/floaters/RewardObjectFloaterTargeting.h"

namespace game::economy {

void InventoryItemView::Describe(Fields& f) { f("m_icon", m_icon)("m_amountText", m_amountText); }

void InventoryItemView::Setup(const records::InventoryItemStacked& item) {
    m_item = m_rewardManager->GetConvertedItem(item);
    if (!m_item) return Owner()->SetActive(false);
    // An avatar without a badge falls through to the ordinary sprite and count below.
    if (auto avatar = m_item->ItemType() == "Avatar" ? m_badges->GetPlayerBadge(m_item->itemID) : nullptr) {
        m_icon->SetSprite(avatar->sprite);
        return m_amountText->SetText("");
    }
    m_icon->SetSprite(m_spriteMapping->GetItemSprite(*m_item));
    auto count = std::to_string(m_item->count);
    // The count of unlimited lives is a duration, so 30 is shown as the localized text for 30
    // minutes and not as a bare number.
    bool inMinutes = m_item->itemID == records::InventoryStrings::UnlimitedLives;
    m_amountText->SetText(inMinutes ? ui::Localizer::Localize("GENERIC/minutes", {{"minutes", count}}) : count);
}

void ItemReceiveAnimator::AnimateItemReceive(const records::InventoryItemStacked& item,
                                             const Ref<Entity>& startingPoint, const Ref<Entity>& parentTo) {
    auto floater = Instantiate(Assets::Get<Entity>(ui::REWARD_FLIER_TEMPLATE), startingPoint);
    auto reward = New<records::RewardItem>(item);
    records::RewardForm form{m_spriteMapping->GetItemSprite(item), reward->amount, reward->itemType, reward->itemID};
    // The floater gets its content before it is activated, and its flight starts last.
    floater->Find<ui::RewardObjectFloater>()->Setup(form, /*showGoldenFrame=*/false, /*showAvatarText=*/false);
    floater->SetActive(true);
    // The target is looked for from the parent of parentTo, so parentTo must not be null.
    ui::RewardObjectFloaterTargeting::InitAndRun(floater, *reward, parentTo->Parent());
}

COMPONENT(InventoryItemView);
COMPONENT(DervelAutomationAnnotation);

static void InstallItemAnimator(Container& c) { c.Single<ItemReceiveAnimator, contracts::IItemReceiveAnimator>(); }

INSTALLER("App", InstallItemAnimator);

}  // namespace game::economy
