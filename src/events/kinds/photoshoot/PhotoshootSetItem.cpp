#include "events/kinds/photoshoot/PhotoshootSetItem.h"

#include "engine/core/Game.h"
#include "engine/net/Network.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "foundation/records/Items.h"
#include "foundation/records/RewardDisplay.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/widgets/FloatingTextManager.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IShop.h"
#include "shared/ui/floaters/RewardObjectFloater.h"

namespace game::events::photoshoot {

void PhotoshootSetItem::Describe(Fields& f) {
    STORED(m_background, m_activatedBackground, m_activatedCheckmark, m_newAvailableIcon, m_notOwned, m_icon,
           m_purchaseButton, m_activationButton, m_costText, m_floaterTemplate, m_endlessItem);
    STORED(m_iconNotPurchasedYPosition, m_iconPurchasedYPosition, m_floatingTextContainer, m_CanBuyButtonSprite,
           m_CantBuyButtonSprite);
}

// --- what it shows

void PhotoshootSetItem::SetValues(const Ref<Sprite>& icon, const Offer& offer, bool purchased, bool activated,
                                  Action<> activate) {
    m_endlessItem->Owner()->SetActive(false);
    m_icon->Owner()->SetActive(true);
    m_icon->SetSprite(icon);
    auto& place = m_icon->Owner()->Rect();
    place.SetAnchoredPosition(
        {place.AnchoredPosition().x, purchased ? m_iconPurchasedYPosition : m_iconNotPurchasedYPosition});
    ShowBackground(activated);
    m_activationButton->OnClick().Clear();
    m_activationButton->OnClick().Add(std::move(activate));
    m_activationButton->SetInteractable(purchased);
    ShowOffer(offer, purchased);
}

void PhotoshootSetItem::SetValuesEndlessItem(const SinglePlayerEventReward& reward, const Offer& offer) {
    auto& item = reward.items.front();
    m_endlessItem->Setup({.sprite = m_shopSpriteMapping->GetItemSprite(item),
                          .amount = item.count,
                          .itemType = records::GetItemType(item),
                          .itemId = item.itemID},
                         /*showGoldenFrame=*/false, /*showAvatarText=*/false);
    m_endlessItem->Owner()->SetActive(true);
    m_icon->Owner()->SetActive(false);
    ShowBackground(/*activated=*/false);
    m_activationButton->OnClick().Clear();
    m_activationButton->SetInteractable(false);
    ShowOffer(offer, /*purchased=*/false);
}

void PhotoshootSetItem::ShowBackground(bool activated) {
    m_background->SetActive(!activated);
    m_activatedBackground->SetActive(activated);
    m_activatedCheckmark->SetActive(activated);
}

void PhotoshootSetItem::ShowOffer(const Offer& offer, bool purchased) {
    m_costText->SetText(std::to_string(offer.cost));
    m_newAvailableIcon->SetActive(offer.isNew);
    m_purchaseButton->OnClick().Clear();
    m_purchaseButton->OnClick().Add([self = Ref(this), offer] { self->OnPurchaseClicked(offer); });
    m_purchaseButton->Owner()->SetActive(!purchased);
    m_purchaseButton->SetInteractable(bool(offer.buy));
    m_notOwned->Owner()->SetActive(!purchased);
    m_notOwned->SetSprite(offer.tokens < offer.cost ? m_CantBuyButtonSprite : m_CanBuyButtonSprite);
}

// --- buying

void PhotoshootSetItem::OnPurchaseClicked(const Offer& offer) {
    if (m_platform->InternetReachability() == Reachability::None)
        return Signals::Send(ui::FloatingTextEvent{.messageKey = "ERRORS/serverConnectionRequired"});
    if (offer.tokens < offer.cost) return ShowNotEnoughTokensMessage();
    offer.buy();
}

void PhotoshootSetItem::ShowPurchasingFlyer(Vec2 target, Action<> callback) {
    bool isPrize = m_endlessItem->Owner()->IsActiveSelf();
    auto& shown = isPrize ? m_endlessItem->ItemImage() : m_icon;
    auto flyer = Instantiate(m_floaterTemplate, Owner());
    flyer->Owner()->SetPosition(shown->Owner()->Position());
    flyer->Owner()->SetActive(true);
    flyer->SetImage(shown->GetSprite());
    flyer->OverrideSpeedMultiplier(ui::RewardObjectFloater::FastSpeedMultiplier);
    if (isPrize) m_endlessItem->Owner()->SetActive(false);
    flyer->Init(target, std::move(callback), /*useRealtime=*/true);
    Owner()->SetLastSibling();  // It flies above the other places.
}

void PhotoshootSetItem::ShowNotEnoughTokensMessage() {
    auto message = m_floatingTextContainer->Owner();
    if (message->IsActiveSelf()) return;
    message->Rect().SetAnchoredPosition({});
    message->SetLocalScale(0);
    m_floatingTextContainer->SetTint(m_floatingTextContainer->Tint().WithAlpha(1));
    message->SetActive(true);
    StartRoutine(TextFloat(message, m_floatingTextContainer));
}

Routine PhotoshootSetItem::TextFloat(Ref<Entity> message, Ref<RichText> text) {
    constexpr float GROW = 0.2f, RISE = 0.35f, HEIGHT = 15, STAY = 1.25f, FADE = 0.2f;
    for (float time = 0; time < GROW; co_await Frames()) {
        time += Time::Delta();
        message->SetLocalScale(std::min(time / GROW, 1.0f));
    }
    for (float time = 0; time < STAY + FADE; co_await Frames()) {
        time += Time::Delta();
        message->Rect().SetAnchoredPosition({0, std::min(time / RISE, 1.0f) * HEIGHT});
        float left = std::clamp(1 - (time - STAY) / FADE, 0.0f, 1.0f);
        text->SetTint(text->Tint().WithAlpha(left));
        message->SetLocalScale(left);
    }
    message->SetActive(false);
}

COMPONENT(PhotoshootSetItem);

}  // namespace game::events::photoshoot
