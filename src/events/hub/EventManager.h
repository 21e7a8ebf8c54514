// EventManager is the hub over all live events. It hands the server's events to the managers of their kinds, decides
// which ones the player takes part in, turns levels into scores, and ends events. It keeps no events itself.
#pragma once
#include <set>

#include "framework/runtime/Initializable.h"
#include "server/state/IPlayerStateReader.h"
#include "shared/Forward.h"
#include "shared/contracts/ICoreEventHooks.h"
#include "shared/contracts/IEventLevelResults.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/contracts/ILandingScreen.h"
#include "shared/contracts/signals/EventBannerSignals.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/events/Event.h"
#include "shared/events/EventForwarding.h"

namespace game::server {
// Only declared here. A source file that calls into these types has to include their headers
// itself, as EventManager.cpp does for the flush.
class ClientOperationManager;
struct CollectableStats;
}  // namespace game::server

namespace game::events {

class EventAssetBundleManager;
class EventCollectionData;
class EventConfiguration;
class EventConfigurationProvider;
class EventEndStrategyBase;
class EventInMemoryCache;
class EventManagerMapping;
class EventNotificationScheduler;
class EventPrioritization;
class EventRewardService;
class EventRules;
class ICheatEvents;
class OperationConverter;
class SinglePlayerEvent;
struct EventCollectionState;

class IWinStreakProtection {  // Decides whether a level that was left unfinished costs the streak.
public:
    virtual ~IWinStreakProtection() = default;
    // RefreshWinStreak calls this before the restore sequence. The level belongs to the mode named
    // by isPeakMode, so the two arguments must be read together: level 12 of the peak is not level
    // 12 of the main game.
    virtual void RunWinStreakResetSequence(bool isOnCoreScene, int currentLevel, bool isPeakMode) = 0;
    virtual void RunWinStreakRestoreSequence() = 0;
};

// Serves the other parts of the game through several interfaces at once. The using declarations
// below keep the overloads of IEventQuery visible, which the functions of the same name declared
// here would otherwise hide.
class EventManager : public Object,
                     public runtime::IInitializableWithInit,
                     public server::IPlayerStateReader,
                     public contracts::IEventQuery,
                     public contracts::IEventLevelResults,
                     public contracts::ICoreEventHooks,
                     public contracts::IEventStateStore,
                     public contracts::ILandingScreenEventSource {
public:
    using AnyEvent = Ref<contracts::IEvent>;
    using Bundle = Ref<records::InventoryItemBundle>;
    using Claims = std::vector<contracts::InventoryRewardClaimEvent>;
    using Stats = server::CollectableStats;
    using IEventQuery::GetActiveEvent;
    using IEventQuery::GetEventById;

    // --- life cycle and intake (EventManager.cpp)
    void Init() override;

    // Turns true at the start of Init and false at the start of Reset, so it does not prove that
    // the managers have finished loading or dropping their data.
    bool IsInit() const override { return m_isInit; }

    // Nothing has to happen ahead of Reset, which does the whole clean-up itself.
    void BeforeReset() override {}

    // Does nothing unless Init has run. Afterwards Init may run again for the next player.
    void Reset() override;

    Step PlayerStateStep() const override { return Step::Events; }

    void ReadPlayerState(const server::PlayerStateResponse& state) override;
    // Can be called again with each new state. Null entries in the list are skipped when unclaimed
    // events are looked for.
    void SetEventData(const EventList& events);
    void RefreshData(Action<> callback);  // It calls back after a flush, whatever its result.
    void RefreshWinStreak() override;
    // The listener goes straight to the notifications provider. Reset does not itself unsubscribe
    // it, so the token is the caller's concern.
    Token OnEventAdded(records::EventType type, Action<const Ref<Event>&> listener);

    // --- finding events
    EventList GetAllEvents();
    // Returns null for an unknown id and also for an event hidden while the game is offline, so
    // null does not prove that no manager holds it.
    Ref<Event> GetEventById(const std::string& id);
    // There is an answer for every event, if need be the shared default. Init refills the list of
    // rules, so don't keep the reference beyond a Reset.
    EventRules& RulesOf(const Event& ev);
    Ref<EventConfiguration> GetConfiguration(const AnyEvent& ev);  // Returns null if there is none yet.
    // Leaving out the type asks for all types. The result keeps the order of the managers and is
    // not sorted by priority.
    EventList GetActiveEvents(std::optional<records::EventType> type = {});
    // Takes the first of GetActiveEvents, which need not be the one that ends soonest, and null if
    // there is none.
    AnyEvent GetActiveEvent(std::optional<records::EventType> type = {}) override;
    // With ignoreGameMode, an event that the current mode suspends can still be the current one.
    Ref<Event> GetCurrentEventOf(TypeKey type, bool ignoreGameMode);  // The class need only be declared.

    AnyEvent GetNimbraPeakEventWithSpawnables() override { return GetEventWithSpawnables(); }

    std::vector<AnyEvent> GetAllEventsWithMovesLeft() override;

    // --- taking part. The list is sorted as the badges are, and lacks the events for which there is no room.
    EventList GetAllParticipatingEvents(bool onlyEligible, bool ignoreGameMode);
    // The short form respects the game mode, that is, it leaves suspended events out.
    EventList GetAllParticipatingEvents(bool onlyEligible) override;
    // Null gives false. With onlyEligible false, an event the player is not eligible for can pass
    // too.
    bool IsParticipatingInEvent(const Ref<Event>& ev, bool onlyEligible);
    bool IsParticipatingInAnyEvent() override;
    bool IsPartOfParticipatingEvents(const AnyEvent& ev) override;
    bool IsConfigurationParticipating(const std::string& configuration) override;
    // Needs an end time of at least 1, finished assets and a configuration. It says nothing about
    // whether the event has started.
    bool IsEventReady(const Ref<Event>& ev);
    bool IsSuspendedByGameMode(const Ref<Event>& ev);
    bool IsChallengeMode(const Event& ev);

    // --- time and status. Spans are in seconds.
    bool HasEventStarted(const AnyEvent& ev) override;
    bool HasEventEnded(const AnyEvent& ev) override;
    bool IsWarmingUp(const AnyEvent& ev) override;
    // The event must not be null; unlike its neighbours, this one does not test for it.
    double GetTimeLeft(const AnyEvent& ev) override;
    // Includes the warm-up, and turns negative once that is over.
    double GetTimeUntilStart(const Event& ev);
    // valueIfNotFound lets the caller choose what a missing event means; hidden events count as
    // missing too.
    bool IsEventCompleted(const std::string& eventId, bool valueIfNotFound);
    bool IsOffline(const Ref<Event>& ev);
    bool IsOnGoingEvent(const Ref<Event>& ev);

    // --- what the player has seen
    bool HasEventInfoBeenShown(const AnyEvent& ev) override;
    // Asks the status kept by the event's manager, whereas HasEventInfoBeenShown reads the stored
    // key of the configuration. The two are set in different places and can differ.
    bool HasEventStartBeenSeen(const Ref<Event>& ev);
    bool HasInfoBeenSeen(const Ref<Event>& ev);  // The player has met its explanation.
    int GetViewCount(const Ref<Event>& ev);
    // Also marks the start as shown, unless the event is a locked challenge. Without a
    // configuration it does nothing.
    void IncreaseViewCount(const Ref<Event>& ev);
    // Overwrites the id stored for the configuration without remembering the former one;
    // IncreaseViewCount saves that first.
    void SetStartShownPrefsKey(const Ref<Event>& ev);
    void SetInfoSeen(const Event& ev);
    void SetLastScore(const Event& ev, int score);

    // --- state
    void SetEventState(const std::string& eventId, const contracts::Parameters& state) override;
    // Writes one key through SetEventState, so an unknown event is ignored here as well.
    void AddToEventState(const std::string& eventId, const Json& data, const std::string& key) override;

    // --- levels (EventLevels.cpp)
    std::vector<contracts::EventScore> GetEventScoresForLevel(
        const EventList& events, const Ref<contracts::IPlayerStatistics>& statistics) override;
    int ScoreForLevel(const Ref<Event>& ev, const Stats& stats, bool endOfLevelSeasonPassTokens);
    int GetScoreMultiplier(const Ref<Event>& ev, bool levelCompleted);
    int GetTokenMultiplier(const Ref<Event>& ev, bool levelCompleted);
    bool HasDoubledOrMultipliedScoreAvailable(const Ref<Event>& ev, bool levelCompleted, bool isMultiTokenLossAversion);
    static int GetExtraMovesScoreForEvent(const Event& ev, const Stats& stats);
    void LevelCompleted(const std::vector<contracts::EventScore>& scores, bool isReApply) override;
    void CheckEventRewards(const Ref<Event>& ev);
    void LevelFailed() override;
    std::vector<std::string> GetSpecialCollectiblesGuids() override;
    std::vector<int> GetCountCreatedBoosterTypes() override;
    bool SubmitScoreOperation(const AnyEvent& ev, Action<bool> onComplete) override;
    void ClaimNimbraHeistReward(const std::string& eventId, int roundIndex, int pathIndex, int nodeIndex) override;
    void SendReverOzuzLevelFailed(const std::string& eventId, int sagaLevel) override;

    // --- looks (EventLevels.cpp). Each returns null if the event has none.
    Ref<skins::EventSkin> GetEventSkin(const AnyEvent& ev);
    Ref<Event> GetSpecialEvent();
    Ref<skins::EventSkin> GetSpecialEventSkin();
    Ref<contracts::IEventSkin> GetSpecialIEventSkin() override;
    Ref<Entity> GetBoosterCollectEffect(const AnyEvent& ev) override;
    Ref<Entity> GetMatchMadeEffect(const AnyEvent& ev) override;
    Ref<Entity> CreateLossAversionAnimation(const AnyEvent& ev, const Ref<Entity>& parent, Action<> callback) override;
    Ref<Sprite> GetTokenIconSprite(const Ref<Event>& ev, bool isFirstAttempt);
    Ref<Sprite> GetPreLevelTokenSprite(const Ref<Event>& ev, int difficulty);
    float GetTokenWidth(const Ref<Event>& ev);
    ui::LocalizationKey GetTokenLocalizationKey(const Ref<Event>& ev);
    Ref<EventCollectionData> GetCollectionData(const Ref<Event>& ev);
    Ref<EventCollectionState> GetCollectionState(const Ref<Event>& ev);
    std::string GetEventCollectionNextName(const Ref<Event>& ev);

    // --- the end (EventEnding.cpp)
    Claims ClaimAndEndEvent(const Ref<Event>& ev, Action<> callback, bool forceRefresh, bool sendAnalytics);
    // Marks the event as ended on this device only. Claim its end bundle first, or the server sends it again.
    void ConcludeEvent(const Ref<Event>& ev);
    void ClearEndedEmptyEvents();
    Ref<EventEndStrategyBase> CreateEndStrategy(const Ref<Event>& ev);
    // For a bundle that the server makes. Exactly one of the two callbacks runs.
    void ClaimAfterFlush(std::string bundleId, Action<> successCallback, Action<> failureCallback);
    std::vector<Bundle> GetUnclaimedBundles();  // The bundles that no popup of an event will offer any more.
    static std::string GetEventRewardBundleId(const contracts::IEvent& ev, int rewardIndex, bool premium);
    std::string GetEventExtraBundleId(const Event& ev);
    static std::string CreateEventSourceData(const Event& ev);

    // Accepts whatever type it is asked about, so a choice between types cannot be left to this
    // method.
    bool WantsToRun(contracts::LandingScreenEventTypes) override { return true; }

    void StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) override;

