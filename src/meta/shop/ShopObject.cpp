/*
 * Fills a shop tile from a Listing: its layout states, title, price, tag and items, and then the
 * impression event. The items of the product are dealt out one by one to the envelope control, the
 * coin fields, the timed label or a new copy of the item template. Counted labels are kept with
 * their items in m_counts, which ShowTexts reads both at the end of Setup and after a language
 * change. Setup only adds to that list and to the rows, so it expects a newly created tile. The
 * static functions compare a product with its base and yield the bonus texts.
 */
#include "meta/shop/ShopObject.h"

#include <fmt/format.h>

#include "engine/core/Game.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "meta/economy/ShopSpriteMapping.h"
#include "platform/payments/OsprinBillingHandler.h"
#include "shared/analytics/AnalyticsManager.h"
#include "shared/inventory/InventoryHelper.h"
#include "shared/ui/controls/EnvelopeInfoTapTarget.h"

namespace game::shop {
namespace {

using records::BundleItem;
using records::InventoryStrings;
using records::ItemType;

// An item that is absent counts as 0, so callers need no separate case for it. If an id occurs
// twice, the first entry decides.
int AmountIn(const records::ShopProduct& product, const std::string& itemId) {
    auto found = std::ranges::find(product.bundleItems, itemId, &BundleItem::itemID);
    return found == product.bundleItems.end() ? 0 : found->amount;
}

std::string CountText(const BundleItem& item) {
    return inventory::InventoryHelper::GetItemCountText(item.type, item.itemID, item.amount);
}

// A product with a single envelope entry gets "NoEnvelope", because "EnvelopesOnly" needs at least
// two entries.
const char* EnvelopeStateOf(const records::ShopProduct& product) {
    if (product.ContainsEnvelopeAndOtherItems()) return "EnvelopeAndGold";
    return product.IsEnvelopeOnly() && product.bundleItems.size() > 1 ? "EnvelopesOnly" : "NoEnvelope";
}

}  // namespace

void EnvelopeBundleItemControl::Describe(Fields& f) { f("m_icon", m_icon)("m_quantity", m_quantity); }

void EnvelopeBundleItemControl::Setup(const Ref<Sprite>& icon, int quantity, const std::string& envelopeItemId) {
    Owner()->SetActive(true);
    m_icon->SetSprite(icon);
    m_quantity->SetText(fmt::format("x{}", quantity));
    ui::EnvelopeInfoTapTarget::Apply(m_icon, envelopeItemId, /*isEnvelope=*/!envelopeItemId.empty());
}

void ShopObject::Describe(Fields& f) {
    f("m_button", m_button)("m_title", m_title)("m_tag", m_tag)("m_price", m_price)("m_coinIcon", m_coinIcon);
    f("m_coinAmount", m_coinAmount)("m_coinBonusAmount", m_coinBonusAmount)("m_timedAmount", m_timedAmount);
    f("m_itemName", m_itemName)("m_forceOldCoinStackSprites", m_forceOldCoinStackSprites);
    f("m_envelopeBundleItemControl", m_envelopeBundleItemControl)("m_shopItemTemplate", m_shopItemTemplate);
    f("m_stateSwitcher", m_stateSwitcher)("m_envelopeStateSwitcher", m_envelopeStateSwitcher);
}

void ShopObject::OnAwake() {
    // A language change before Setup does no harm: m_counts and m_envelopeId are still empty, so
    // ShowTexts writes nothing.
    OnDestroyDisposables.Add(ui::Localizer::Instance()->OnLocalizationChanged().Add(this, &ShopObject::ShowTexts));
}

// The product must not be null, but iap may be, which leaves the price empty. A product without a
// name keeps the title of the template.
void ShopObject::Setup(const Listing& listing) {
    SetupLayout(listing);
    if (m_title && !listing.product->name.empty()) m_title->SetKey(listing.product->name);
    if (m_price) m_price->SetText(listing.iap ? listing.iap->GetPriceString() : "");
    SetupTag(listing.tagLocalizationKey);
    SetupBundleItems(listing);
    if (auto iap = listing.iap.As<payments::BillingProductWrapper>())
        m_analyticsManager->SendImpressionEvent(payments::OsprinBillingHandler::RecommendationOf(*iap->Product()));
}

void ShopObject::SetupButtonListener(Action<> action) {
    // Without this, a second call would add its action to the first, and one tap would run both.
    m_button->OnClick().Clear();
    m_button->OnClick().Add(std::move(action));
}

void ShopObject::SetupLayout(const Listing& listing) {
    // The special look needs both flags, and the FastSpring state goes before it.
    bool isSpecial = listing.isBundleItem && listing.isSpecialItem;
    if (m_stateSwitcher)
        m_stateSwitcher->ChangeState(listing.isFastSpringProduct ? "FastSpring" : isSpecial ? "Special" : "Normal");
    if (m_envelopeStateSwitcher) m_envelopeStateSwitcher->ChangeState(EnvelopeStateOf(*listing.product));
}

void ShopObject::SetupTag(const std::string& key) {
    if (!m_tag) return;
    // The parent is switched and not only the label, so that whatever surrounds the text
    // disappears with it.
    m_tag->Owner()->Parent()->SetActive(!key.empty());
    if (!key.empty()) m_tag->SetKey(key);
}

// --- The items

void ShopObject::SetupBundleItems(const Listing& listing) {
    auto& product = *listing.product;
    auto bonusItems = GetBonusItems(product, listing.baseProduct);
    // If this is false, envelopes fall through to CreateShopItem and become rows like other items.
    bool hasOwnEnvelopePlace = product.bundleItems.size() == 1 || product.ContainsEnvelopeAndOtherItems();
    for (auto& item : product.bundleItems) {
        // The order of the cases matters. Coins never become a row, even in a tile without coin
        // fields, while unlimited lives do become one if the tile has no timed label.
        if (item.type == ItemType::Envelope && hasOwnEnvelopePlace)
            SetupEnvelope(item);
        else if (item.itemID == InventoryStrings::CurrencyHardCoin)
            SetCoins(listing, item);
        else if (item.itemID == InventoryStrings::UnlimitedLives && m_timedAmount)
            m_counts.emplace_back(m_timedAmount, item);
        else
            CreateShopItem(item, bonusItems);
    }
    // The copies were activated one by one, so hiding their template leaves them visible.
    if (m_shopItemTemplate) m_shopItemTemplate->SetActive(false);
    // The loop has only collected labels and the envelope id; their texts are written here.
    ShowTexts();
}

void ShopObject::SetCoins(const Listing& listing, const BundleItem& coins) {
    if (m_coinBonusAmount) {
        int base = listing.baseProduct ? AmountIn(*listing.baseProduct, coins.itemID) : 0;
        // A percentage needs a base to divide by, so a base of 0 switches to the absolute form.
        // From 200 to 250 coins the texts are "+50" and "+25%".
        bool isAbsolute = listing.product->showCoinBonusAsAbsoluteValue || base == 0;
        auto bonus = isAbsolute ? BonusAmountText(base, coins.amount) : BonusAmountPercentageText(base, coins.amount);
        m_coinBonusAmount->SetText(bonus);
        // Without a base product the text would be the whole amount, such as "+250", so it is
        // hidden. A base product that merely lacks coins does show it.
        m_coinBonusAmount->Owner()->Parent()->SetActive(listing.baseProduct && !bonus.empty());
    }
    if (m_coinAmount) m_coinAmount->SetText(CountText(coins));
    if (!m_coinIcon) return;
    m_coinIcon->SetSprite(m_shopSpriteMapping->GetCoinStackSprite(coins.amount, m_forceOldCoinStackSprites));
    m_coinIcon->Owner()->SetActive(true);
}

void ShopObject::CreateShopItem(const BundleItem& item, const Items& bonusItems) {
    if (!m_shopItemTemplate) return;
    auto entry = Instantiate(m_shopItemTemplate, m_shopItemTemplate->Parent(), m_diContainer);
    entry->SetActive(true);
    // Only the pair is stored here; ShowTexts fills the label.
    m_counts.emplace_back(entry->FindInChildren<RichText>(), item);
    auto icon = entry->FindInChildren<Image>();
    icon->SetSprite(m_shopSpriteMapping->GetItemSprite(item.Stacked()));

    bool isEnvelope = item.type == ItemType::Envelope;
    bool isBonus = std::ranges::count(bonusItems, item.itemID, &BundleItem::itemID) > 0;
    ui::EnvelopeInfoTapTarget::Apply(icon, item.itemID, isEnvelope);
    // The envelope look wins over the bonus look, so an envelope that is also a bonus is not
    // marked as one.
    if (auto looks = entry->Find<ui::CompositeStateSwitcher>())
        looks->ChangeState(isEnvelope ? "Envelope" : isBonus ? "Bonus" : "Normal");
}

void ShopObject::SetupEnvelope(const BundleItem& item) {
    if (!m_envelopeBundleItemControl) return;
    m_envelopeBundleItemControl->Setup(m_shopSpriteMapping->GetItemSprite(item.Stacked()), item.amount, item.itemID);
    // The id is kept only if the control exists. While it is empty, ShowTexts leaves m_itemName
    // alone.
    m_envelopeId = item.itemID;
}

// These labels put several texts together, so they are filled anew when the player changes the language.
void ShopObject::ShowTexts() {
    using ui::Localizer;
    for (auto& [label, item] : m_counts) label->SetText(CountText(item));
    if (!m_itemName || m_envelopeId.empty()) return;
    auto name = Localizer::Localize("EVENTS/NIMBRA_ALBUM_GENERIC/EnvelopeItemName");
    // The name of the envelope takes the place of the first "{0}", which is 3 characters long. A
    // translation without it is shown as it is.
    if (auto at = name.find("{0}"); at != std::string::npos)
        name.replace(at, 3, Localizer::Localize("EVENTS/NIMBRA_ALBUM_GENERIC/" + m_envelopeId));
    m_itemName->SetText(name);
}

// --- The comparison with the base product

std::string ShopObject::BonusAmountText(int baseAmount, int amount) {
    return amount < 1 || baseAmount >= amount ? "" : fmt::format("+{}", amount - baseAmount);
}

std::string ShopObject::BonusAmountPercentageText(int baseAmount, int amount) {
    // A base below 1 is turned away before the division.
    if (baseAmount < 1 || baseAmount >= amount) return "";
    // The conversion comes before the division, as whole numbers would lose the fraction. From 8
    // to 9 this gives 12.5, which becomes "+12%".
    float percent = static_cast<float>(amount - baseAmount) / static_cast<float>(baseAmount) * 100;
    return fmt::format("+{}%", std::lrint(percent));  // Halves are rounded to the even neighbour.
}

ShopObject::Items ShopObject::GetBonusItems(const Product& product, const Ref<Product>& baseProduct) {
    if (!baseProduct) return {};
    // Items that the base has more of are only logged. They change neither the result nor the
    // tile.
    if (auto missing = ItemsDiff(*baseProduct, product); !missing.empty())
        LogError("Missing items in product " + product.productId + " vs " + baseProduct->productId + ": " +
                 AmountsDiffText(missing, product, /*showCompareAmountFirst=*/true));
    return ItemsDiff(product, *baseProduct);
}

// The remaining items keep their full amount from a, not the difference: 5 against 3 stays 5, and
// 5 against 5 drops out.
ShopObject::Items ShopObject::ItemsDiff(const Product& a, const Product& b) {
    auto items = a.bundleItems;
    std::erase_if(items, [&](auto& item) { return AmountIn(b, item.itemID) >= item.amount; });
    return items;
}

std::string ShopObject::AmountsDiffText(const Items& items, const Product& compareProduct,
                                        bool showCompareAmountFirst) {
    std::string text;
    for (auto& item : items) {
        int first = item.amount, second = AmountIn(compareProduct, item.itemID);
        // With 1 in the compared product and 3 in the item, the text is "id 1/3" after the swap
        // and "id 3/1" without it.
        if (showCompareAmountFirst) std::swap(first, second);
        text += fmt::format("{}{} {}/{}", text.empty() ? "" : ", ", item.itemID, first, second);
    }
    return text;
}

COMPONENT(EnvelopeBundleItemControl);
COMPONENT(ShopObject);
COMPONENT(DoubleShopObject);

}  // namespace game::shop
