/*
 * Stores the player's win streak in the remote user preferences and applies the results of levels
 * to it. Most setters go through Change, which reads the whole state, alters it and writes all of
 * it back with SetEventState. The refreshed manager's GetParticipatingEvent also sets
 * UseTovinWinStreak, which selects the keys for the introduction and the tutorial. It must
 * therefore run before those flags are read or written.
 */
#include "events/kinds/winstreak/WinStreakEvents.h"

#include "events/framework/EventClass.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/contracts/IEventServices.h"

namespace game::events::winstreak {

namespace {

using Written = WinStreakEventManagerBase::Written;

// The key contains no event id, so the streak carries over when one event follows another.
constexpr const char* WIN_STREAK_KEY = "WinStreak";
constexpr const char* LAST_SHOWN_STREAK_KEY = "WinStreakLastShown";
constexpr const char* TOKENS_LAST_SHOWN_PLAY_BUTTON_KEY = "WinStreakTokensPlayButton";
constexpr const char* LEVEL_STARTED_KEY = "WinStreak_started";
// Holds the id of the event that last wrote the state. GetWinStreak compares it to tell whether
// the streak belongs to the event at hand.
constexpr const char* EVENT_ID_KEY = "WinStreakId";
// The two suffixes are not full keys; EditionKey puts the edition's prefix before them.
constexpr const char* START_SHOWN_SUFFIX = "IdStartShown";
constexpr const char* TUTORIAL_SHOWN_SUFFIX = "TutorialShown";

}  // namespace

// --- Records.

int TotalAmount(const BoosterList& boosters) {
    int total = 0;
    for (auto& entry : boosters) total += entry.amount;
    return total;
}

void WinStreakEventBase::Describe(Fields& f) {
    LevelCollectionEvent::Describe(f);
    f("fullResetOnFail", FullResetOnFail);
}

void WinStreakEvent::Describe(Fields& f) {
    WinStreakEventBase::Describe(f);
    f("boosters", Boosters);
}

// Starts as the regular edition. IsTovinWinStreak becomes true only when the configuration is
// replaced by that edition's name.
WinStreakEventRefreshed::WinStreakEventRefreshed() {
    eventType = records::EventType::WinStreakRefreshed;
    configuration = "WinStreakRefreshed";
}

void WinStreakEventRefreshed::Describe(Fields& f) {
    WinStreakEventBase::Describe(f);
    // The plain event uses the same "boosters" key for a list of names, while here it holds one
    // list of boosters for each step. The shared base therefore leaves the key to its subclasses.
    f("boosters", BoostersData)("showTimer", ShowTimer);
}

BoosterList WinStreakEventRefreshed::GetHighestWinStreakBoosters(int streak) const {
    // With five steps of which the third is empty, a streak of 3 returns the second step and a
    // streak of 9 the fifth. The lower bound is applied first, so an event without steps gives 0
    // and the loop does not run.
    for (auto step = static_cast<std::size_t>(std::min(std::max(streak, 1), TiersCount())); step > 0; --step)
        if (!BoostersData[step - 1].empty()) return BoostersData[step - 1];
    return {};
}

void WinStreakEventState::Describe(Fields& f) {
    CoreEventState::Describe(f);
    f("WinStreakCount", WinStreakCount)("LastShownStreak", LastShownStreak);
    f("LastShownTokenPlayButton", LastShownTokenPlayButton)("LevelStarted", LevelStarted)("IntroShown", IntroShown);
}

// --- The streak in the user data.

std::string WinStreakEventManagerBase::EditionKey(const char* suffix) const {
    // Gives "WinStreakTovinTutorialShown" for Tovin's edition and "WinStreakTutorialShown" for the
    // other. Changing a prefix would lose the flags that players have saved.
    return std::string(UseTovinWinStreak ? "WinStreakTovin" : "WinStreak") + suffix;
}

Ref<EventStateBase> WinStreakEventManagerBase::TryGetEventState(const std::string& eventId) {
    if (!TryGetEvent(eventId)) return nullptr;
    // The state is built anew on each call, so changes to it are lost unless it is passed to
    // SetEventState.
    auto state = New<WinStreakEventState>();
    state->WinStreakCount = m_remoteUserPrefs->GetInt(WIN_STREAK_KEY, 0);
    state->LastShownStreak = m_remoteUserPrefs->GetInt(LAST_SHOWN_STREAK_KEY, 0);
    state->LastShownTokenPlayButton = m_remoteUserPrefs->GetInt(TOKENS_LAST_SHOWN_PLAY_BUTTON_KEY, 0);
    state->LevelStarted = m_remoteUserPrefs->GetString(LEVEL_STARTED_KEY, "0") == "1";
    // The preference holds an event id and not a flag, so a new event counts as not yet
    // introduced.
    state->IntroShown = m_remoteUserPrefs->GetString(EditionKey(START_SHOWN_SUFFIX), "") == eventId;
    return state;
}

Written WinStreakEventManagerBase::SetEventState(std::string eventId, Ref<EventStateBase> state, CancelToken) {
    // A state of another type throws here, before anything has been written.
    auto& streak = dynamic_cast<WinStreakEventState&>(*state);
    m_remoteUserPrefs->SetString(EVENT_ID_KEY, eventId);
    m_remoteUserPrefs->SetInt(WIN_STREAK_KEY, streak.WinStreakCount);
    m_remoteUserPrefs->SetInt(LAST_SHOWN_STREAK_KEY, streak.LastShownStreak);
    m_remoteUserPrefs->SetInt(TOKENS_LAST_SHOWN_PLAY_BUTTON_KEY, streak.LastShownTokenPlayButton);
    m_remoteUserPrefs->SetString(LEVEL_STARTED_KEY, streak.LevelStarted ? "1" : "0");
    m_remoteUserPrefs->SetString(EditionKey(START_SHOWN_SUFFIX), eventId);
    return FromResult(EventRequestResponse::NoError);
}

// Without an event there is no streak, and no introduction to show.
WinStreakEventState WinStreakEventManagerBase::StateOf(const AnyStreak& evt) {
    // The null check comes first because the event's id is needed for the lookup.
    if (auto state = evt ? TryGetEventState(evt->Id()) : nullptr) return *state.As<WinStreakEventState>();
    WinStreakEventState none;
    none.IntroShown = true;
    return none;
}

// Answers InvalidEventId for an unknown event and writes nothing. The change runs before this
// returns, and since all fields are written together, it should touch just those it means to
// alter.
Written WinStreakEventManagerBase::Change(const std::string& eventId, const Action<WinStreakEventState&>& change) {
    auto state = TryGetEventState(eventId);
    if (!state) return FromResult(EventRequestResponse::InvalidEventId);
    change(*state.As<WinStreakEventState>());
    return SetEventState(eventId, state);
}

int WinStreakEventManagerBase::GetWinStreak(const AnyStreak& evt, bool limitToEventBoosterAmount,
                                            bool resetBetweenEvents) {
    // A streak last written under another event reads as 0, but the stored count is left alone.
    if (!evt || (resetBetweenEvents && GetLastEventId() != evt->Id())) return 0;
    int streak = StateOf(evt).WinStreakCount;
    // With 5 steps, a stored streak of 7 reads as 5 when limited and as 7 when not.
    return limitToEventBoosterAmount ? std::clamp(streak, 0, evt->TiersCount()) : streak;
}

// The flag belongs to the edition and not to one event, so a later event of the same edition does
// not repeat the tutorial.
bool WinStreakEventManagerBase::GetTutorialShown() {
    return m_remoteUserPrefs->GetBool(EditionKey(TUTORIAL_SHOWN_SUFFIX), false);
}

std::string WinStreakEventManagerBase::GetLastEventId() { return m_remoteUserPrefs->GetString(EVENT_ID_KEY, ""); }

Written WinStreakEventManagerBase::SetWinStreak(const std::string& eventId, int value) {
    return Change(eventId, [=](WinStreakEventState& state) { state.WinStreakCount = value; });
}

Written WinStreakEventManagerBase::SetLastShownWinStreak(const std::string& eventId, int value) {
    return Change(eventId, [=](WinStreakEventState& state) { state.LastShownStreak = value; });
}

Written WinStreakEventManagerBase::SetLastShownTokenPlayButton(const std::string& eventId, int value) {
    // An unchanged value needs no write. An unknown event does not stop here but goes on to
    // Change, which reports it.
    if (auto evt = FindEvent(eventId); evt && GetLastShownTokenPlayButton(evt) == value)
        return FromResult(EventRequestResponse::NoError);
    return Change(eventId, [=](WinStreakEventState& state) { state.LastShownTokenPlayButton = value; });
}

Written WinStreakEventManagerBase::SetIntroShown(const std::string& eventId, bool value) {
    return Change(eventId, [=](WinStreakEventState& state) { state.IntroShown = value; });
}

Written WinStreakEventManagerBase::SetTutorialShown(bool value) {
    // Bypasses Change, as no event id is involved, so it neither marks an introduction as shown
    // nor alters the last event's id.
    m_remoteUserPrefs->SetBool(EditionKey(TUTORIAL_SHOWN_SUFFIX), value);
    return FromResult(EventRequestResponse::NoError);
}

Written WinStreakEventManagerBase::SetLevelStarted(const std::string& eventId, bool value) {
    return Change(eventId, [=](WinStreakEventState& state) { state.LevelStarted = value; });
}

// The count is not capped at the number of steps, since readers apply that limit themselves. The
// flag and the count change in one write, so the level cannot be counted as failed afterwards by
// ResetWinStreak.
Written WinStreakEventManagerBase::LevelCompleted(const std::string& eventId) {
    return Change(eventId, [](WinStreakEventState& state) {
        state.LevelStarted = false;
        ++state.WinStreakCount;
    });
}

Written WinStreakEventManagerBase::LevelFailed(const std::string& eventId) {
    return Change(eventId, [evt = FindEvent(eventId)](WinStreakEventState& state) {
        state.LevelStarted = false;
        // A streak of 4 drops to 0 with a full reset and to 3 without, and 0 stays 0. The stored
        // count is what shrinks: with 5 steps, 7 becomes 6, which still reads as a full streak
        // when limited.
        state.WinStreakCount = evt->FullResetOnFail ? 0 : std::max(state.WinStreakCount - 1, 0);
    });
}

// The event must be joined, and both level conditions must hold; any one of them failing rules it
// out.
bool WinStreakEventManagerBase::CanParticipateIn(const Event& evt) {
    return IsEventJoined(evt) && StatusMatches(evt.Id(), records::EventStatus::PlayerLevelEligible) &&
           StatusMatches(evt.Id(), records::EventStatus::SagaLevelEligible);
}

// --- The two kinds.

Ref<WinStreakEvent> WinStreakEventManager::GetParticipatingEvent() {
    for (auto& evt : Events())
        if (CanParticipateIn(*evt)) return evt.As<WinStreakEvent>();
    return nullptr;
}

Ref<WinStreakEventRefreshed> WinStreakEventRefreshedManager::GetParticipatingEvent() {
    Ref<WinStreakEventRefreshed> chosen;
    for (auto& held : Events()) {
        auto evt = held.As<WinStreakEventRefreshed>();
        // Among events of the same edition the first eligible one stays. Eligibility is tested
        // only for an event that would replace the chosen one.
        bool isPreferred = !chosen || (evt->IsTovinWinStreak() && !chosen->IsTovinWinStreak());
        if (isPreferred && CanParticipateIn(*evt)) chosen = evt;
    }
    // This is also cleared when no event is found, so the regular edition's keys apply then.
    UseTovinWinStreak = chosen && chosen->IsTovinWinStreak();
    return chosen;
}

int WinStreakEventRefreshedManager::GetStreak(const AnyStreak& evt, bool limitToEventBoosterAmount) {
    return GetWinStreak(evt, limitToEventBoosterAmount, /*resetBetweenEvents=*/false);
}

// A level that has ended has already been paid for, so only an unfinished one can cost the streak.
bool WinStreakEventRefreshedManager::WinStreakResetConditionsAreMet(const std::string& eventId) {
    // An unknown event reads as not started, so the answer is false. It is false too at a streak
    // of 0, where there is nothing to lose.
    auto evt = FindEvent(eventId);
    return GetLevelStarted(evt) && GetStreak(evt, /*limitToEventBoosterAmount=*/true) > 0;
}

void WinStreakEventRefreshedManager::ResetWinStreak(const std::string& eventId) {
    // LevelFailed clears the started flag, so a second call for the same level does not cost
    // another step.
    if (GetLevelStarted(FindEvent(eventId))) LevelFailed(eventId).Forget();
}

Written WinStreakEventRefreshedManager::RestoreWinStreak(std::string eventId, int streak, CancelToken) {
    // Restoring 0 or less leaves the current streak as it is and still reports success. For an
    // unknown event the call goes on, so that SetWinStreak returns InvalidEventId.
    if (streak <= 0 && TryGetEvent(eventId)) return FromResult(EventRequestResponse::NoError);
    return SetWinStreak(eventId, streak);
}

int WinStreakEventRefreshedManager::MilestoneRewardUnlock(const Event& evt) {
    // Not limited, so it can exceed MilestoneRewardsTotal: a streak of 7 in an event of 5 steps is
    // reported as 7.
    return GetStreak(FindEvent(evt.Id()), /*limitToEventBoosterAmount=*/false);
}

EVENT_CLASS(WinStreakEvent);
EVENT_CLASS(WinStreakEventRefreshed);
EVENT_LIST(5, "winStreakEvents", WinStreakEvent);
EVENT_LIST(6, "winStreakRefreshEvents", WinStreakEventRefreshed);

}  // namespace game::events::winstreak