    // --- for developers (EventManagerCheats.cpp). The first two do nothing without the developers' tools.
    void AddCheatEvent(const Ref<Event>& ev);
    void CheatAddEventScore(const Ref<Event>& ev, int score);  // As a won level would.
    void CheatSetManualClaimedRewardClaimTimes(const Ref<SinglePlayerEvent>& ev);
    void ResetStartShownPrefsKey(const Ref<Event>& ev);

    // --- analytics (EventEnding.cpp)
    // Adds the id of the event and what its configuration says about it.
    void SendEventReport(const char* name, const Event& ev, contracts::Parameters parameters);

    // Its defaults describe a plain report, so a caller sets only the fields that differ.
    struct ProgressReport {
        // -1 lies below any valid index and so stands for no claimed reward; 0 would name the
        // first one.
        int claimedRewardIndex = -1;
        bool manualClaim = false;
        // Being optional, it can tell an override of 0 from no override.
        std::optional<int> scoreOverride{};
        contracts::Parameters additional{};
    };

    void SendEventProgressAnalytics(const Ref<Event>& ev, const ProgressReport& report);

    // A separate overload instead of a default argument, because common compilers reject a default
    // that needs the member initializers of a nested struct before the outer class is complete.
    void SendEventProgressAnalytics(const Ref<Event>& ev) { SendEventProgressAnalytics(ev, ProgressReport()); }

