// PrePurchaseCoreModel: extra moves or power-ups that a player is about to buy inside a level.
#pragma once
#include "framework/ui/localisation/Localizer.h"
#include "shared/bases/PrePurchasePopupModelBase.h"
#include "shared/contracts/IShop.h"

namespace game::services {

class PrePurchaseCoreModel : public bases::PrePurchasePopupModelBase, public contracts::IPrePurchaseCoreModel {
public:
    using Header = std::optional<std::string>;  // nothing: the usual one
    PrePurchaseCoreModel(Action<bool> onConfirmationEvent, std::string coinPrice, int count, std::string triggerPlace,
                         const Header& headerText = {})
        : PrePurchaseCoreModel(std::move(onConfirmationEvent), std::move(coinPrice), "", count, std::move(triggerPlace),
                               "PlusMoves", headerText, "SERVICE_PAYMENT_ACT/PrePurchasePopupHeader") {}
    PrePurchaseCoreModel(Action<bool> onConfirmationEvent, std::string coinPrice, std::string powerUpItemIds, int count,
                         std::string triggerPlace, const Header& headerText = {})
        : PrePurchaseCoreModel(std::move(onConfirmationEvent), std::move(coinPrice), std::move(powerUpItemIds), count,
                               std::move(triggerPlace), "PowerUps", headerText, "QVMR_POPUPS/outOfPowerupsTitle") {}

    std::string CoinPrice() const override { return m_coinPrice; }
    std::string PowerUpProductId() const override { return m_powerUpProductId; }
    int Count() const override { return m_count; }
    std::string PriceUIState() const override { return "CoinPrice"; }
    std::string RewardUIState() const override { return m_rewardUIState; }
    std::string PopupName() const override { return "coin_spending_confirmation"; }
    std::string HeaderText() const override { return m_headerText; }

private:
    PrePurchaseCoreModel(Action<bool> onConfirmationEvent, std::string coinPrice, std::string powerUps, int count,
                         std::string triggerPlace, std::string rewardUIState, const Header& header,
                         const char* usualHeader)
        : PrePurchasePopupModelBase(std::move(onConfirmationEvent), std::move(triggerPlace), 0),
          m_coinPrice(std::move(coinPrice)),
          m_powerUpProductId(std::move(powerUps)),
          m_rewardUIState(std::move(rewardUIState)),
          m_headerText(header ? *header : ui::Localizer::Localize(usualHeader)),
          m_count(count) {}
    std::string m_coinPrice, m_powerUpProductId, m_rewardUIState, m_headerText;
    int m_count;
};

}  // namespace game::services
