#include "events/ui/EventBanner.h"

#include "engine/core/Game.h"
#include "engine/ui/Image.h"
#include "events/framework/EventInMemoryCache.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/ui/popups/NoticePopups.h"
#include "shared/ui/timers/EventTimer.h"
#include "shared/ui/tooltips/ToolTipKinds.h"

namespace game::events {

using ui::PopupHost;

void EventBanner::Describe(Fields& f) {
    STORED(m_useScoreFlyers, m_showTokenLost, m_highlightFirstTime, m_rewardObjectTemplate, m_eventTimer);
    f.Operation("OnInfoButtonClicked", this, &EventBanner::OnInfoButtonClicked);
}

void EventBanner::OnEnabled() {
    Signals::Connect<BannerContainerClosedEvent>(this, &EventBanner::UpdateLastShownScore);
}

void EventBanner::OnDisabled() {
    Signals::Disconnect<BannerContainerClosedEvent>(this, &EventBanner::UpdateLastShownScore);
}

void EventBanner::OnFrame() {
    m_timerUpdate += Time::Delta();
    if (m_timerUpdate < 1) return;
    m_timerUpdate = 0;
    if (auto ev = m_eventTimer ? Event() : nullptr)
        m_eventTimer->UpdateTimer(m_eventManager->GetTimeLeft(ev), /*animateClock=*/true, /*showFinished=*/false);
}

int EventBanner::CurrentScore() { return Event() ? Event()->score : -1; }

bool EventBanner::HasInfoBeenShown() { return m_eventManager->HasEventInfoBeenShown(Event()); }

void EventBanner::UpdateLastShownScore() {
    auto ev = Event();
    auto configuration = ev ? m_eventConfigurationProvider->Find(*ev) : nullptr;
    if (configuration && configuration->OnGoingPopupType() == contracts::EventPopupType::EventInfoPopup)
        m_eventInMemoryCache->SetLastShownValues(ev->Id(), ev->score, ev->position);
}

void EventBanner::ShowToolTip(const Ref<events::Event>& ev, std::optional<Vec2> position) {
    auto configuration = ev ? m_eventConfigurationProvider->Find(*ev) : nullptr;
    std::string key = configuration ? configuration->GetEventTooltipLocalization().Value : "";
    auto toolTip = key.empty() ? nullptr : PopupHost::ShowToolTip<ui::EventInfoTooltip>("eventInfo");
    if (!toolTip) return;
    toolTip->SetLocalizationKey(key);
    if (position) toolTip->Owner()->SetPosition(*position);
}

// --- BannerHighlightPopup

void BannerHighlightPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_container, m_shade);
}

void BannerHighlightPopup::OnDisabled() {
    Popup::OnDisabled();
    StopAllRoutines();
}

Routine BannerHighlightPopup::FadeShade(float from, float to) {
    constexpr float SECONDS = 0.25f, DARKEST = 0.5f;
    for (float progress = 0; progress < 1 && m_shade; co_await Frames()) {
        progress = std::min(1.0f, progress + Time::Delta() / SECONDS);
        m_shade->SetTint({0, 0, 0, DARKEST * Lerp(from, to, progress)});
    }
}

Routine BannerHighlightPopup::Highlight(Ref<Entity> tf, bool blockInput) {
    if (blockInput) {
        m_keepBlockerActive = PopupHost::IsOpen<ui::InputBlockerPopup>();
        m_blockerPopup = PopupHost::GetOpenedPopup<ui::InputBlockerPopup>(/*showIfNotOpen=*/true);
        m_blockerPopup->SetBlockingActive(true);
    }
    m_transform = tf;
    m_originalParent = tf->Parent();
    m_originalSiblingIndex = tf->SiblingIndex();
    tf->SetParent(m_container);
    co_await FadeShade(0, 1);
}

Routine BannerHighlightPopup::RemoveHighlight() {
    co_await FadeShade(1, 0);
    if (m_transform && m_originalParent) {
        m_transform->SetParent(m_originalParent);
        m_transform->SetSiblingIndex(m_originalSiblingIndex);
    }
    if (m_blockerPopup && m_keepBlockerActive) m_blockerPopup->SetBlockingActive(false);
    if (m_blockerPopup && !m_keepBlockerActive) m_blockerPopup->CloseImmediate();
    CloseImmediate();
}

COMPONENT(BannerHighlightPopup);

}  // namespace game::events
