// PrePurchasePopupModelBase: what is bought with coins, for the popup that has the player confirm it.
#pragma once
#include <string>

#include "engine/core/Delegate.h"

namespace game::bases {

class PrePurchasePopupModelBase : public Object {
public:
    PrePurchasePopupModelBase(Action<bool> onConfirmationEvent, std::string triggerPlace, double timeLeft)
        : TriggerPlace(std::move(triggerPlace)),
          TimeLeft(timeLeft),
          m_onConfirmationEvent(std::move(onConfirmationEvent)) {}

    const std::string TriggerPlace;  // It is for analytics.
    double TimeLeft;                 // In seconds. An offer with 0 does not end.

    void OnConfirmation(bool isConfirmed) const {
        if (m_onConfirmationEvent) m_onConfirmationEvent(isConfirmed);
    }

    virtual std::string PriceUIState() const = 0;  // They name the looks of the popup's two areas.
    virtual std::string RewardUIState() const = 0;
    virtual std::string PopupName() const = 0;  // It is for analytics.
    virtual std::string HeaderText() const = 0;

private:
    Action<bool> m_onConfirmationEvent;
};

}  // namespace game::bases
