// What the two large popups of the expert mode show and may do. The popups are views: they hand the player's wishes to
// a controller, which gives them a new model whenever something has changed. Each popup resolves a controller of its
// own.
#pragma once
#include "engine/core/Container.h"
#include "engine/core/Task.h"
#include "foundation/records/Items.h"
#include "shared/Forward.h"

namespace game::events {
class EventManager;
template <class TModel> class IEventPopupView;
}  // namespace game::events

namespace game::events::expert {

class ExpertModeDataProvider;
class ExpertModeEvent;
class ExpertModeEventManager;
class ExpertModeLevelSource;

// --- the popup with the path, the play button and the chest

struct ExpertModeEventPopupModel : Object {
    int LevelsCompleted = 0, TotalLevels = 0, NextLevel = 0;
    int LastShownProgress = 0;  // The levels whose completion was animated before.
    bool HasFailed = false, IsChallengeCompleted = false, ChestClaimed = false;
    bool EventEndedMidRun = false;  // The event has ended, and the run was neither lost nor completed.
    bool CanPlay = false;
    bool PlayIntro = false, PlayProgress = false, PlayFailure = false;  // What is to be animated now.
    bool SkipChestDrop = false;                                         // The chest is there already.
    bool RestartPending = false;  // The wait is over, and the server is being told of the new run.
    bool ShowInfogram = false;
    bool OpenedInMeta = true;  // False if it was opened during a level.
    int Streak = 0;            // In days.
    std::vector<records::InventoryItemStacked> ChestRewards;
    int WarningTimeMinutes = 0;
    std::optional<double> TimeUntilWarning;  // In seconds. Only a challenge that can be played warns of its end.

    bool ShowStreak() const { return Streak > 0; }

    bool IsChestPending() const { return IsChallengeCompleted && !ChestClaimed; }

    bool IsRunLost() const { return (HasFailed && !RestartPending) || EventEndedMidRun; }
};

enum class ExpertModePlayBlocker { None = 0, Intro = 1, Infogram = 2, Progress = 4, Failure = 8, FailedMessage = 16 };

class ExpertModePlayButtonGate {  // The play button is visible while nothing else goes on.
public:
    void Set(ExpertModePlayBlocker blocker, bool active) {
        m_blockers = active ? m_blockers | Bits(blocker) : m_blockers & ~Bits(blocker);
    }

    bool IsOpen(const Ref<ExpertModeEventPopupModel>& model) const {
        return m_blockers == 0 && (!model || (!model->IsChallengeCompleted && !model->RestartPending));
    }

private:
    static int Bits(ExpertModePlayBlocker blocker) { return static_cast<int>(blocker); }

    int m_blockers = 0;
};

class ExpertModeEventPopupController : public Object {
public:
    using Model = ExpertModeEventPopupModel;
    using View = Ref<IEventPopupView<Model>>;

    void MarkInteraction();  // Call it when the popup is initialised.
    // Returns the event that the popup shows. It is the current one unless the popup was opened for another, or null.
    Ref<ExpertModeEvent> Open(View view, const Ref<Event>& ev, CancelToken viewToken);
    void Start();  // Gives the view its first model, and begins a new run if one is due.
    void Refresh(bool playIntro);
    Ref<ExpertModeEvent> CurrentEvent();

    void MarkProgressShown(const Model& model);
    void MarkInfogramShown();
    bool Play();  // Starts the next level. Returns false if the event has gone.
    // Pays the chest and ends the event. Returns false if the token was cancelled while the rewards were revealed.
    Task<bool> ClaimChestAsync(std::string eventId, CancelToken ct);
    void EndExpiredEvent();  // Call it when the popup is first asked to close.

private:
    Ref<Model> Build(const ExpertModeEvent& ev, bool playIntro);
    bool CanPlay(const ExpertModeEvent& ev, const Model& model, bool hasEnded);
    Task<> RestartRunAsync(std::string eventId);
    void QueueCompletedPopup(const Ref<ExpertModeEvent>& ev);

    View m_view;
    CancelToken m_viewToken;
    std::string m_eventId;
    bool m_playIntro = false, m_skipChestDrop = false, m_showInfogram = false, m_restartPending = false;

    Inject<ExpertModeDataProvider> m_dataProvider;
    Inject<ExpertModeEventManager> m_expertModeEventManager;
    Inject<ExpertModeLevelSource> m_levelSource;
    Inject<EventManager> m_eventManager;
    Inject<contracts::IGameModeService> m_gameModeService;
    Inject<contracts::IGameModeWriter> m_gameModeWriter;
    Inject<contracts::IPlayerProfile> m_playerProfile;
    Inject<contracts::ITrustedTimeProvider> m_timeProvider;
};

// --- the popup after a lost run, with the countdown and the retry for coins

struct ExpertModeChallengeUnbeatenPopupModel : Object {
    bool RetryOpen = false;         // A new run may begin now.
    bool NextEventStarted = false;  // The next challenge takes the place of this one.
    bool AllowsMultipleAttempts = false, CanPurchaseRetry = false;
    int RetryPrice = 0;  // In coins.
    bool ShowCountdown = false;
    int64_t CountdownEnd = 0;  // Milliseconds since 1970 by the server's clock.
    double TimeLeft = 0;       // In seconds.
};

enum class ExpertModeRetryPurchaseResult { Unavailable, NotEnoughCoins, Failed, Restarted };

class ExpertModeChallengeUnbeatenPopupController : public Object {
public:
    using Model = ExpertModeChallengeUnbeatenPopupModel;
    using View = Ref<IEventPopupView<Model>>;
    using PurchaseResult = ExpertModeRetryPurchaseResult;

    struct RetryOffer {
        int price = 0;
        std::optional<PurchaseResult> failure{};  // Why there is no offer.
    };

    void Open(View view, const Ref<ExpertModeEvent>& ev);
    void Refresh();
    Ref<ExpertModeEvent> CurrentEvent();
    Ref<ExpertModeEvent> NextEvent();
    bool IsEventOver();
    bool IsSingleTryLost();
    RetryOffer GetRetryOffer();
    // The price is the one that the player was shown. A second call during the first is Unavailable.
    Task<PurchaseResult> PurchaseRetryAsync(int price);
    Task<> MarkLostRunDismissedAsync();

private:
    Ref<Model> Build(const ExpertModeEvent& ev);
    bool IsRetryPurchasable();

    View m_view;
    std::string m_eventId, m_nextEventId;
    int64_t m_nextEventStart = 0;
    bool m_isPurchasing = false;

    Inject<ExpertModeDataProvider> m_dataProvider;
    Inject<ExpertModeEventManager> m_expertModeEventManager;
    Inject<EventManager> m_eventManager;
    Inject<inventory::InventoryBase> m_inventory;
    Inject<contracts::ITrustedTimeProvider> m_timeProvider;
};

}  // namespace game::events::expert
