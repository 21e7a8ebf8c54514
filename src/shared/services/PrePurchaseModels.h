// What the popup shows that has the player confirm a purchase with coins: one model for each thing that is sold so.
//   popups->Create(New<PreLevelBoosterModel>(confirmed, "out_of_power_ups", "Rusk", 1, "900", 0))
#pragma once
#include <optional>

#include "foundation/records/RewardDisplay.h"
#include "framework/ui/localisation/Localizer.h"
#include "shared/bases/PrePurchasePopupModelBase.h"

namespace game::services {

class CoinPurchaseModel : public bases::PrePurchasePopupModelBase {
public:
    using Header = std::optional<std::string>;  // No value means the usual one.

    std::string CoinPrice() const { return m_coinPrice; }

    std::string PriceUIState() const override { return "CoinPrice"; }

    std::string RewardUIState() const override { return m_rewardUIState; }

    std::string PopupName() const override { return "coin_spending_confirmation"; }

    std::string HeaderText() const override { return m_headerText; }

protected:
    CoinPurchaseModel(Action<bool> onConfirmationEvent, std::string triggerPlace, std::string coinPrice,
                      std::string rewardUIState, const Header& headerText, const char* usualHeader, double timeLeft = 0)
        : PrePurchasePopupModelBase(std::move(onConfirmationEvent), std::move(triggerPlace), timeLeft),
          m_coinPrice(std::move(coinPrice)),
          m_rewardUIState(std::move(rewardUIState)),
          m_headerText(headerText ? *headerText : ui::Localizer::Localize(usualHeader)) {}

private:
    std::string m_coinPrice, m_rewardUIState, m_headerText;
};

class PreLevelBoosterModel : public CoinPurchaseModel {
    static constexpr const char* HEADER = "QVMR_POPUPS/outOfPreLevelBoostersTitle";

public:
    PreLevelBoosterModel(Action<bool> onConfirmationEvent, std::string triggerPlace, std::string productId, int count,
                         std::string coinPrice, double timeLeft)
        : CoinPurchaseModel(std::move(onConfirmationEvent), std::move(triggerPlace), std::move(coinPrice), "RewardForm",
                            {}, HEADER, timeLeft),
          ProductId(std::move(productId)),
          Count(count) {}

    const std::string ProductId;
    const int Count;

    // In the language of the moment.
    std::string HeaderText() const override { return ui::Localizer::Localize(HEADER); }
};

class PrePurchaseExpertModeRetryModel : public CoinPurchaseModel {
public:
    PrePurchaseExpertModeRetryModel(Action<bool> onConfirmationEvent, std::string coinPrice)
        : CoinPurchaseModel(std::move(onConfirmationEvent), "expert_mode_retry", std::move(coinPrice), "SkipWait", {},
                            "SERVICE_PAYMENT_ACT/SkipTheWaitHeader") {}
};

class PrePurchaseRewardFormModel : public CoinPurchaseModel {
public:
    PrePurchaseRewardFormModel(Action<bool> onConfirmationEvent, std::string triggerPlace,
                               records::RewardForm rewardForm, std::string coinPrice, const Header& headerText,
                               double timeLeft)
        : CoinPurchaseModel(std::move(onConfirmationEvent), std::move(triggerPlace), std::move(coinPrice), "RewardForm",
                            headerText, "SERVICE_PAYMENT_ACT/PrePurchasePopupHeader", timeLeft),
          RewardForm(std::move(rewardForm)) {}

    const records::RewardForm RewardForm;
};

}  // namespace game::services
