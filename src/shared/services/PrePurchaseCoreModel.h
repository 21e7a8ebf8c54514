// PrePurchaseCoreModel: extra moves or power-ups that a player is about to buy inside a level.
#pragma once
#include "shared/contracts/IShop.h"
#include "shared/services/PrePurchaseModels.h"

namespace game::services {

class PrePurchaseCoreModel : public CoinPurchaseModel, public contracts::IPrePurchaseCoreModel {
public:
    // Moves.
    PrePurchaseCoreModel(Action<bool> onConfirmationEvent, std::string coinPrice, int count, std::string triggerPlace,
                         const Header& headerText = {})
        : CoinPurchaseModel(std::move(onConfirmationEvent), std::move(triggerPlace), std::move(coinPrice), "PlusMoves",
                            headerText, "SERVICE_PAYMENT_ACT/PrePurchasePopupHeader"),
          m_count(count) {}

    // Power-ups.
    PrePurchaseCoreModel(Action<bool> onConfirmationEvent, std::string coinPrice, std::string powerUpItemIds, int count,
                         std::string triggerPlace, const Header& headerText = {})
        : CoinPurchaseModel(std::move(onConfirmationEvent), std::move(triggerPlace), std::move(coinPrice), "PowerUps",
                            headerText, "QVMR_POPUPS/outOfPowerupsTitle"),
          m_powerUpProductId(std::move(powerUpItemIds)),
          m_count(count) {}

    std::string CoinPrice() const override { return CoinPurchaseModel::CoinPrice(); }

    std::string PowerUpProductId() const override { return m_powerUpProductId; }  // It is empty for moves.

    int Count() const override { return m_count; }

private:
    std::string m_powerUpProductId;
    int m_count;
};

}  // namespace game::services