    void SendEventEndAnalytics(const Ref<Event>& ev);
    void SendKiteFestivalEventProgressAnalytics(const std::string& eventId) override;
    void SendReverOzuzEventProgressAnalytics(const std::string& eventId) override;

protected:
    // These finders take the class as a value and return an untyped reference, which is empty if
    // the event is missing or of another class.
    AnyRef FindEventById(contracts::EventClass type, const std::string& id) override;
    AnyRef FindActiveEvent(contracts::EventClass type, std::optional<records::EventType> eventType) override;
    AnyRef FindCurrentEvent(contracts::EventClass type, bool ignoreGameMode) override;
    AnyRef FindFirstEvent(contracts::EventClass type) override;
    // Unlike the finders above it returns a plain event, since the ended or running event it picks
    // has already been filtered by class.
    AnyEvent FindEndedOrCurrentEvent(contracts::EventClass type) override;
    Ref<EventStateBase> FindEventState(const AnyEvent& ev, const std::string& stateKey) override;

private:
    // Non-virtual core of GetNimbraPeakEventWithSpawnables. Despite the name of that method, it
    // looks through events of every type.
    Ref<Event> GetEventWithSpawnables();
    bool IsChallengeReady(const Event& ev);
    void ResetViewCount(const Ref<Event>& ev);
    Ref<EventConfiguration> GetActiveConfigurationWithSpecialSkin();
    Ref<Sprite> GetEventCollectionNextImage(const Ref<Event>& ev);
    void TryClaimAndEndEmptyEvent(const Ref<Event>& ev);
    Ref<Event> GetEventForBundle(const records::InventoryItemBundle& bundle);
    bool IsUnclaimedEventBundle(const Ref<Event>& ev);
    contracts::Parameters GetEventAnalyticsBaseParameters(const Ref<Event>& ev);

