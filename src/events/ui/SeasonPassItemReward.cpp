/*
 * Fills the view of one reward with the icon, amount and frame of the converted item. The
 * conversion comes first, and everything after it uses the result kept in Item. If the conversion
 * gives nothing, or a numbered avatar has no badge, the view destroys its object and leaves the
 * rest untouched.
 */
#include "events/ui/SeasonPassItemReward.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"
#include "engine/text/RichText.h"
#include "engine/ui/Image.h"
#include "foundation/records/Display.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IShop.h"
#include "shared/inventory/InventoryHelper.h"
#include "shared/ui/controls/EnvelopeInfoTapTarget.h"

namespace game::events {

using records::ItemType;

// Returns the first run of digits: "Avatar12_3" gives "12". If the digits reach the end of the
// text, the length is larger than what remains, and substr cuts it off there.
static std::string FirstNumberIn(const std::string& text) {
    constexpr const char* DIGITS = "0123456789";
    auto first = text.find_first_of(DIGITS);
    return first == std::string::npos ? "" : text.substr(first, text.find_first_not_of(DIGITS, first) - first);
}

void SeasonPassItemReward::Describe(Fields& f) {
    f("m_itemImg", m_itemImg)("m_amountTxt", m_amountTxt)("m_frame", m_frame);
}

void SeasonPassItemReward::SetupItemReward(const records::InventoryItemStacked& item,
                                           records::IBadgeSpriteMapping& badgeSpriteMapping,
                                           contracts::IShopSpriteMapping& shopSpriteMapping,
                                           contracts::IRewardManager& rewardManager) {
    Item = rewardManager.GetConvertedItem(item);
    if (!Item) return Destroy(Owner());

    Ref<records::BadgeData> badge;
    if (Item->ItemType() == "Avatar") {
        auto number = FirstNumberIn(Item->itemID);
        if (!number.empty()) badge = badgeSpriteMapping.GetPlayerBadge(number);
        // An avatar without a number is kept and gets its icon from the shop mapping.
        if (Item->itemID.empty() || (!number.empty() && !badge)) return Destroy(Owner());
    }

    ItemType type{};
    // An unknown type is still shown, but without an amount.
    bool known = TryParseEnum(Item->ItemType(), type);
    m_amountTxt->SetText(known ? inventory::InventoryHelper::GetItemCountText(type, Item->itemID, Item->count) : "");
    m_itemImg->SetSprite(badge && badge->sprite ? badge->sprite : shopSpriteMapping.GetItemSprite(*Item));
    if (m_frame) {
        m_frame->Owner()->SetActive(static_cast<bool>(badge));
        // If the mapping has no such frame, the image keeps the sprite that it has.
        if (auto frame = badge ? badgeSpriteMapping.GetFrame(badge->frame) : nullptr) m_frame->SetSprite(frame->sprite);
    }
    ui::EnvelopeInfoTapTarget::Apply(m_itemImg, Item->itemID, known && type == ItemType::Envelope);
}

COMPONENT(SeasonPassItemReward);

}  // namespace game::events
