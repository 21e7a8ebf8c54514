// The offers of a pack of power-ups or pre-level boosters for coins. Whoever opens one makes the purchase:
//   auto offer = PopupHost::Show<OutOfPowerupsPopup>();   offer->Setup(product);   offer->Callback().Add(this,
//   &X::Buy);
#pragma once
#include "framework/ui/popups/CallbackPopups.h"
#include "shared/Forward.h"
#include "shared/contracts/ILevelPopups.h"

namespace game::hud {

class OutOfInventoryItemsPopupBase : public ui::ButtonCallbackPopup {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;

    void Setup(const parameters::IngameProduct& product);
    void OpenShop();

    std::string LandingScreen() const { return m_currentLandingScreen; }  // The shop opens on this tab.

protected:
    virtual void CustomSetup(const parameters::IngameProduct& product) = 0;

    Ref<ui::LocalizedRichText> m_amount;
    Ref<Image> m_icon;
    std::string m_currentLandingScreen = "level_powerup";

private:
    void UpdateCoinValue();

    Ref<ui::LocalizedRichText> m_price;
    Ref<RichText> m_coins;
    Ref<Button> m_coinInfoButton;
    Inject<inventory::InventoryBase> m_inventory;
    Inject<contracts::IServicePaymentActProvider> m_servicePaymentActProvider;
};

class OutOfPowerupsPopup : public OutOfInventoryItemsPopupBase {
public:
    void SetAmountVisible(bool visible);

protected:
    void CustomSetup(const parameters::IngameProduct& product) override;

private:
    Inject<contracts::IShopSpriteMapping> m_mapping;
};

class OutOfPreLevelBoostersPopup : public OutOfInventoryItemsPopupBase, public contracts::IOutOfPreLevelBoostersPopup {
public:
    void Setup(const parameters::IngameProduct& product) override { OutOfInventoryItemsPopupBase::Setup(product); }

    std::string LandingScreen() const override { return OutOfInventoryItemsPopupBase::LandingScreen(); }

    Actions<>& Callback() override { return ButtonCallbackPopup::Callback(); }

protected:
    void CustomSetup(const parameters::IngameProduct& product) override;

private:
    Inject<contracts::ICoreManager> m_coreManager;
    Inject<contracts::IBoosterSkinHandler> m_boosterSkinHandler;
};

}  // namespace game::hud
