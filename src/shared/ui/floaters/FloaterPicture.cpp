// What a flying reward shows: an item with its amount, an avatar or a chest.
#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/ui/Image.h"
#include "foundation/records/Display.h"
#include "foundation/records/RewardDisplay.h"
#include "framework/runtime/Showing.h"
#include "shared/inventory/InventoryHelper.h"
#include "shared/ui/controls/EnvelopeInfoTapTarget.h"
#include "shared/ui/controls/FrameBadgeBase.h"
#include "shared/ui/floaters/RewardObjectFloater.h"

namespace game::ui {

using runtime::Show;

void RewardObjectFloater::Setup(const records::RewardForm& rewardItem, bool showGoldenFrame, bool showAvatarText) {
    using records::ItemType;
    bool isAvatar = rewardItem.itemType == ItemType::Avatar;
    if (isAvatar) {
        auto badge = m_badgeSpriteMapping ? m_badgeSpriteMapping->GetPlayerBadge(rewardItem.itemId) : nullptr;
        if (badge && m_frameBadge) {
            Show(m_frameBadge, true);
            m_frameBadge->SetBadge(badge);
        }
        Show(m_image, false);
        HideItemCountText();
    } else {
        Show(m_frameBadge, false);
        Show(m_image, true);
        SetImage(rewardItem.sprite);
    }
    if (auto frame = Find<Image>(); showGoldenFrame && m_goldFrameSprite && frame) frame->SetSprite(m_goldFrameSprite);
    if (showAvatarText || !isAvatar)
        SetItemCountText(
            inventory::InventoryHelper::GetItemCountText(rewardItem.itemType, rewardItem.itemId, rewardItem.amount));
    EnvelopeInfoTapTarget::Apply(m_image, rewardItem.itemId, rewardItem.itemType == ItemType::Envelope);
}

void RewardObjectFloater::SetupChestImage(const Ref<Sprite>& chest) {
    HideItemCountText();
    Show(m_frameBadge, false);
    Show(m_image, true);
    SetImage(chest);
}

void RewardObjectFloater::SetImage(const Ref<Sprite>& sprite) {
    if (m_image) m_image->SetSprite(sprite);
}

void RewardObjectFloater::SetItemCountText(const std::string& text) {
    if (m_amountText) m_amountText->SetText(text);
    Show(m_amountText, true);
}

void RewardObjectFloater::HideItemCountText() { Show(m_amountText, false); }

void RewardObjectFloater::ShowInFlight(const std::string& itemText) {
    if (m_background) m_background->SetEnabled(false);
    EnvelopeInfoTapTarget::Remove(m_image);
    if (itemText.empty())
        HideItemCountText();
    else
        SetItemCountText(itemText);
}

}  // namespace game::ui
