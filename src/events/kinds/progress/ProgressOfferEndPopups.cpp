#include "events/kinds/progress/ProgressOfferEndPopups.h"

#include "engine/scene/RectTransform.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/ui/timers/TimerAsync.h"

namespace game::events::progress {

void ProgressOfferEndPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_totalCoinText, m_completedActionsText, m_text, m_timerAsync);
}

void ProgressOfferEndPopup::ShowReached(const ProgressOfferEvent& ladder) {
    m_totalCoinText->SetText(std::to_string(ladder.UnclaimedRewards()));
    m_text->SetArgument("coins", ladder.UnclaimedRewards());
    m_completedActionsText->SetArgument("amount", ladder.UnlockedTiersCount());
    m_timerAsync->SingleUpdate(0, /*showFinished=*/true);
}

void ProgressOfferClaimProgressedPopup::Setup(const ProgressOfferEvent& ladder, Action<> onCloseCallback) {
    ShowReached(ladder);
    OnCloseActions().push_back(std::move(onCloseCallback));
}

void ProgressOfferLastChangePopup::Describe(Fields& f) {
    ProgressOfferEndPopup::Describe(f);
    STORED(m_purchaseBtnRoot);
}

void ProgressOfferLastChangePopup::Setup(const ProgressOfferEvent& ladder, const Ref<Entity>& buyButtonReference,
                                         Action<bool> onCloseCallback) {
    ShowReached(ladder);
    auto button = Instantiate(buyButtonReference, m_purchaseBtnRoot);
    button->Rect().SetAnchoredPosition({0, 0});
    button->Find<Button>()->OnClick().Add(this, &ProgressOfferLastChangePopup::Buy);
    OnCloseActions().push_back([this, onCloseCallback] { onCloseCallback(m_wantsToBuy); });
}

void ProgressOfferLastChangePopup::Buy() {
    m_wantsToBuy = true;
    Close();
}

COMPONENT(ProgressOfferClaimProgressedPopup);
COMPONENT(ProgressOfferLastChangePopup);

}  // namespace game::events::progress
