#include "events/kinds/rolling/QuestOfferPopup.h"

#include <fmt/format.h>

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Button.h"
#include "foundation/records/RewardItem.h"
#include "framework/data/StoredFields.h"
#include "framework/geometry/Bezier.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "platform/payments/OsprinBillingHandler.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/contracts/IBoughtBundleScreen.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/inventory/InventoryBase.h"

namespace game::events::rolling {

using ui::PopupHost;
using Source = records::InventoryItemBundleSourceType;

// --- The ship

void QuestOfferShip::Describe(Fields& f) { STORED(m_hatchlings, m_wake, m_shipSpeed); }

Task<> QuestOfferShip::SailTo(Vec2 place, CancelToken ct) {
    Vec2 way = place - Place();
    Owner()->SetLocalScale({way.x < 0 ? -1.0f : 1.0f, 1});
    m_wake->SetActive(true);
    audio::Core::PostEvent("event/questoffer23/sail");
    auto voyage = AnchoredMoveTo(Owner(), place, std::clamp(way.Length() / m_shipSpeed, 0.5f, 2.5f));
    voyage->SetEase(Ease::InOutQuad);
    co_await voyage->Done();
    ct.ThrowIfCancelled();
    m_wake->SetActive(false);
}

void QuestOfferShip::Play(const std::string& animation, bool loop) {
    for (auto& hatchling : m_hatchlings) hatchling->Set(animation, loop);
}

Task<> QuestOfferShip::HopOnToIsland(CancelToken ct) {
    Play("Jump_isle", /*loop=*/false);
    float length = m_hatchlings.empty() ? 0 : m_hatchlings.front()->Current()->Length();
    co_await Delay(length, ct);
}

void QuestOfferShip::Rest() { Play("Idle_boat", /*loop=*/true); }

void QuestOfferShip::Celebrate() { Play("Celebrating", /*loop=*/true); }

// --- The feast

void QuestOfferIAPBoughtPopup::Describe(Fields& f) {
    ShopIAPBoughtPopup::Describe(f);
    STORED(m_freeIsland, m_paidIsland);
}

void QuestOfferIAPBoughtPopup::SetIsland(bool isPaid) {
    m_freeIsland->SetActive(!isPaid);
    m_paidIsland->SetActive(isPaid);
}

// --- The popup

// It also ends the state of sailing if something fails on the way.
class QuestOfferPopup::Voyage {
public:
    explicit Voyage(Ref<QuestOfferPopup> popup) : m_popup(std::move(popup)) { m_popup->SetSailing(true); }

    Voyage(const Voyage&) = delete;

