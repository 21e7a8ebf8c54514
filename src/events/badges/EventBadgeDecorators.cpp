#include "events/badges/EventBadgeDecorators.h"

#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/ui/Image.h"
#include "events/hub/EventManager.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "server/state/UserData.h"
#include "shared/ui/timers/TimerAsync.h"

namespace game::events {

COMPONENT(EventBadgeRanking);
COMPONENT(EventBadgeCTA);
COMPONENT(EventBadgeProgress);
COMPONENT(EventBadgeProgressBar);

Routine FillRing(Ref<Image> ring, float from, float to) {
    float duration = std::abs(to - from) * EventBadge::FullFillSeconds;
    for (float elapsed = Time::Delta(); elapsed < duration; elapsed += Time::Delta()) {
        ring->SetFillAmount(std::lerp(from, to, elapsed / duration));
        co_await Frames();
    }
    ring->SetFillAmount(to);
}

// --- EventBadgeRanking

static std::string RankText(int position) { return position < 1 ? "--" : "#" + std::to_string(position); }

void EventBadgeRanking::Describe(Fields& f) {
    STORED(m_arrow, m_rankText, m_highlight, m_period, m_largeScale, m_improvedColor, m_decreasedColor);
}

void EventBadgeRanking::OnDisabled() {
    if (!m_restScale) return;
    Owner()->SetLocalScale(*std::exchange(m_restScale, {}));
    m_highlight->Owner()->SetActive(false);
}

void EventBadgeRanking::SetRank(int previousPosition, int position, int score) {
    if (IsAnimating()) return;
    bool isRanked = score >= 1 && position >= 1;
    Owner()->SetActive(isRanked);
    if (!isRanked || !m_rankText) return;
    if (previousPosition != position)
        m_routine = StartRoutine(AnimateRank(previousPosition, position));
    else
        m_rankText->SetText(RankText(position));
}

Routine EventBadgeRanking::AnimateRank(int previousPosition, int position) {
    bool improved = previousPosition < 1 || position < previousPosition;
    float scale = m_restScale.emplace(Owner()->LocalScale().x);
    m_highlight->SetTint(improved ? m_improvedColor : m_decreasedColor);
    m_highlight->Owner()->SetActive(true);
    m_rankText->SetText(RankText(previousPosition));
    co_await Seconds(m_period);
    if (improved && m_arrow) m_arrow->Play("ArrowMoveBadge");
    co_await Scale(scale, scale + m_largeScale);
    m_rankText->SetText(RankText(position));
    co_await Scale(scale + m_largeScale, scale);
    m_highlight->Owner()->SetActive(false);
    m_restScale.reset();
}

Routine EventBadgeRanking::Scale(float from, float to) {
    for (float t = 0; t < 1;) {
        t += Time::Delta() / m_period;
        Owner()->SetLocalScale(std::lerp(from, to, Clamp01(t)));
        co_await Frames();
    }
}

// --- EventBadgeCTA

void EventBadgeCTA::Describe(Fields& f) {
    STORED(m_exclamation, m_offline, m_notificationCounterText, m_CTAStateSwitcher, m_timerAsync);
}

void EventBadgeCTA::Setup(const Ref<Event>& sourceEvent) {
    Owner()->SetActive(true);
    m_ranking = Owner()->FindInChildren<EventBadgeRanking>(Include::Inactive);
    ShowCount(m_eventInMemoryCache->GetLastShownNotificationCount(sourceEvent->Id()));
    DrawCountdown(sourceEvent);
    if (!m_eventManager->HasEventEnded(sourceEvent)) return SetCTA(BadgeCTA::Timer);
    DrawCallToAction(*sourceEvent);
    DrawNotification(*sourceEvent);
}

void EventBadgeCTA::Refresh(const Ref<Event>& sourceEvent) {
    if (!sourceEvent || m_stopRefresh) return;
    DrawCallToAction(*sourceEvent);
    DrawNotification(*sourceEvent);
    DrawRanking(*sourceEvent);
    DrawCountdown(sourceEvent);
}

void EventBadgeCTA::DrawCallToAction(const Event& ev) {
    if (auto cta = ev.CallToAction(); cta != m_currentCTA) SetCTA(cta);
}

void EventBadgeCTA::SetCTA(BadgeCTA cta) {
    m_currentCTA = cta;
    std::string state = ToString(cta);
    if (std::ranges::count(m_CTAStateSwitcher->States(), state) > 0) m_CTAStateSwitcher->ChangeState(state);
}

void EventBadgeCTA::SetOffline(NotificationType notification) {
    if (m_offline) m_offline->SetActive(notification == NotificationType::Offline);
}

void EventBadgeCTA::DrawNotification(const Event& ev) {
    auto notification = ev.Notification();
    SetOffline(notification);
    m_exclamation->SetActive(notification == NotificationType::Exclamation);
    m_notificationCounterText->Owner()->Parent()->SetActive(notification == NotificationType::Number);
    if (notification != NotificationType::Number || ev.NotificationCount() == m_notificationCount) return;
    ShowCount(ev.NotificationCount());
    m_eventInMemoryCache->SetLastShownNotificationCount(ev.Id(), m_notificationCount);
}

void EventBadgeCTA::ShowCount(int count) {
    m_notificationCount = count;
    m_notificationCounterText->SetText(std::to_string(count));
}

void EventBadgeCTA::DrawRanking(const Event& ev) {
    auto [score, position] = m_eventInMemoryCache->GetLastShownValues(ev.Id());
    // After a restart nothing has been shown yet, and the stored rank must survive until something is.
    if (!m_ranking || score < 0) return;
    auto key = PreviousRankKey + ev.Id();
    int previous = m_userData->GetInt(key);
    if (previous != position) m_userData->SetInt(key, position);
    m_ranking->SetRank(previous < 1 ? -1 : previous, position, score);
}

void EventBadgeCTA::DrawCountdown(const Ref<Event>& ev) {
    m_timerAsync->SingleUpdate(m_eventManager->GetTimeLeft(ev), /*showFinished=*/true);
}

// --- EventBadgeProgress

void EventBadgeProgress::Describe(Fields& f) { STORED(m_progressText); }

void EventBadgeProgress::Setup(const Ref<Event>& sourceEvent) {
    bool show = sourceEvent->Score() >= 1 && !sourceEvent->CanAffordAnyReward();
    Owner()->SetActive(show);
    if (show && m_progressText) m_progressText->SetText(std::to_string(sourceEvent->Score()));
}

// --- EventBadgeProgressBar

void EventBadgeProgressBar::Describe(Fields& f) { STORED(m_progressFill); }

float EventBadgeProgressBar::ClampProgress(float progress) {
    return std::lerp(EmptyProgressFillValue, FullProgressFillValue, progress);
}

void EventBadgeProgressBar::SetProgressBar(float fill) { m_progressFill->SetFillAmount(fill); }

void EventBadgeProgressBar::Setup(const Ref<Event>& sourceEvent) {
    if (std::exchange(m_isInitialized, true)) return;
    SetProgressActive(*sourceEvent);
    int shownCount = m_eventInMemoryCache->GetLastShownNotificationCount(sourceEvent->Id());
    m_fillBarAnimateFull = m_progressActive && shownCount < sourceEvent->NotificationCount();
}

void EventBadgeProgressBar::SetProgressActive(const Event& ev) {
    m_progressActive = ev.ShowProgressRingInBadge();
    m_progressFill->Owner()->Parent()->SetActive(m_progressActive);
    if (!m_progressActive) return;
    m_lastUpdatedScore = m_eventInMemoryCache->GetLastShownValues(ev.Id()).score;
    SetProgressBar(ClampProgress(ev.GetProgressToNextReward(m_lastUpdatedScore)));
}

void EventBadgeProgressBar::Refresh(const Ref<Event>& sourceEvent) {
    if (!sourceEvent) return;
    auto& ev = *sourceEvent;
    if (m_isInitialized && ev.ShowProgressRingInBadge() != m_progressActive) SetProgressActive(ev);
    if (!m_progressActive || !Owner()->IsActive()) return;
    int score = m_eventInMemoryCache->GetLastShownValues(ev.Id()).score;
    if (score < 0) m_eventInMemoryCache->SetLastShownValues(ev.Id(), score = ev.BadgeProgress(), ev.BadgePosition());

    float fill = ClampProgress(ev.GetProgressToNextReward(score));
    if (score == m_lastUpdatedScore || m_lastUpdatedScore == -1) {
        if (!m_fillRoutine) SetProgressBar(fill);
        return;
    }
    m_fillRoutine.Stop();
    m_fillRoutine = StartRoutine(m_fillBarAnimateFull ? FillThroughFull(fill)
                                                      : FillRing(m_progressFill, m_progressFill->FillAmount(), fill));
    m_lastUpdatedScore = score;
}

Routine EventBadgeProgressBar::FillThroughFull(float fill) {
    constexpr float PAUSE = 0.15f;
    co_await FillRing(m_progressFill, m_progressFill->FillAmount(), FullProgressFillValue);
    co_await Seconds(PAUSE);
    SetProgressBar(EmptyProgressFillValue);
    co_await Seconds(PAUSE);
    co_await FillRing(m_progressFill, EmptyProgressFillValue, fill);
}

}  // namespace game::events
