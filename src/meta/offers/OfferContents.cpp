#include "meta/offers/OfferContents.h"

#include "engine/text/RichText.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "framework/data/StoredFields.h"
#include "meta/economy/ItemViews.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IShop.h"
#include "shared/inventory/InventoryHelper.h"
#include "shared/ui/controls/EnvelopeInfoTapTarget.h"
#include "shared/ui/controls/FrameBadgeBase.h"

namespace game::offers {

using inventory::InventoryHelper;
using records::ItemType;

void OfferContents::Describe(Fields& f) {
    STORED(m_coinsOnlyLayout, m_boostersOnlyLayout, m_boostersAndCoinsLayout, m_envelopeBundleLayout);
    STORED(m_coinAmountTexts, m_powerUpContainers, m_envelopeBundleItemTemplate);
}

void OfferContents::Show(const records::ShopProduct& product) {
    int coins = 0;
    m_items.clear();
    for (auto& item : product.Items()) {
        if (records::GetItemType(item) == ItemType::Currency)
            coins = item.count;
        else if (auto converted = m_rewardManager->GetConvertedItem(item))
            m_items.push_back(*converted);
    }
    bool showsEnvelopes = product.IsEnvelopeOnly() && m_envelopeBundleLayout;
    ChooseLayout(coins, showsEnvelopes);
    for (auto& text : m_coinAmountTexts) text->SetText(std::to_string(coins));
    if (showsEnvelopes) return SetEnvelopeItems();
    for (auto& container : m_powerUpContainers) SetPowerUps(container);
}

void OfferContents::ChooseLayout(int coins, bool envelopeOnly) {
    if (m_envelopeBundleLayout) m_envelopeBundleLayout->SetActive(envelopeOnly);
    m_coinsOnlyLayout->SetActive(!envelopeOnly && coins > 0 && !HasItems());
    m_boostersOnlyLayout->SetActive(!envelopeOnly && coins == 0 && HasItems());
    m_boostersAndCoinsLayout->SetActive(!envelopeOnly && coins > 0 && HasItems());
}

void OfferContents::SetEnvelopeItems() {
    if (!m_envelopeBundleItemTemplate) return LogError("[OfferPopup] m_envelopeBundleItemTemplate is not assigned.");
    for (auto& old : std::exchange(m_envelopesCreated, {})) Destroy(old);
    auto original = m_envelopeBundleItemTemplate->Owner();
    for (auto& item : m_items) {
        auto entry = m_envelopesCreated.emplace_back(Instantiate(original, original->Parent()));
        entry->SetActive(true);
        entry->Find<economy::InventoryItemView>()->Setup(item);
    }
    original->SetActive(false);
}

void OfferContents::SetPowerUps(const Ref<Entity>& container) {
    constexpr std::size_t FEW = 3;
    constexpr float FEW_SCALE = 1.35f, FEW_SPACING = 2.5f;
    bool few = m_items.size() <= FEW;
    std::size_t surplus = container->ChildCount() - std::min(container->ChildCount(), m_items.size());
    for (std::size_t i = 0; i < container->ChildCount(); ++i) {
        auto slot = container->Child(i);
        slot->SetActive(i >= surplus && FillSlot(*slot, m_items[i - surplus]));
        if (few) slot->SetLocalScale(FEW_SCALE);
    }
    if (auto grid = container->Find<GridLayout>(); grid && few) {
        auto settings = grid->Get();
        settings.count = 1;
        settings.spacing = settings.spacing * FEW_SPACING;
        grid->Set(settings);
    }
}

bool OfferContents::FillSlot(Entity& slot, const Item& item) {
    auto type = records::GetItemType(item);
    auto badge = slot.FindChild("Badge"), time = slot.FindChild("Time");
    auto frame = slot.FindInChildren<ui::FrameBadgeBase>(Include::Inactive);
    bool isAvatar = type == ItemType::Avatar;
    if (isAvatar ? !frame : !badge || !time) {
        LogError(isAvatar ? "Missing FrameBadge component for avatar item"
                          : "Missing object for badge or time or object name was changed");
        return false;
    }
    bool isTimed = type == ItemType::Timed || (type == ItemType::Progress && item.itemID == "UnlimitedLives");
    if (frame) frame->Owner()->SetActive(isAvatar);
    if (badge) badge->SetActive(!isAvatar && !isTimed);
    if (time) time->SetActive(isTimed);
    auto image = slot.Find<Image>();
    image->SetEnabled(!isAvatar);
    if (isAvatar) {
        frame->SetBadge(m_badgeSpriteMapping->GetPlayerBadge(item.itemID));
        return true;
    }
    image->SetSprite(m_spriteMapping->GetItemSprite(item));
    ui::EnvelopeInfoTapTarget::Apply(image, item.itemID, type == ItemType::Envelope);
    auto label = (isTimed ? time : badge)->FindInChildren<RichText>(Include::Inactive);
    label->SetText(isTimed ? InventoryHelper::GetItemCountText(item) : std::to_string(item.count));
    return true;
}

}  // namespace game::offers
