/*
 * Fills a progress bar in unscaled time, closes itself when the time is up, and reports from
 * OnDestroyed whether it got that far.
 */
#include "platform/ads/TestAdCard.h"

#include "engine/core/Game.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/ui/controls/ProgressBar.h"

namespace game::ads {

Ref<TestAdCard> TestAdCard::Play(Action<bool> onEnded) {
    auto card = ui::PopupHost::Show<TestAdCard>();
    // With no card onEnded is not called, so the caller has to report the end.
    if (!card) return nullptr;
    card->m_onEnded = std::move(onEnded);
    card->m_progress->SetFillAmount(0);
    ui::PopupHost::KeepPopupOnFront(card);
    return card;
}

void TestAdCard::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_progress, m_seconds);
}

void TestAdCard::OnFrame() {
    // Without this check, frames during the closing would call Close again.
    if (!m_onEnded || IsDissappearing() || IsClosed()) return;
    m_elapsed += Time::UnscaledDelta();
    m_progress->SetFillAmount(m_elapsed / m_seconds);
    if (m_elapsed >= m_seconds) Close();
}

// The close actions would not do here, because closing all popups for a new login skips them.
void TestAdCard::OnDestroyed() {
    Popup::OnDestroyed();
    // The action is emptied before it runs, so it cannot run twice. Closed after 1.5 of 2 seconds,
    // it passes false.
    if (auto onEnded = std::exchange(m_onEnded, {})) onEnded(m_elapsed >= m_seconds);
}

COMPONENT(TestAdCard);

}  // namespace game::ads
