// One of the three places of the photoshoot's shop. It shows a prop of a set, or the next prize of an endless track.
#pragma once
#include "engine/core/Delegate.h"
#include "events/framework/SinglePlayerEvent.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::events::photoshoot {

class PhotoshootSetItem : public runtime::SceneBehaviour {
public:
    struct Offer {
        int cost = 0, tokens = 0;
        bool isNew = false;
        Action<> buy{};  // It is empty while the set is locked.
    };

    void Describe(Fields& f) override;

    void SetValues(const Ref<Sprite>& icon, const Offer& offer, bool purchased, bool activated, Action<> activate);
    void SetValuesEndlessItem(const SinglePlayerEventReward& reward, const Offer& offer);

    // The icon flies to that place, and then calls back.
    void ShowPurchasingFlyer(Vec2 target, Action<> callback);

private:
    void ShowOffer(const Offer& offer, bool purchased);
    void ShowBackground(bool activated);
    void OnPurchaseClicked(const Offer& offer);
    void ShowNotEnoughTokensMessage();
    static Routine TextFloat(Ref<Entity> message, Ref<RichText> text);

    Ref<Entity> m_background, m_activatedBackground, m_activatedCheckmark, m_newAvailableIcon;
    Ref<Image> m_notOwned, m_icon;
    Ref<Button> m_purchaseButton, m_activationButton;
    Ref<RichText> m_costText;
    Ref<ui::RewardObjectFloater> m_floaterTemplate, m_endlessItem;
    float m_iconNotPurchasedYPosition = 0, m_iconPurchasedYPosition = 0;
    Ref<ui::LocalizedRichText> m_floatingTextContainer;
    Ref<Sprite> m_CanBuyButtonSprite, m_CantBuyButtonSprite;

    Inject<contracts::IShopSpriteMapping> m_shopSpriteMapping;
    Inject<contracts::IOsprinServices> m_platform;
};

}  // namespace game::events::photoshoot