    Task<> PrepareAssetBundlesAsync();
    void TakeIn(const Ref<Event>& ev);
    bool IsCheatEvent(const std::string& eventId);
    void OnTeamChanged();
    // Must not use GetAllEvents or GetEventById, since both call it.
    bool IsHidden(const Ref<Event>& ev);
    bool HasStatus(const AnyEvent& ev, records::EventStatus status);
    bool IsFirstTry(bool zeroBased);
    void ApplyEventOperation(const std::string& eventId, const std::string& operationId, const Json& payload);
    std::optional<int> NextCollectionIndex(const Ref<Event>& ev);

    // Also tells the detached asset preparation whether a Reset came while it waited.
    bool m_isInit = false;
    // Kept in memory only and cleared by Reset, so after a restart just the latest id of each
    // configuration is known as shown.
    std::set<std::string> m_duplicatedStartShownEvents;  // A later event of their configuration has taken their key.
    // Reset leaves it alone, so the warning is not repeated for the next player either.
    std::set<std::string> m_reportedEvents;              // No kind takes them, and the log says so once.
    // Searched from the front, so of two entries that fit equally the earlier one applies.
    std::vector<Ref<EventRules>> m_rules;
    // Made on first need and shared by all events without rules of their own, so anything stored
    // in it would be shared by them too.
    Ref<EventRules> m_defaultRules;

    Inject<Container> m_diContainer;
    // The way to the managers that own the events. Status, state and seen marks are reached
    // through it by event id.
    Inject<EventManagerMapping> m_managerMapping;
    Inject<IEventReceiver> m_eventReceiver;
    Inject<IEventScoreHandler> m_eventScoreHandler;
    Inject<IEventNotificationsProvider> m_eventNotificationsProvider;
    // Finds nothing for some events, so check the result for null. Its cache lasts until Reset.
    Inject<EventConfigurationProvider> m_configurationProvider;
    Inject<EventAssetBundleManager> m_assetBundles;
    Inject<EventRewardService> m_eventRewardService;
    Inject<EventPrioritization> m_eventPriorization;
    Inject<EventNotificationScheduler> m_eventNotificationScheduler;
    Inject<EventInMemoryCache> m_inMemoryCache;
    Inject<OperationConverter> m_operationConverter;
    // Its last sync status, not a live connection test, is what IsHidden and IsOffline go by.
    Inject<server::ClientOperationManager> m_clientOperationManager;
    Inject<parameters::GameParametersBase> m_gameParameters;
    // Holds the view counts, while m_userPrefs holds the id of the last start shown. Clearing one
    // leaves the other as it was.
    Inject<bases::UserDataBase> m_userData;
    Inject<contracts::IUserPrefs> m_userPrefs;
    // Gives the time in milliseconds. Compare event times with this clock and not with the
    // device's own, or the answers here will disagree.
    Inject<contracts::ITrustedTimeProvider> m_time;
    Inject<contracts::ICoreManager> m_coreManager;
    Inject<contracts::IGameModeService> m_gameModeService;
    Inject<contracts::IPlayerStatistics> m_playerStatistics;
    Inject<contracts::INimbraPeakManager> m_nimbraPeakEventManager;
    Inject<contracts::ITeamManager> m_teamManager;
    Inject<contracts::IRewardManager> m_rewardManager;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
    Inject<ILeaderboardHelper> m_leaderboardHelper;
    Inject<IWinStreakProtection> m_winStreakProtection;
    // May be missing, so test it before use, as Init and Reset do.
    Inject<ICheatEvents> m_cheatEvents{Optional};
};

}  // namespace game::events
