/*
 * Shows won items and hands them over at a tap. Show stores both callbacks and sets m_isWaiting;
 * Take clears it, claims, launches the items and later hides the panel.
 */
#include "events/ui/PrizePanel.h"

#include "audio/Core.h"
#include "engine/text/RichText.h"
#include "engine/tween/ClipPlayer.h"
#include "foundation/records/ItemSums.h"
#include "shared/contracts/signals/FrozenCoinCount.h"
#include "shared/parameters/StoredFields.h"

namespace game::events {

void PrizePanel::Describe(Fields& f) {
    STORED(m_title, m_items, m_button);
    f.Operation("Take", this, &PrizePanel::Take);
}

void PrizePanel::Show(const Items& items, const std::string& title, Action<> claim, Action<> onTaken) {
    m_claim = std::move(claim);
    m_onTaken = std::move(onTaken);
    m_isWaiting = true;
    Items sums;
    AddItems(sums, items);
    Owner()->SetActive(true);
    m_title->SetText(title);
    m_button->SetActive(true);
    m_items->Show(sums);
    audio::Core::PostEvent("ui/purchaseflow/rewards/show");
}

void PrizePanel::Take() {
    constexpr float FLIGHT_SECONDS = 1.2f;
    // Clearing the flag here lets the claim run once for each Show, even after a double tap.
    if (!std::exchange(m_isWaiting, false)) return;
    audio::Core::PostEvent("ui/ui_reward_claim");
    {
        contracts::FrozenCoinCount frozen;  // The coins count when they arrive.
        std::exchange(m_claim, {})();
        m_items->Fly();
    }
    m_button->SetActive(false);
    Find<ClipPlayer>()->Play("Leave");
    // The wait is a fixed time and doesn't follow the items. The callback is moved out before it
    // runs, so it may call Show again.
    CallAfter(
        FLIGHT_SECONDS,
        [this] {
            Owner()->SetActive(false);
            std::exchange(m_onTaken, {})();
        },
        Owner());
}

COMPONENT(PrizePanel);

}  // namespace game::events
