/*
 * Builds the shop's list of tiles once, one product after another, and from then on only shows,
 * hides and reorders them. OnEnabled waits for the initialization and starts BuildProductItems,
 * which turns each product into a Listing and that into a single tile or a linked pair. The
 * entities live in m_items under their product ids, beside those that extensions register. KeysOf
 * decides which keys count at the moment, and ShowShopItems and UpdateItemsOrder apply that to the
 * entities, the banners and the coin grid. A tap on a tile leads through OnBuyButtonClicked to
 * TryPurchase.
 */
#include "meta/shop/ShopView.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/scene/Assets.h"
#include "engine/scene/RectTransform.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/Layout.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/localisation/Localizer.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/shop/PrePurchasePopup.h"
#include "meta/shop/ShopManager.h"
#include "platform/attribution/AttributionSignals.h"
#include "shared/analytics/AnalyticsManager.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/IRewardPopups.h"
#include "shared/contracts/IShop.h"
#include "shared/contracts/ISocial.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/controls/MetaNavigationState.h"

namespace game::shop {
namespace {

using contracts::MetaScreenChangedSignal;
using records::ShopProduct;
using runtime::Show;
using ui::MetaNavigationState;
using ui::PopupHost;
using enum ShopView::ShopSortingType;

constexpr float MORE_OFFERS_WIDTH_BESIDE_CLUB = 390;
constexpr float POP_IN_SECONDS = 0.25f, POP_IN_STAGGER_SECONDS = 0.03f;

// The item starts at 85% of its size, and the ease carries it slightly past full size before it
// settles.
void PopIn(const Ref<Entity>& item, float delay) {
    ScaleTo(item, 1, POP_IN_SECONDS)->SetFrom({0.85f, 0.85f})->SetEase(Ease::OutBack)->SetDelay(delay);
}

bool IsSpecial(const ShopProduct& product) { return product.name.find("SHOP/COIN_PACK/bundle_1") != std::string::npos; }

bool IsTimed(const ShopProduct& product) {
    return std::ranges::count(product.bundleItems, records::InventoryStrings::UnlimitedLives,
                              &records::BundleItem::itemID) > 0;
}

}  // namespace

void ShopView::ShopTemplateSet::Describe(Fields& f) {
    f("bigShopObject", bigShopObject)("bigTimedShopObject", bigTimedShopObject)("smallShopObject", smallShopObject);
    f("mediumShopObject", mediumShopObject)("smallShopObjectGrid", smallShopObjectGrid);
    f("smallDoubleShopObject", smallDoubleShopObject)("bigDoubleShopObject", bigDoubleShopObject);
    f("coinsGrid", coinsGrid)("offersBanner", offersBanner)("bundlesBanner", bundlesBanner)("coinsBanner", coinsBanner);
}

void ShopView::SpecialButtonSet::Describe(Fields& f) {
    f("moreOffersButton", moreOffersButton)("halvexButton", halvexButton);
}

void ShopView::Describe(Fields& f) {
    ShopViewBase::Describe(f);
    f("m_highlightBundleArea", m_highlightBundleArea)("m_templatesParent", m_templatesParent);
    f("m_emptyMessage", m_emptyMessage);
    f("m_oldTemplates", m_oldTemplates)("m_newTemplates", m_newTemplates);
    f("m_oldSpecialButtons", m_oldSpecialButtons)("m_newSpecialButtons", m_newSpecialButtons);
    f("m_popularLocalizationKey", m_popularLocalizationKey)("m_bestValueLocalizationKey", m_bestValueLocalizationKey);
    f.Operation("OnMoreOffers", this, &ShopView::OnMoreOffers);
}

// --- What the configuration chooses

const ShopView::ShopTemplateSet& ShopView::Templates() const {
    // SpecialButtons follows the same parameter, so the tiles and the buttons come from the same
    // set.
    return m_gameParameters->UseNewShop() ? m_newTemplates : m_oldTemplates;
}

const ShopView::SpecialButtonSet& ShopView::SpecialButtons() const {
    return m_gameParameters->UseNewShop() ? m_newSpecialButtons : m_oldSpecialButtons;
}

// The tiles stay when an album begins or ends, so this decides each time anew which of them are shown.
std::vector<std::string> ShopView::KeysOf(ShopSortingType type) const {
    auto order = m_manager->ShopOrderConfig();
    // Without highlighted bundles the truncated list is the same as the full one, so the shop does
    // not open empty.
    bool isShortened = type == Truncated && !order->HighlightedBundles().empty();
    auto keys = isShortened ? order->HighlightedBundles() : order->VisibleBundles();
    std::erase_if(keys, [this](const std::string& key) {
        auto product = m_manager->GetProduct(key);
        // A key without a product stays in the list, because an extension may have registered a
        // tile under it.
        return product && !m_offerManager->IsEnvelopeOfferAllowed(*product);
    });
    return keys;
}

bool ShopView::IsGridInUse() const {
    // Both templates are needed, since the grid and the tiles inside it are made separately.
    // Otherwise coin packs are placed directly in the list.
    return m_gameParameters->UseGridInShop() && !Templates().smallShopObjectGrid.empty() &&
           !Templates().coinsGrid.empty();
}

bool ShopView::IsDirectIAPEnabled() const {
    int requiredLevel = m_gameParameters->Data()->DirectIAPRequiredSagaLevel;
    // A required level of 0 switches the feature off. With 20, it starts at level 20 and not at
    // 19.
    return requiredLevel > 0 && m_coreProgress->CurrentSagaLevel() >= requiredLevel;
}

// --- Opening and closing

void ShopView::OnEnabled() {
    // Each opening may report itself once, so the mark is taken back here.
    m_shopOpenSent = false;
    if (m_templatesParent) m_templatesParent->SetActive(false);
    SetSpecialButtons();
    // The built tiles outlive closing, so a later opening only announces itself and builds
    // nothing.
    if (m_productListBuilt) {
        OnShopInitialized();
    } else {
        // The button stays away while the list is incomplete. ShowShopItems brings it back at the
        // end of the build.
        SetMoreOffersVisible(/*visible=*/false);
        WaitForInitialization({this, &ShopView::Build}, /*showSpinner=*/true);
    }
    Signals::Connect<MetaScreenChangedSignal>(this, &ShopView::OnMetaScreenChanged);
}

void ShopView::OnDisabled() {
    Signals::Disconnect<MetaScreenChangedSignal>(this, &ShopView::OnMetaScreenChanged);
    // The pager hides the page at once when it jumps, and its signal then comes too late.
    if (m_productListBuilt && !m_shopPopup && m_manager) ShowShopItems(Truncated);
}

void ShopView::Build() { StartRoutine(BuildProductItems()); }

// This runs at each opening with a finished list, not only after the build, so extensions must
// expect repeated calls. Until m_initialized is set, OnMetaScreenChanged ignores its signals.
void ShopView::OnShopInitialized() {
    TrySendShopOpenAnalytics();
    Signals::Send<attribution::ShopOpenedEvent>();
    for (auto& extension : m_diContainer->ResolveAll<IShopViewExtension>()) extension->OnShopInitialized(this);
    m_initialized = true;
}

void ShopView::TrySendShopOpenAnalytics() {
    // On the home screen the page can be enabled while another screen is in front. The mark then
    // stays unset, and the signal for the shop screen sends the event later.
    if (m_shopOpenSent || (!m_shopPopup && !MetaNavigationState::IsOnShopScreen())) return;
    m_shopOpenSent = true;
    m_analyticsManager->SendAnalyticsEvent("shop_open", {{"landing_screen", LandingScreen()}});
}

void ShopView::OnMetaScreenChanged(const MetaScreenChangedSignal& signal) {
    if (!m_initialized) return;
    if (signal.MetaScreenIndex == Bits(MetaNavigationState::ScreenType::Shop)) return TrySendShopOpenAnalytics();
    // The player is on another screen now, so the next visit counts as a new opening and begins
    // with the truncated list.
    m_shopOpenSent = false;
    ShowShopItems(Truncated);
    Layout::Rebuild(Owner());
}

void ShopView::CloseShop() {
    if (!m_shopPopup) return;
    auto bought = PopupHost::GetOpenedPopup<contracts::IShopIAPBoughtPopup>();
    if (!bought) return m_shopPopup->Close();
    // The shop closes only after the popup about the purchase. Its own popup may be gone by then,
    // so the callback tests it again.
    bought->OnCloseActions().push_back([popup = m_shopPopup] {
        if (popup) popup->Close();
    });
}

// --- The buttons below the list

void ShopView::SetSpecialButtons() {
    // Both sets are hidden first, so that nothing of the unused set remains visible.
    for (auto* buttons : {&m_oldSpecialButtons, &m_newSpecialButtons}) {
        Show(buttons->moreOffersButton, /*visible=*/false);
        Show(buttons->halvexButton, /*visible=*/false);
    }
    // The names are bound in the order of the fields in SpecialButtonSet, so reordering those
    // would swap the buttons here.
    auto& [moreOffers, club] = SpecialButtons();
    bool hasClub = club && m_corvaneAccountController->IsHalvexShopButtonEnabled();
    Show(moreOffers, /*visible=*/true);
    Show(club, hasClub);
    if (!hasClub) return;
    auto& rect = moreOffers->Owner()->Rect();
    // Only the width changes, to leave room for the club button; the height is kept.
    rect.SetSize({MORE_OFFERS_WIDTH_BESIDE_CLUB, rect.Size().y});
}

void ShopView::SetMoreOffersVisible(bool visible) {
    auto holder = SpecialButtons().moreOffersButton->Owner()->Parent();
    if (visible) {
        // The holder enters the list only when it is shown, which the build does at its end.
        // ClearItems empties the list at the start and would otherwise remove the button too.
        holder->SetParent(m_highlightBundleArea, Keep::Local);
        holder->SetLastSibling();
    }
    holder->SetActive(visible);
}

void ShopView::OnMoreOffers() {
    ShowShopItems(Full);
    // The tiles appear one after another, at 0, 0.03 and 0.06 seconds and so on. The exchange
    // hands out the old delay and stores the next one, and a key without a tile uses up none.
    float delay = 0;
    for (auto& key : KeysOf(Full))
        if (auto item = m_items.Get(key)) PopIn(item, std::exchange(delay, delay + POP_IN_STAGGER_SECONDS));
}

// --- Showing and ordering

void ShopView::ShowShopItems(ShopSortingType type) {
    auto keys = KeysOf(type);
    // This goes through all registered items, not just the keys, so that those outside the list
    // are hidden.
    for (auto& [key, item] : m_items)
        if (item) item->SetActive(std::ranges::count(keys, key) > 0);
    UpdateItemsOrder(type);
    SetMoreOffersVisible(type == Truncated && !m_items.Empty());
}

// Each banner goes before the first item of its group, and the grid goes where its first coin pack belongs. A banner
// without items stays hidden.
void ShopView::UpdateItemsOrder(ShopSortingType type) {
    // Being active marks a row as already placed, which is why all rows are switched off before
    // the loop. The row's own state is tested, as a hidden parent says nothing about it.
    auto placeOnce = [](const Ref<Entity>& row) {
        if (!row || row->IsActiveSelf()) return;
        row->SetActive(true);
        row->SetLastSibling();
    };
    for (auto& row : {m_offersBanner, m_bundlesBanner, m_coinsBanner, m_coinsGrid})
        if (row) row->SetActive(false);

    // Moving each item to the end in turn leaves them in the order of the keys. An offer followed
    // by two coin packs in the grid gives: offers banner, offer, coins banner, grid.
    for (auto& key : KeysOf(type)) {
        auto item = m_items.Get(key);
        if (!item) continue;
        placeOnce(BannerOf(key));
        if (item->Parent() == m_coinsGrid) placeOnce(m_coinsGrid);
        // This sorts within the item's own parent, so a coin pack moves inside the grid and not in
        // the list.
        item->SetLastSibling();
    }
    // The tiles have just moved behind the button, so it has to go to the end again.
    SpecialButtons().moreOffersButton->Owner()->Parent()->SetLastSibling();
    if (m_coinsGrid) Layout::Rebuild(m_coinsGrid);  // The list needs the grid's new height.
    Layout::Mark(m_highlightBundleArea);
}

Ref<Entity> ShopView::BannerOf(const std::string& key) const {
    if (m_manager->GetProductCategory(key) == "coins") return m_coinsBanner;
    auto product = m_manager->GetProduct(key);
    // A key without a product belongs to a tile from an extension, and these count as offers.
    bool isOffer = !product || IsSpecial(*product);
    // If AddBannerFor made no offers banner, special bundles stand under the bundles banner.
    return isOffer && m_offersBanner ? m_offersBanner : m_bundlesBanner;
}

// --- Building the tiles

// One tile is built in each frame, because all of them together take longer than a frame may.
Routine ShopView::BuildProductItems() {
    ClearItems();  // A page that was hidden halfway starts again.
    for (auto& extension : m_diContainer->ResolveAll<IShopViewExtension>()) extension->OnBuildingShop(this);
    auto products = m_manager->GetShopProductsVisible();
    for (std::size_t i = 0; i < products.size(); ++i) {
        // Skipping a null must not shift the index, since GetBaseProduct looks up the base at the
        // same position.
        if (!products[i]) continue;
        AddProduct(products[i], GetBaseProduct(i));
        co_await Frames(1);
    }
    // This is set only after the last tile. If the page is hidden before that, the next OnEnabled
    // builds again.
    m_productListBuilt = true;
    m_emptyMessage->SetActive(m_items.Empty());
    ShowShopItems(Truncated);
    OnShopInitialized();
}

void ShopView::ClearItems() {
    m_highlightBundleArea->ClearChildren();
    m_items = {};
    // The banners and the grid were children of the cleared area. Without the reset, AddBannerFor
    // and CreateTile would take them for existing and create no new ones.
    m_coinsGrid = m_offersBanner = m_bundlesBanner = m_coinsBanner = nullptr;
}

Ref<Entity> ShopView::Create(const std::string& templatePath, const Ref<Entity>& parent) {
    return Instantiate(Assets::Get<Entity>(templatePath), parent, m_diContainer);
}

void ShopView::AddProduct(const Ref<ShopProduct>& product, const Ref<ShopProduct>& baseProduct) {
    auto& id = product->productId;
    if (product->HasInvalidEnvelopeConfig())
        return LogError("[ShopView] Product '" + id +
                        "' has more than one distinct envelope tier and will not be shown.");
    Listing listing{product, baseProduct};
    if (id == m_manager->GetBestValueProductName()) listing.tagLocalizationKey = m_bestValueLocalizationKey;
    // A product that is both the best value and popular gets the popular tag, because this line
    // comes second.
    if (id == m_manager->GetPopularProductName()) listing.tagLocalizationKey = m_popularLocalizationKey;
    // An id that already has an entry, from an earlier product or an extension, gets no second
    // tile.
    auto item = m_items.Contains(id) ? nullptr : CreateBundleItem(listing);
    if (item) {
        item->SetName(id);
        RegisterItem(id, item);
        // Tiles outside the truncated list are built too, but stay hidden until the full list is
        // asked for.
        item->SetActive(std::ranges::count(KeysOf(Truncated), id) > 0);
        PopIn(item, /*delay=*/0);
    }
    // This runs even without a new tile: CreateBundleItem may have added a banner before it gave
    // up, and a banner without items has to be hidden.
    UpdateItemsOrder(Truncated);
}

Ref<ShopProduct> ShopView::GetBaseProduct(std::size_t index) const {
    // The list runs parallel to the visible bundles. A shorter list or an empty entry means that
    // the product has no base.
    auto& ids = m_manager->ShopOrderConfig()->LinkedBaseBundles();
    if (index >= ids.size() || ids[index].empty()) return nullptr;
    auto base = m_manager->GetProduct(ids[index]);
    if (!base)
        LogError("Shop product with ID " + ids[index] +
                 " used in ShopOrderConfig BaseBundles not found in the ShopConfig.");
    return base;
}

Ref<Entity> ShopView::CreateBundleItem(Listing listing) {
    auto &product = listing.product, &base = listing.baseProduct;
    // Until direct purchases are enabled, the base product is sold in place of the linked one.
    // AddProduct still registers the tile under the linked product's id, which is the key that
    // KeysOf returns. The listing is passed by value, so the exchange does not reach the caller.
    if (base && !IsDirectIAPEnabled()) product = std::exchange(base, nullptr);
    if (product->bundleItems.empty()) return nullptr;

    listing.iap = m_payments->GetProduct(product->productId);
    auto baseIap = base ? m_payments->GetProduct(base->productId) : nullptr;
    // Both halves have to be in the catalog; a missing base gives up the whole tile.
    if (!listing.iap || (base && !baseIap)) {
        LogError(listing.iap ? "Could not find base item in Osprin catalog: " + base->productId
                             : "Could not find item in Osprin catalog: " + product->productId);
        return nullptr;
    }
    listing.isFastSpringProduct = m_payments->IsFastSpringProduct(product->productId);
    listing.isBundleItem = product->bundleItems.size() > 1;
    listing.isSpecialItem = IsSpecial(*product);

    AddBannerFor(listing);
    // Single items with a base always become a pair, bundles only if the configuration says so.
    // Otherwise a bundle gets one tile, whose listing keeps the base for the bonus.
    if (base && (!listing.isBundleItem || m_manager->ShopOrderConfig()->ShowLinkedBaseBundles()))
        return CreateLinkedPair(listing, baseIap);
    // A FastSpring product without a base has nothing to fall back on, so it gets no tile while
    // direct purchases are off.
    return listing.isFastSpringProduct && !IsDirectIAPEnabled() ? nullptr : CreateTile(listing);
}

void ShopView::AddBannerFor(const Listing& listing) {
    auto add = [this](Ref<Entity>& banner, const std::string& original) {
        if (!banner && !original.empty()) banner = Create(original, m_highlightBundleArea);
    };
    // The offers banner is created only while there is no bundles banner. A special bundle that
    // follows an ordinary one therefore joins the bundles.
    if (!listing.isBundleItem)
        add(m_coinsBanner, Templates().coinsBanner);
    else if (!listing.isSpecialItem)
        add(m_bundlesBanner, Templates().bundlesBanner);
    else if (!m_bundlesBanner)
        add(m_offersBanner, Templates().offersBanner);
}

Ref<Entity> ShopView::CreateLinkedPair(const Listing& listing, const Product& baseIap) {
    auto &id = listing.product->productId, &baseId = listing.baseProduct->productId;
    // A pair needs the FastSpring product as the linked one and a product of the other kind as its
    // base. Any other combination is logged and gets no tile.
    if (!listing.isFastSpringProduct) {
        LogError("Product " + id + " is expected to be a FastSpring product as it's linked to base product " + baseId +
                 ".");
        return nullptr;
    }
    if (m_payments->IsFastSpringProduct(baseId)) {
        LogError("Linked base product " + baseId +
                 " is expected to NOT be a FastSpring product. It's linked to FastSpring product " + id + ".");
        return nullptr;
    }
    auto& original = listing.isBundleItem ? Templates().bigDoubleShopObject : Templates().smallDoubleShopObject;
    auto pair = Create(original, m_highlightBundleArea)->Find<DoubleShopObject>();
    // This half gets no base and no tag, so the bonus and the tag appear only on the other one.
    SetupTile(*pair->ShopObjectBase, {.product = listing.baseProduct,
                                      .iap = baseIap,
                                      .isBundleItem = listing.isBundleItem,
                                      .isSpecialItem = listing.isSpecialItem});
    SetupTile(*pair->ShopObject, listing);
    // The pair is registered as one entity, so both halves are shown, hidden and moved together.
    return pair->Owner();
}

Ref<Entity> ShopView::CreateTile(const Listing& listing) {
    auto& templates = Templates();
    auto parent = m_highlightBundleArea;
    auto original = templates.smallShopObject;
    if (listing.isBundleItem) {
        original = IsTimed(*listing.product) ? templates.bigTimedShopObject : templates.bigShopObject;
    } else if (listing.product->IsEnvelopeOnly()) {
        // A set without a medium template uses the grid's small tile, though the tile is still
        // placed directly in the list.
        original = templates.mediumShopObject.empty() ? templates.smallShopObjectGrid : templates.mediumShopObject;
    } else if (IsGridInUse()) {
        if (!m_coinsGrid) m_coinsGrid = Create(templates.coinsGrid, m_highlightBundleArea);
        // UpdateItemsOrder recognizes the grid's tiles by this parent.
        parent = m_coinsGrid;
        original = templates.smallShopObjectGrid;
    }
    auto tile = Create(original, parent)->Find<ShopObject>();
    SetupTile(*tile, listing);
    return tile->Owner();
}

void ShopView::SetupTile(ShopObject& tile, const Listing& listing) {
    tile.Setup(listing);
    // The listener holds its own references to the product and the purchase, because the listing
    // ends with the build.
    tile.SetupButtonListener([self = Ref<ShopView>(this), product = listing.product, iap = listing.iap] {
        self->OnBuyButtonClicked(product, iap);
    });
}

// --- Buying

void ShopView::OnBuyButtonClicked(const Ref<ShopProduct>& product, const Product& iap) {
    // Both callbacks share this one flag. With a copy of its own, onReturn would never see what
    // onOpen wrote.
    auto hasLeftForWeb = New<bool>(false);
    auto onOpen = [self = Ref<ShopView>(this), name = iap->GetName(), hasLeftForWeb] {
        if (!self) return;
        *hasLeftForWeb = self->m_payments->IsFastSpringProduct(name);
        audio::Core::PostEvent("ui/ui_buyshop", self->Owner());
    };
    // This holds the analytics and not the view, so the event is sent even if the shop is gone by
    // then. The landing screen is read now, at the tap.
    auto onReturn = [analytics = Ref<analytics::AnalyticsManager>(m_analyticsManager), name = iap->GetName(),
                     place = LandingScreen(), hasLeftForWeb](bool) {
        // Only a purchase that opened the web store has a return to report.
        if (!*hasLeftForWeb) return;
        analytics->SendAnalyticsEvent("app_focus_change", {{"type", "recover"},
                                                           {"landing_screen", place},
                                                           {"external_url_name", "DirectIAP"},
                                                           {"action", name},
                                                           {"external_url", ""}});
    };
    TryPurchase({.product = iap,
                 .confirmation = ConfirmShopProduct(product->productId, "shop", product->name),
                 .openCallback = onOpen,
                 .closedCallback = onReturn});
}

COMPONENT(ShopView);

}  // namespace game::shop
