// The records of the two win-streak events, and their managers. A player has one streak, whatever event is running, so
// it is kept in the user data and not in the event's state.
#pragma once
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "events/framework/KindAnalytics.h"
#include "events/framework/LeaderboardEvent.h"
#include "foundation/records/EventBoosters.h"

namespace game::events::winstreak {

using BoosterList = std::vector<records::BoosterData>;

int TotalAmount(const BoosterList& boosters);

class WinStreakEventBase : public LevelCollectionEvent {
public:
    std::vector<std::string> Boosters;  // One name for each tier. Only the plain event reads it.
    bool FullResetOnFail = false;       // If false, a lost level costs one step.

    void Describe(Fields& f) override;

    virtual int TiersCount() const { return 0; }
};

class WinStreakEvent : public WinStreakEventBase {
public:
    void Describe(Fields& f) override;

    int TiersCount() const override { return 3; }

    std::string PlayerPrefsName() const override { return "WinStreak"; }
};

class WinStreakEventRefreshed : public WinStreakEventBase {
public:
    static constexpr const char* ConfigNameTovinWinStreak = "TovinWinStreak";

    std::vector<BoosterList> BoostersData;  // What a level starts with, for each step of the streak.
    bool ShowTimer = false;

    WinStreakEventRefreshed();
    void Describe(Fields& f) override;

    int TiersCount() const override { return static_cast<int>(BoostersData.size()); }

    std::string PlayerPrefsName() const override { return "WinStreakRefreshed"; }

    bool IsTovinWinStreak() const { return configuration == ConfigNameTovinWinStreak; }

    // Returns the highest step with boosters that the streak has reached. A streak of 0 counts as 1.
    BoosterList GetHighestWinStreakBoosters(int streak) const;
};

struct WinStreakEventState : CoreEventState {
    int WinStreakCount = 0, LastShownStreak = 0, LastShownTokenPlayButton = 0;
    bool LevelStarted = false;  // A level was started under the streak and has not ended.
    bool IntroShown = false;

    void Describe(Fields& f) override;
};

class WinStreakEventManagerBase : public EventManagerBase<WinStreakEventBase, WinStreakEventState>,
                                  public IWinstreakAnalytics {
public:
    using AnyStreak = Ref<WinStreakEventBase>;
    using Written = Task<EventRequestResponse>;
    using EventManagerBase::EventManagerBase;
    using EventManagerBase::SetEventState;

    bool UseTovinWinStreak = false;  // That edition has an introduction and a tutorial of its own.

    Ref<EventStateBase> TryGetEventState(const std::string& eventId) override;
    // Every write also marks the event's introduction as shown.
    Written SetEventState(std::string eventId, Ref<EventStateBase> state, CancelToken ct = {}) override;

    // The event may be null in all of these.
    int GetWinStreak(const AnyStreak& evt, bool limitToEventBoosterAmount, bool resetBetweenEvents);

    int GetLastShownWinStreak(const AnyStreak& evt) { return StateOf(evt).LastShownStreak; }

    int GetLastShownTokenPlayButton(const AnyStreak& evt) { return StateOf(evt).LastShownTokenPlayButton; }

    bool GetIntroShown(const AnyStreak& evt) { return StateOf(evt).IntroShown; }

    bool GetLevelStarted(const AnyStreak& evt) { return StateOf(evt).LevelStarted; }

    bool GetTutorialShown();
    std::string GetLastEventId();

    Written SetWinStreak(const std::string& eventId, int value);
    Written SetLastShownWinStreak(const std::string& eventId, int value);
    Written SetLastShownTokenPlayButton(const std::string& eventId, int value);
    Written SetIntroShown(const std::string& eventId, bool value);
    Written SetTutorialShown(bool value);
    Written SetLevelStarted(const std::string& eventId, bool value);
    Written LevelCompleted(const std::string& eventId);
    Written LevelFailed(const std::string& eventId);

    std::string GetLoseStreakEffect(const Event&) override { return "lose_unlocked_benefit"; }

protected:
    bool CanParticipateIn(const Event& evt);

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "passive"; }

    std::string GetEventAnalyticsName(const Event&) override { return "WinStreak"; }

    std::string EventCompetitionType(const Event&) override { return "solo"; }

private:
    std::string EditionKey(const char* suffix) const;
    WinStreakEventState StateOf(const AnyStreak& evt);
    Written Change(const std::string& eventId, const Action<WinStreakEventState&>& change);

    Inject<IEventUserPrefsRemote> m_remoteUserPrefs;
};

// The older event has no screens any more, and the server does not send it.
class WinStreakEventManager : public WinStreakEventManagerBase {
public:
    WinStreakEventManager() : WinStreakEventManagerBase("WinStreakEventManager", records::EventType::WinStreak) {}

    Ref<WinStreakEvent> GetParticipatingEvent();

protected:
    bool Accepts(const Event& evt) const override { return dynamic_cast<const WinStreakEvent*>(&evt); }

    std::string EventStateKey() const override { return "WinStreakState"; }

    std::string GetEventAnalyticsName(const Event&) override { return "Win Streak"; }
};

class WinStreakEventRefreshedManager : public WinStreakEventManagerBase, public IMilestoneAnalytics {
public:
    WinStreakEventRefreshedManager()
        : WinStreakEventManagerBase("WinStreakEventRefreshedManager", records::EventType::WinStreakRefreshed) {}

    Ref<WinStreakEventRefreshed> GetParticipatingEvent();  // It prefers Tovin's edition.
    int GetStreak(const AnyStreak& evt, bool limitToEventBoosterAmount);

    bool WinStreakResetConditionsAreMet(const std::string& eventId) override;
    void ResetWinStreak(const std::string& eventId) override;
    Written RestoreWinStreak(std::string eventId, int streak, CancelToken ct = {}) override;

    int MilestoneRewardsTotal(const Event& evt) override { return Typed(evt).TiersCount(); }

    int MilestoneRewardUnlock(const Event& evt) override;

protected:
    bool Accepts(const Event& evt) const override { return dynamic_cast<const WinStreakEventRefreshed*>(&evt); }

    std::string EventStateKey() const override { return "WinStreakRefreshedState"; }
};

}  // namespace game::events::winstreak