    ~Voyage() {
        if (m_popup) m_popup->SetSailing(false);
    }

private:
    Ref<QuestOfferPopup> m_popup;
};

void QuestOfferPopup::Describe(Fields& f) {
    RollingOfferPopup::Describe(f);
    STORED(m_dotTemplate, m_pier, m_finishLine, m_finalText, m_iapBoughtPopup, m_ship);
    STORED(m_eventCompletedLocalizationKey, m_offerYOffset, m_offerHorizontalPosition, m_finishLineOffset);
    STORED(m_numberOfDotsBetweenIsland);
}

void QuestOfferPopup::OnAwake() {
    RollingOfferPopup::OnAwake();
    audio::Core::PostEvent("event/questoffer23/amb");
}

void QuestOfferPopup::Close() {
    if (m_isSailing || IsDissappearing() || IsClosed()) return;
    RollingOfferPopup::Close();
    audio::Core::PostEvent("event/questoffer23/amb_stop");
}

void QuestOfferPopup::PurchaseOffer(int offerIndex) {
    if (!m_isSailing) RollingOfferPopup::PurchaseOffer(offerIndex);
}

void QuestOfferPopup::SetSailing(bool isSailing) {
    m_isSailing = m_preventClose = isSailing;
    m_closeButton->SetInteractable(!isSailing);
}

QuestOfferPopup::Parameters QuestOfferPopup::PurchaseDetails(const Offer& offer) const {
    float price = offer.isFree ? 0 : m_payments->BillingHandler()->GetUSDPrice(offer.productId);
    return {{"offer_type", "quest_offer"},
            {"offer_length_on_first_screen", std::to_string(IslandsOnScreen())},
            {"offer_price_usd", fmt::format("{}", price)}};
}

// --- The route

int QuestOfferPopup::IslandsOnScreen() const {
    return static_cast<int>(Json(m_chain->GetParameter("OffersShownAtOnce")).AsInt());
}

Vec2 QuestOfferPopup::IslandPlace(int index) const {
    return {SideOf(index) * m_offerHorizontalPosition, -m_offerYOffset - static_cast<float>(index) * m_spacing};
}

Vec2 QuestOfferPopup::Berth(int index) const {
    constexpr Vec2 FROM_ISLAND{-330, -70};  // On the side of the open sea.
    if (index < 0) return m_pier->Rect().AnchoredPosition() + Vec2(190, -50);
    if (index >= m_chain->Count()) return m_finishLine->Rect().AnchoredPosition();
    return IslandPlace(index) + Vec2(SideOf(index) * FROM_ISLAND.x, FROM_ISLAND.y);
}

void QuestOfferPopup::BuildCards() {
    float height = m_offerTemplate->Owner()->Rect().SizeDelta().y;
    float view = m_offerParent->Parent()->Rect().Size().y;
    int shown = std::min(IslandsOnScreen(), m_chain->Count());
    m_spacing = height + m_offerContainerPadding;
    if (shown > 0)
        m_spacing = std::clamp((view - m_offerYOffset / 2) / static_cast<float>(shown), height * 0.9f, height * 1.3f);
    for (int index = 0; index < m_chain->Count(); ++index)
        AddCard(index)->Owner()->Rect().SetAnchoredPosition(IslandPlace(index));
    m_finishLine->Rect().SetAnchoredPosition(IslandPlace(m_chain->Count()) * Vec2(0, 1) + Vec2(0, m_finishLineOffset));
    m_offerParent->Rect().SetSizeDelta(
        {m_offerParent->Rect().SizeDelta().x, -m_finishLine->Rect().AnchoredPosition().y + height});
    LayDots();
    m_ship->Owner()->SetLastSibling();
    ShowAtOnce();
}

void QuestOfferPopup::LayDots() {
    geometry::Bezier route;
    Vec3 down{0, -m_spacing * 0.45f, 0};
    route.AddNode(Vec3(m_pier->Rect().AnchoredPosition(), 0), {m_spacing * 0.4f, 0, 0});
    for (auto& card : m_cards) route.AddNode(Vec3(card->Owner()->Rect().AnchoredPosition(), 0), down);
    route.AddNode(Vec3(m_finishLine->Rect().AnchoredPosition(), 0), down);
    int count = m_numberOfDotsBetweenIsland * (m_chain->Count() + 1);
    for (int dot = 1; dot < count; ++dot) {
        auto point = route.GetPoint(static_cast<float>(dot) / static_cast<float>(count), /*loop=*/false);
        auto object = Instantiate(m_dotTemplate, m_offerParent);
        object->Rect().SetAnchoredPosition({point.x, point.y});
        object->SetFirstSibling();
    }
}

// The islands behind the ship leave the screen. A complete voyage shows its end.
float QuestOfferPopup::ScrollTarget() const {
    float most = std::max(0.0f, m_offerParent->Rect().Size().y - m_offerParent->Parent()->Rect().Size().y);
    constexpr float ROOM_FOR_SHIP = 130;
    float next = static_cast<float>(m_chain->LastUnlocked()) * m_spacing - ROOM_FOR_SHIP;
    return IsComplete() ? most : std::clamp(next, 0.0f, most);
}

void QuestOfferPopup::ShowAtOnce() {
    RollingOfferPopup::ShowAtOnce();
    m_offerParent->Rect().SetAnchoredPosition({0, ScrollTarget()});
    m_ship->SetPlace(Berth(IsComplete() ? m_chain->Count() : m_chain->LastClaimed()));
    m_ship->Rest();
    m_finalText->SetActive(false);
    if (IsComplete()) ShowEnd();
}

void QuestOfferPopup::ShowCards() {
    RollingOfferPopup::ShowCards();
    if (IsComplete()) m_descriptionText->SetText(m_eventCompletedLocalizationKey);
}

void QuestOfferPopup::ShowEnd() {
    m_ship->Celebrate();
    m_finalText->SetActive(true);
}

// --- Gifts

bool QuestOfferPopup::Sells(const std::string& productId) const {
    return m_chain && std::ranges::any_of(m_chain->offers,
                                          [&](auto& offer) { return !offer.isFree && offer.productId == productId; });
}

// While a bought gift waits, the ship has yet to sail to it.
bool QuestOfferPopup::CanRefresh() const {
    return !m_isSailing && RollingOfferPopup::CanRefresh() &&
           std::ranges::none_of(m_inventory->GetBundles(Source::IAP),
                                [this](auto& bundle) { return Sells(bundle->SourceData); });
}

void QuestOfferPopup::OnFreeGift(int offerIndex) {
    auto offer = m_chain->offers[offerIndex];
    SailToGift(offerIndex, GiftOf(offer), /*isPaid=*/false).Forget();
    m_operationManager->Flush();
}

Task<> QuestOfferPopup::Deliver(Ref<records::InventoryItemBundle> bundle) {
    RefreshEventData();
    if (auto chain = m_eventReference.As<OfferChainEvent>()) m_chain = chain;
    co_await SailToGift(std::max(m_chain->LastClaimed(), 0), m_rewardManager->CreateRewardFromBundle(*bundle),
                        /*isPaid=*/true);
}

Task<> QuestOfferPopup::SailToGift(int index, Ref<records::Reward> gift, bool isPaid) {
    {
        Voyage voyage{Ref(this)};
        ShowCard(index);
        co_await m_ship->SailTo(Berth(index), DestroyToken());
        co_await m_ship->HopOnToIsland(DestroyToken());
        auto feast = m_popupService->ShowFromBundle<QuestOfferIAPBoughtPopup>(m_iapBoughtPopup);
        feast->Setup(gift, {}, /*isFreeReward=*/true);
        feast->SetIsland(isPaid);
        co_await feast->OnClosed();
        DestroyToken().ThrowIfCancelled();
        m_ship->Rest();
    }
    if (auto offer = m_chain->OfferAt(index); offer && offer->isFree) OpenEnvelopes(offer->productId);
    RefreshOffers();
}

void QuestOfferPopup::ShowTaken() {
    if (IsComplete()) return SailHome().Forget();
    m_scrolling.Stop();
    m_scrolling = StartRoutine(ScrollOn());
}

Routine QuestOfferPopup::ScrollOn() {
    constexpr float SCROLL_SECONDS = 1;
    audio::Core::PostEvent("event/questoffer23/scrollview");
    AnchoredYTo(m_offerParent, ScrollTarget(), SCROLL_SECONDS)->SetEase(Ease::InOutQuad);
    co_await Seconds(SCROLL_SECONDS);
    ShowCards();
}

Task<> QuestOfferPopup::SailHome() {
    Voyage voyage{Ref(this)};
    ShowCards();
    AnchoredYTo(m_offerParent, ScrollTarget(), /*duration=*/1.5f)->SetEase(Ease::InOutQuad);
    co_await m_ship->SailTo(Berth(m_chain->Count()), DestroyToken());
    co_await m_ship->HopOnToIsland(DestroyToken());
    ShowEnd();
}

// --- What the store delivers

namespace {

// While the voyage is on the screen, the ship sails to what was bought. Otherwise the common popup offers it.
class BoughtOnVoyage : public Object, public contracts::IBoughtBundleScreen {
public:
    Task<bool> TryShow(Ref<records::InventoryItemBundle> bundle, CancelToken ct) override {
        auto find = [&]() -> Ref<QuestOfferPopup> {
            for (auto& open : PopupHost::GetVisiblePopups())
                if (auto popup = open.As<QuestOfferPopup>())
                    if (popup->Sells(bundle->SourceData) && !popup->IsDissappearing()) return popup;
            return nullptr;
        };
        if (!find()) co_return false;
        co_await NextFrame(ct);  // Whoever has sold it still looks for the bundle.
        auto popup = find();
        if (!popup) co_return false;
        try {
            co_await popup->Deliver(bundle);
        } catch (const CancelledError&) { LogInfo("The voyage to a bought gift was broken off."); }
        co_return true;
    }
};

void InstallBoughtOnVoyage(Container& c) { c.Single<BoughtOnVoyage, contracts::IBoughtBundleScreen>(); }

INSTALLER("App", InstallBoughtOnVoyage);

}  // namespace

COMPONENT(QuestOfferShip);
COMPONENT(QuestOfferIAPBoughtPopup);
COMPONENT(QuestOfferPopup);

}  // namespace game::events::rolling
