/*
 * Collects the live events from the managers of their kinds and answers which of them exist, run,
 * count as joined or have been seen. Server state enters through ReadPlayerState, goes to the
 * receiver, and comes back out of the managers for intake and notifications. Most queries start
 * from GetAllEvents, which leaves out hidden events, and narrow the list by time, assets,
 * configuration, eligibility and game mode. Behaviour that differs between events comes from the
 * EventRules that RulesOf picks, and Init has to fill those rules before they can apply.
 */
#include "events/hub/EventManager.h"

#include "events/framework/CheatEvents.h"
#include "events/framework/EventClass.h"
#include "events/framework/EventInMemoryCache.h"
#include "events/framework/EventKindManager.h"
#include "events/framework/EventManagerMapping.h"
#include "events/hub/EventBadgeService.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventPreparation.h"
#include "events/hub/EventRewardService.h"
#include "events/hub/EventRules.h"
#include "foundation/records/GameModes.h"
#include "framework/runtime/StartUp.h"
#include "server/queue/ClientOperationManager.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/bases/TeamManagerBase.h"
#include "shared/bases/UserDataBase.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/INimbraPeakManager.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/events/EventViewStats.h"
#include "shared/landing/LandingScreenRules.h"
#include "shared/parameters/EventSpawnDefinitions.h"

