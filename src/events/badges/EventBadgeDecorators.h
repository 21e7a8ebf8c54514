// The add-ons that the badges of many events share: the call to action, the rank, the score and the progress bar.
#pragma once
#include "events/badges/EventBadge.h"
#include "shared/Forward.h"
#include "shared/events/EventEnums.h"
#include "shared/ui/controls/MetaNavigationState.h"

namespace game::events {

Routine FillRing(Ref<Image> ring, float from, float to);  // All rings of badges fill at the same speed.

using ui::UntilHomeIsSeen;  // What slides out of a badge waits for this.

class EventBadgeRanking : public Component {
public:
    void Describe(Fields& f) override;
    void OnDisabled() override;

    void SetRank(int previousPosition, int position, int score);

    bool IsAnimating() const { return bool(m_routine); }

private:
    Routine AnimateRank(int previousPosition, int position);
    Routine Scale(float from, float to);

    Ref<ClipPlayer> m_arrow;
    Ref<RichText> m_rankText;
    Ref<Image> m_highlight;
    float m_period = 0.5f;      // The seconds of each of the three phases: wait, grow and shrink.
    float m_largeScale = 0.5f;  // It is added to the scale.
    Color m_improvedColor{0, 1, 0, 1}, m_decreasedColor{1, 0, 0, 1};
    std::optional<float> m_restScale;  // It is set while the rank is animated.
    RoutineHandle m_routine;
};

// Takes the place of the badge's body, and tells the player what to do next. Its object has the button.
class EventBadgeCTA : public Component, public IEventBadgeDecorator {
public:
    static constexpr const char* PreviousRankKey = "PreviousRank";  // The event's id is appended.

    void Describe(Fields& f) override;

    void OnEnabled() override { m_stopRefresh = false; }

    void OnDisabled() override { m_stopRefresh = true; }

    void Setup(const Ref<Event>& sourceEvent) override;
    void Refresh(const Ref<Event>& sourceEvent) override;
    void SetCTA(BadgeCTA cta);
    void SetOffline(NotificationType notification);

private:
    void DrawCallToAction(const Event& ev);
    void DrawNotification(const Event& ev);
    void DrawRanking(const Event& ev);
    void DrawCountdown(const Ref<Event>& ev);
    void ShowCount(int count);

    Ref<Entity> m_exclamation, m_offline;
    Ref<RichText> m_notificationCounterText;  // Its parent is the mark that holds the number.
    Ref<ui::CompositeStateSwitcher> m_CTAStateSwitcher;
    Ref<ui::TimerAsync> m_timerAsync;
    Inject<EventManager> m_eventManager;
    Inject<server::UserData> m_userData;
    Inject<EventInMemoryCache> m_eventInMemoryCache;

    BadgeCTA m_currentCTA = BadgeCTA::None;
    Ref<EventBadgeRanking> m_ranking;
    int m_notificationCount = 0;
    bool m_stopRefresh = false;
};

class EventBadgeProgress : public Component, public IEventBadgeDecorator {  // The score, until a reward is affordable.
public:
    void Describe(Fields& f) override;
    void Setup(const Ref<Event>& sourceEvent) override;

    void Refresh(const Ref<Event>&) override {}

private:
    Ref<RichText> m_progressText;
};

class EventBadgeProgressBar : public Component, public IEventBadgeDecorator {  // The way to the next reward.
public:
    static constexpr float EmptyProgressFillValue = 0.154f, FullProgressFillValue = 0.846f;

    void Describe(Fields& f) override;
    void Setup(const Ref<Event>& sourceEvent) override;
    void Refresh(const Ref<Event>& sourceEvent) override;
    void SetProgressBar(float fill);

private:
    static float ClampProgress(float progress);
    void SetProgressActive(const Event& ev);
    Routine FillThroughFull(float fill);

    Ref<Image> m_progressFill;  // Its parent is the bar's container.
    Inject<EventInMemoryCache> m_eventInMemoryCache;

    int m_lastUpdatedScore = 0;
    bool m_isInitialized = false, m_progressActive = false, m_fillBarAnimateFull = false;
    RoutineHandle m_fillRoutine;
};

}  // namespace game::events
