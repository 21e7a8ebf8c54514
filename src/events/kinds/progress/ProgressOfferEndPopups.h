// A ladder has ended, and its popup is open. One of these opens above it: ProgressOfferClaimProgressedPopup if coins of
// its buyer still wait, and ProgressOfferLastChangePopup if others have climbed far enough to buy it a last time.
#pragma once
#include "events/kinds/progress/ProgressOfferEvent.h"
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"

namespace game::events::progress {

class ProgressOfferEndPopup : public ui::Popup {
public:
    void Describe(Fields& f) override;

protected:
    void ShowReached(const ProgressOfferEvent& ladder);

private:
    Ref<RichText> m_totalCoinText;
    Ref<ui::LocalizedRichText> m_completedActionsText, m_text;
    Ref<ui::TimerAsync> m_timerAsync;
};

class ProgressOfferClaimProgressedPopup : public ProgressOfferEndPopup {
public:
    void Setup(const ProgressOfferEvent& ladder, Action<> onCloseCallback);
};

class ProgressOfferLastChangePopup : public ProgressOfferEndPopup {
public:
    void Describe(Fields& f) override;

    // A copy of the button is shown. The callback runs after the closing, with true if that was pressed.
    void Setup(const ProgressOfferEvent& ladder, const Ref<Entity>& buyButtonReference, Action<bool> onCloseCallback);

private:
    void Buy();

    Ref<Entity> m_purchaseBtnRoot;
    bool m_wantsToBuy = false;
};

}  // namespace game::events::progress