namespace game::events {
namespace {

using namespace contracts;
using records::EventStatus;
using records::EventType;
using Classes = events::EventClass;

// Takes the list by value, so the filter shrinks its own copy and the order of the remaining
// events is kept. Callers that take the front element rely on that order.
template <class Test> EventList Those(EventList events, Test test) {
    std::erase_if(events, [&](auto& ev) { return !test(ev); });
    return events;
}

// Returns null when nothing passes, and otherwise the earliest match in list order.
template <class Test> Ref<Event> FirstThat(const EventList& events, Test test) {
    auto found = std::ranges::find_if(events, test);
    return found == events.end() ? nullptr : *found;
}

EventList OfClass(TypeKey type, EventList events) {
    return Those(std::move(events), [&](auto& ev) { return bool(Classes::Cast(type, ev)); });
}

// Picks the event that ends soonest. With ends of 500, 300 and 300 it returns the second one,
// because min_element keeps the first of equals.
Ref<Event> FirstToEnd(const EventList& events) {
    return events.empty() ? nullptr : *std::ranges::min_element(events, {}, [](auto& ev) { return ev->end; });
}

// One shared instance answers for all these interfaces, so callers of different interfaces see the
// same rules and the same seen marks.
void InstallEventHub(Container& c) {
    c.Single<EventManager, IEventQuery, IEventLevelResults, ICoreEventHooks, IEventStateStore,
             server::IPlayerStateReader>();
    landing::BindDirectRule<EventManager>(c, LandingScreenEventTypes::UnclaimedEventsCheck);
}

INSTALLER("App", InstallEventHub);
START_UP(3, EventManager);

}  // namespace

// --- life cycle and intake

void EventManager::Init() {
    // The exchange sets the flag and tests it in one step, so a second Init without a Reset
    // between them neither loads the managers again nor subscribes twice.
    if (std::exchange(m_isInit, true)) return;
    m_rules = m_diContainer->ResolveAll<EventRules>();
    // Each manager is guarded on its own, so that one failing to load does not keep the next ones
    // from loading.
    for (auto& manager : m_managerMapping->Managers()) Guarded("EventManager", [&] { manager->LoadPlayer(); });
    if (m_cheatEvents) m_cheatEvents->LoadPlayer();
    m_teamManager->RaiseTeamChanged().Add(this, &EventManager::OnTeamChanged);
    PrepareAssetBundlesAsync().Forget();
}

// Undoes Init in roughly the opposite order. The team listener goes first, so a team change can no
// longer cause a flush while the managers drop their data.
void EventManager::Reset() {
    if (!std::exchange(m_isInit, false)) return;
    m_teamManager->RaiseTeamChanged().Remove(this, &EventManager::OnTeamChanged);
    if (m_cheatEvents) m_cheatEvents->DropPlayer();
    for (auto& manager : m_managerMapping->Managers()) Guarded("EventManager", [&] { manager->DropPlayer(); });
    m_configurationProvider->ClearCache();
    m_inMemoryCache->Clear();
    m_duplicatedStartShownEvents.clear();
}

// Runs detached from Init. The wait of one frame lets a Reset come in between, which is why the
// flag is tested again afterwards.
Task<> EventManager::PrepareAssetBundlesAsync() {
    co_await NextFrame();
    if (!m_isInit || !m_assetBundles) co_return;
    auto preparing = m_assetBundles->PrepareAllEventBundlesAsync(GetAllEvents(), m_time->GetTimeMs());
    // Waits for the end without taking the result. A failure is then raised by Result() inside
    // Guarded, which reports it under the given text instead of losing it in a forgotten task.
    co_await Settled(preparing);
    if (preparing.Status() == TaskStatus::Failed)
        Guarded("[EventManager] Failed to prepare asset bundles", [&] { preparing.Result(); });
}

void EventManager::OnTeamChanged() { m_clientOperationManager->Flush(); }

void EventManager::ReadPlayerState(const server::PlayerStateResponse& state) { SetEventData(state.GetAllEvents()); }

// The receiver must run first, since the lookup below asks the managers which events they have
// accepted. The intake then walks GetAllEvents and not the argument, so it sees what the managers
// hold, without the hidden events.
void EventManager::SetEventData(const EventList& events) {
    m_eventReceiver->RefreshEvents(events);
    // The insert stands last in the condition, so an id is recorded only when no manager has it,
    // and the warning appears once per id however often the server repeats the event.
    for (auto& ev : events)
        if (ev && !m_managerMapping->TryGetEventManagerByEventId(ev->Id()) && m_reportedEvents.insert(ev->Id()).second)
            LogWarning("No kind takes the event " + ev->Id() + " of the type " + ToString(ev->eventType) + ".");
    for (auto& ev : GetAllEvents()) TakeIn(ev);
    m_eventNotificationScheduler->UpdateNotifications(GetAllEvents());
}

// Guarded per event, so a failure here does not stop the intake of the events after it.
void EventManager::TakeIn(const Ref<Event>& ev) {
    Guarded("the intake of an event", [&] {
        // The main event names its challenge, and this writes the link back onto the challenge.
        // IsChallengeMode and IsChallengeReady read it from there.
        if (auto challenge = GetEventById(ev->ChallengeModeId())) challenge->requiredEventId = ev->Id();
        if (!ev->assetBundle.empty()) m_assetBundles->PrepareAssetsAsync(ev).Forget();
        // An event with an asset bundle gets its rules' follow-up even while its configuration is
        // still missing. An event with neither is passed over.
        if (!ev->assetBundle.empty() || GetConfiguration(ev)) RulesOf(*ev).AfterIntake(ev);
    });
}

void EventManager::RefreshData(Action<> callback) {
    m_clientOperationManager->Flush([callback](bool) {
        // The flush may finish after the owner of the callback has gone, hence the test for a dead
        // target at the time of the call.
        if (callback && !callback.Dead()) callback();
    });
}

// The two modes count their levels separately, so the number must come from the manager of the
// active mode. The reset sequence is started before the restore sequence.
void EventManager::RefreshWinStreak() {
    bool isPeak = m_gameModeService->ActiveMode() == records::LevelType::NimbraPeak;
    int level = isPeak ? m_nimbraPeakEventManager->GetCurrentLevelNumber() : m_coreManager->CurrentLevelNumber();
    m_winStreakProtection->RunWinStreakResetSequence(m_coreManager->IsOnCoreScene(), level, isPeak);
    m_winStreakProtection->RunWinStreakRestoreSequence();
}

Token EventManager::OnEventAdded(EventType type, Action<const Ref<Event>&> listener) {
    return m_eventNotificationsProvider->SubscribeToEvent(type, std::move(listener));
}

// --- finding events

// Offline, the server cannot take a finished event away, so the game does it meanwhile.
bool EventManager::IsHidden(const Ref<Event>& ev) {
    // The claimed flag and the sync status are tested first, which spares most events the lookups
    // below. HasEventEnded asks the manager directly; going through GetEventById would call
    // IsHidden again without end.
    if (!ev->RewardsClaimed() || m_clientOperationManager->LastSyncStatus() != records::SyncStatus::Failed)
        return false;
    auto config = GetConfiguration(ev);
    return config && config->IsSinglePlayer() && HasEventEnded(ev);
}

// Builds a new list on each call, in the order of the managers and of the events within each.
// Changing the list does not change what the managers hold.
EventList EventManager::GetAllEvents() {
    EventList all;
    for (auto& manager : m_managerMapping->Managers())
        for (auto& ev : manager->Events())
            if (!IsHidden(ev)) all.push_back(ev);
    return all;
}

Ref<Event> EventManager::GetEventById(const std::string& id) {
    auto manager = m_managerMapping->TryGetEventManagerByEventId(id);
    auto ev = manager ? manager->TryGetEvent(id) : nullptr;
    return ev && !IsHidden(ev) ? ev : nullptr;
}

// Rules bound to a configuration win over rules bound to a type, and the shared default comes
// last. If one entry names configuration "x" and another the event's type, an event with
// configuration "x" gets the first.
EventRules& EventManager::RulesOf(const Event& ev) {
    for (auto& rules : m_rules)
        if (!rules->Configuration.empty() && rules->Configuration == ev.configuration) return *rules;
    auto manager = m_managerMapping->TryGetEventManagerByEventId(ev.Id());
    // The manager's type is preferred to the event's own, which serves only when no manager knows
    // the id.
    auto type = manager ? manager->EventType() : ev.eventType;
    for (auto& rules : m_rules)
        if (rules->Configuration.empty() && rules->Type == type) return *rules;
    if (!m_defaultRules) m_defaultRules = New<EventRules>(EventType::None);
    return *m_defaultRules;
}

Ref<EventConfiguration> EventManager::GetConfiguration(const AnyEvent& ev) {
    return ev ? m_configurationProvider->Find(*ev) : nullptr;
}

// Stricter than taking part: an event that has ended is not active, even if a reward still waits.
// Without a type, events of every type pass.
EventList EventManager::GetActiveEvents(std::optional<EventType> type) {
    return Those(GetAllEvents(), [&](auto& ev) {
        return (!type || ev->eventType == *type) && HasEventStarted(ev) && IsEventReady(ev) && ev->IsPlayerEligible() &&
               !HasEventEnded(ev) && !IsSuspendedByGameMode(ev);
    });
}

EventManager::AnyEvent EventManager::GetActiveEvent(std::optional<EventType> type) {
    auto active = GetActiveEvents(type);
    return active.empty() ? nullptr : active.front();
}

AnyRef EventManager::FindEventById(TypeKey type, const std::string& id) {
    return Classes::Cast(type, GetEventById(id));
}

AnyRef EventManager::FindActiveEvent(TypeKey type, std::optional<EventType> eventType) {
    auto active = OfClass(type, GetActiveEvents(eventType));
    return active.empty() ? AnyRef() : Classes::Cast(type, active.front());
}

AnyRef EventManager::FindFirstEvent(TypeKey type) {
    auto all = OfClass(type, GetAllEvents());
    return all.empty() ? AnyRef() : Classes::Cast(type, all.front());
}

AnyRef EventManager::FindCurrentEvent(TypeKey type, bool ignoreGameMode) {
    auto current = GetCurrentEventOf(type, ignoreGameMode);
    return current ? Classes::Cast(type, current) : AnyRef();
}

// The event must survive the sorting and pruning of GetAllParticipatingEvents, so one for which
// there is no room is not current. Among the rest, the one ending soonest wins.
Ref<Event> EventManager::GetCurrentEventOf(TypeKey type, bool ignoreGameMode) {
    auto candidates = OfClass(type, GetAllEvents());
    if (candidates.empty()) return {};
    auto participating = GetAllParticipatingEvents(/*onlyEligible=*/true, ignoreGameMode);
    return FirstToEnd(Those(candidates, [&](auto& ev) { return std::ranges::count(participating, ev) > 0; }));
}

// An ended event takes precedence over a running one. The running ones are tested directly with
// IsParticipatingInEvent, so neither pruning nor missing assets exclude them here.
EventManager::AnyEvent EventManager::FindEndedOrCurrentEvent(TypeKey type) {
    auto candidates = Those(OfClass(type, GetAllEvents()), [&](auto& ev) { return !IsSuspendedByGameMode(ev); });
    if (auto ended = FirstThat(candidates, [&](auto& ev) { return HasEventEnded(ev); })) return ended;
    return FirstToEnd(Those(candidates, [&](auto& ev) { return IsParticipatingInEvent(ev, /*onlyEligible=*/true); }));
}

Ref<Event> EventManager::GetEventWithSpawnables() {
    return FirstThat(GetAllEvents(), [&](auto& ev) {
        if (!m_gameModeService->Rules().SpawnsEventTokens || !IsEventReady(ev) || HasEventEnded(ev)) return false;
        auto config = GetConfiguration(ev);
        // IsEventReady has already ruled out a missing configuration, so config can be used
        // without a test. Keep that order.
        if (!config->SpawnDefinitions || !IsParticipatingInEvent(ev, /*onlyEligible=*/true)) return false;
        if (config->ScoreType() == EventScoreType::FirstAttempt && !IsFirstTry(/*zeroBased=*/true)) return false;
        return RulesOf(*ev).SpawnsTokens(*ev);
    });
}

// Events with a movesLeftMax of 0 are left out, as are locked challenges, ended events and those
// with all rewards claimed.
std::vector<EventManager::AnyEvent> EventManager::GetAllEventsWithMovesLeft() {
    auto events = Those(GetAllParticipatingEvents(/*onlyEligible=*/true), [&](auto& ev) {
        return ev->movesLeftMax >= 1 && !ev->ChallengeLocked() && !HasEventEnded(ev) && !ev->AllEventRewardsClaimed();
    });
    return {events.begin(), events.end()};
}

// --- taking part

bool EventManager::IsEventReady(const Ref<Event>& ev) {
    return ev && ev->end >= 1 && m_assetBundles->IsAssetBundleReady(*ev) && GetConfiguration(ev);
}

// The rules may settle the question either way; only when they give no answer do time and rewards
// decide. An ended event with a reward left therefore still counts, and its player can come back
// for it.
bool EventManager::IsParticipatingInEvent(const Ref<Event>& ev, bool onlyEligible) {
    if (!GetConfiguration(ev) || (onlyEligible && !ev->IsPlayerEligible())) return false;
    if (auto own = RulesOf(*ev).Participates(*ev)) return *own;
    if (HasEventStarted(ev) && !HasEventEnded(ev)) return true;
    return m_eventRewardService->HasRewardForEvent(ev, /*includeEmpty=*/true);
}

// A mode that affects other events suspends none. In any other mode only events whose rules run in
// their own mode go on, and a null event counts as suspended.
bool EventManager::IsSuspendedByGameMode(const Ref<Event>& ev) {
    return !m_gameModeService->AffectsOtherEvents() && !(ev && RulesOf(*ev).RunsInOwnMode());
}

EventList EventManager::GetAllParticipatingEvents(bool onlyEligible, bool ignoreGameMode) {
    auto events = Those(GetAllEvents(), [&](auto& ev) {
        bool takesPart = false;  // One broken event must not hide the others.
        Guarded("EventManager", [&] {
            takesPart = IsEventReady(ev) && IsParticipatingInEvent(ev, onlyEligible) &&
                        (ignoreGameMode || !IsSuspendedByGameMode(ev));
        });
        return takesPart;
    });
    // Sorting comes before pruning, so the pruning step receives the events in their order of
    // priority.
    return m_eventPriorization->PruneParticipatingEvents(
        m_eventPriorization->SortParticipatingEvents(std::move(events)));
}

EventList EventManager::GetAllParticipatingEvents(bool onlyEligible) {
    return GetAllParticipatingEvents(onlyEligible, /*ignoreGameMode=*/false);
}

// NimbraPeak events do not count here, so the answer can be false while GetAllParticipatingEvents
// is not empty.
bool EventManager::IsParticipatingInAnyEvent() {
    return std::ranges::any_of(GetAllParticipatingEvents(/*onlyEligible=*/true),
                               [](auto& ev) { return ev->eventType != EventType::NimbraPeak; });
}

bool EventManager::IsPartOfParticipatingEvents(const AnyEvent& ev) {
    return ev && std::ranges::any_of(GetAllParticipatingEvents(/*onlyEligible=*/true),
                                     [&](auto& other) { return other->Id() == ev->Id(); });
}

bool EventManager::IsConfigurationParticipating(const std::string& configuration) {
    return std::ranges::any_of(GetAllParticipatingEvents(/*onlyEligible=*/true),
                               [&](auto& ev) { return ev->configuration == configuration; });
}

// Either the link set by TakeIn or the name is enough. The name is lowered first, so
// "SummerChallenge" matches as well.
bool EventManager::IsChallengeMode(const Event& ev) {
    return !ev.requiredEventId.empty() || ToLower(ev.configuration).find("challenge") != std::string::npos;
}

bool EventManager::IsChallengeReady(const Event& ev) {
    return !IsChallengeMode(ev) || GetEventById(ev.requiredEventId);
}

// --- time and status

bool EventManager::HasStatus(const AnyEvent& ev, EventStatus status) {
    auto manager = ev ? m_managerMapping->TryGetEventManagerByEventId(ev->Id()) : nullptr;
    return manager && manager->StatusMatches(ev->Id(), status);
}

bool EventManager::HasEventStarted(const AnyEvent& ev) {
    auto event = ev.As<Event>();
    return event && m_time->GetTimeMs() >= event->start;
}

bool EventManager::HasEventEnded(const AnyEvent& ev) { return HasStatus(ev, EventStatus::Ended); }

// The start time opens the warm-up, and play waits until it is over. With a start at 1,000,000 ms
// and a warm-up of 60 s, the clock at 1,030,000 ms gives -30 + 60 = 30 s to go, so this is true;
// at 1,060,000 ms it is false.
bool EventManager::IsWarmingUp(const AnyEvent& ev) {
    auto event = ev.As<Event>();
    return event && m_time->GetTimeMs() > event->start && GetTimeUntilStart(*event) > 0;
}

double EventManager::GetTimeLeft(const AnyEvent& ev) { return ev->GetTimeLeft(m_time->GetTimeMs()); }

double EventManager::GetTimeUntilStart(const Event& ev) {
    // The times are in milliseconds and the warm-up in seconds, so the difference is divided
    // before the two are added. The cast comes first and keeps fractions of a second.
    return static_cast<double>(ev.start - m_time->GetTimeMs()) / 1000 + ev.warmUpTimeSeconds;
}

bool EventManager::IsEventCompleted(const std::string& eventId, bool valueIfNotFound) {
    auto ev = GetEventById(eventId);
    return ev ? ev->RewardsClaimed() : valueIfNotFound;
}

bool EventManager::IsOffline(const Ref<Event>& ev) {
    auto config = GetConfiguration(ev);
    if (!config) return false;
    bool syncFailed = m_clientOperationManager->LastSyncStatus() == records::SyncStatus::Failed;
    // The rules may answer for themselves. Otherwise a failed sync puts only events with other
    // players offline, as a single player event can go on without the server.
    return RulesOf(*ev).IsOffline(*ev).value_or(syncFailed && !config->IsSinglePlayer());
}

bool EventManager::IsOnGoingEvent(const Ref<Event>& ev) { return RulesOf(*ev).IsOngoing(ev); }

// --- what the player has seen

bool EventManager::HasEventInfoBeenShown(const AnyEvent& ev) {
    auto config = GetConfiguration(ev);
    if (!config) return false;
    // The key holds one id per configuration, the latest. If "a" was shown and then "b" of the
    // same configuration, the key holds "b" and the set holds "a", so both count as shown.
    auto shown = m_userPrefs->GetString(config->StartShownPrefsKey());
    return shown == ev->Id() || (!shown.empty() && m_duplicatedStartShownEvents.contains(ev->Id()));
}

bool EventManager::HasEventStartBeenSeen(const Ref<Event>& ev) { return HasStatus(ev, EventStatus::StartSeen); }

bool EventManager::HasInfoBeenSeen(const Ref<Event>& ev) { return HasStatus(ev, EventStatus::InfoSeen); }

int EventManager::GetViewCount(const Ref<Event>& ev) {
    auto config = GetConfiguration(ev);
    return config ? m_userData->GetInt(config->EventViewCountPrefsKey()) : 0;
}

void EventManager::IncreaseViewCount(const Ref<Event>& ev) {
    auto config = GetConfiguration(ev);
    if (!config) return;
    // The count is widened before the addition, so the sum cannot overflow an int.
    m_userData->Set(config->EventViewCountPrefsKey(), int64_t(GetViewCount(ev)) + 1);
    // A locked challenge has its view counted, but its start is not marked as shown, so it can
    // still be presented once it unlocks.
    if (ev->ChallengeLocked()) return;
    // The former id must be saved before SetStartShownPrefsKey overwrites it.
    if (auto former = m_userPrefs->GetString(config->StartShownPrefsKey()); !former.empty())
        m_duplicatedStartShownEvents.insert(former);
    SetStartShownPrefsKey(ev);
}

void EventManager::ResetViewCount(const Ref<Event>& ev) {
    // A count other than 0 implies a configuration, since GetViewCount returns 0 without one. The
    // second lookup therefore needs no test.
    if (GetViewCount(ev) != 0) m_userData->Delete(GetConfiguration(ev)->EventViewCountPrefsKey());
}

void EventManager::SetStartShownPrefsKey(const Ref<Event>& ev) {
    if (auto config = GetConfiguration(ev)) m_userPrefs->SetString(config->StartShownPrefsKey(), ev->Id());
}

void EventManager::SetInfoSeen(const Event& ev) {
    if (auto manager = m_managerMapping->TryGetEventManagerByEventId(ev.Id()))
        manager->EventViewStats()->SetInfoSeen(ev);
}

void EventManager::SetLastScore(const Event& ev, int score) {
    if (auto manager = m_managerMapping->TryGetEventManagerByEventId(ev.Id()))
        manager->EventViewStats()->SetLastScore(ev, score);
}

// --- state

void EventManager::SetEventState(const std::string& eventId, const Parameters& state) {
    if (auto manager = m_managerMapping->TryGetEventManagerByEventId(eventId))
        manager->SetEventState(eventId, WriteJson(state), /*merge=*/true).Forget();
}

void EventManager::AddToEventState(const std::string& eventId, const Json& data, const std::string& key) {
    // Sends a single key and relies on SetEventState asking for a merge. The data goes in as JSON
    // text, not as a nested object.
    SetEventState(eventId, {{key, data.Write()}});
}

// The state key is ignored, because the manager finds the state by the id of the event alone.
Ref<EventStateBase> EventManager::FindEventState(const AnyEvent& ev, const std::string&) {
    auto manager = ev ? m_managerMapping->TryGetEventManagerByEventId(ev->Id()) : nullptr;
    return manager ? manager->TryGetEventState(ev->Id()) : nullptr;
}

}  // namespace game::events
