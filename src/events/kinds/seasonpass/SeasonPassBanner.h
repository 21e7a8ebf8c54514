// The banner of the season pass on the home screen: how far the next gift is, and after the last one the rank in the
// challenge. There is a second one for players who are still below the pass's level.
#pragma once
#include "events/kinds/seasonpass/SeasonPassSignals.h"
#include "events/ui/PassBannerBase.h"
#include "shared/Forward.h"

namespace game::server {
class ClientOperationManager;
}

namespace game::events {

class DoublerTokenControl;
class LeaderboardEvent;
class MilestoneProgressionBarControl;

namespace seasonpass {

class SeasonPassDataProvider;

// Makes the banner that fits the event and the player. Returns null if the skin has none, which is logged.
Ref<ISeasonPassBanner> CreateBanner(const Ref<SeasonPassEvent>& ev, const Ref<Entity>& parent);

class SeasonPassBanner : public PassProgressBanner, public ISeasonPassBanner {
public:
    struct Pressed {};  // This signal is sent with every tap.

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnEnabled() override;

    void Setup(const Ref<SeasonPassEvent>& ev) override;
    void ShowEventPopup(Action<bool> callback, Analytics analytics) override;
    void ShowStartEvent(Action<bool> callback, Analytics analytics) override;
    void OnEventUpdate() override;

    bool ChallengeModeActive() override { return m_challengeModeActive; }

    Ref<Event> SelectedEvent() override { return m_selectedEvent; }

    void RefreshSelectedEvent() override;
    Ref<Event> MainEvent() override;

    Ref<Entity> FlyersTarget() override { return m_flyersTarget; }

    Ref<Entity> SceneObject() override { return Owner(); }

    EventInMemoryCache::ScoreAndPosition GetLastShownValues() override;
    void UpdateProgress(int selectedEventScore, int selectedEventPosition) override;
    void ShowDoublerIfPossible() override;

    void OnBadgeClick();
    void OnDoublerClick();

private:
    struct Bar {  // What the player sees of the tier that is being filled.
        int current = 0, max = 0, tier = -1;

        float Fill() const {
            return max > 0 ? std::min(1.0f, static_cast<float>(current) / static_cast<float>(max)) : 1;
        }
    };

    void Refresh();
    Ref<LeaderboardEvent> ChallengeEvent();
    void SetupSeasonPass();
    void SetupChallengeMode();
    void SetupProgressionBar();
    std::optional<Bar> GetProgress(int lastShownScore);  // Nothing after the last tier.
    void ShowCompleted();
    void SetProgressBar(float fill, int current, int max, int tier);
    Routine AnimateProgressBar(std::optional<Bar> target);
    Routine PlayChallengeUnlockAnimation(Action<> callback);
    void ShowClaimButton(bool show);
    void SetChallengeScore();
    void SetNotificationIcons();

    Ref<Entity> m_progressContainer, m_completedContainer, m_claimRewardButton;
    Ref<RichText> m_progressText, m_tierIndicator;
    Ref<Image> m_progressFill;

    Ref<Entity> m_challengeContainer, m_challengeUnlockParticles, m_bankRewardContainer;
    Ref<ClipPlayer> m_challengeUnlockAnimation;
    Ref<MilestoneProgressionBarControl> m_progressionBar;

    std::vector<Ref<DoublerTokenControl>> m_doublers;
    Ref<Entity> m_doublerInfoPopup;
    Ref<Entity> m_notificationIcon, m_offlineIcon;
    Ref<RichText> m_notificationCounterText;

    std::string m_eventId;
    Ref<Event> m_selectedEvent;
    bool m_challengeModeActive = false;
    int m_shownTier = -1;  // The tier whose progress the bar shows.
    RoutineHandle m_fill;

    Inject<SeasonPassDataProvider> m_dataProvider;
    Inject<EventInMemoryCache> m_eventInMemoryCache;
    Inject<server::ClientOperationManager> m_clientOperationManager;
    Inject<contracts::IEventPopupService> m_eventPopupService;
};

class SeasonPassBannerLocked : public PassBannerLocked, public ISeasonPassBanner {
public:
    void Setup(const Ref<SeasonPassEvent>& ev) override;

    Ref<Event> SelectedEvent() override { return m_selectedEvent; }

    Ref<Entity> SceneObject() override { return Owner(); }

private:
    Ref<Event> m_selectedEvent;
    Inject<SeasonPassDataProvider> m_dataProvider;
};

}  // namespace seasonpass
}  // namespace game::events
