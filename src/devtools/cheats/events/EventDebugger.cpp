/*
 * Drives a panel that picks one of the player's events and changes it for testing. The selection
 * is an index into a list of event ids, and Selected asks the event manager for the event anew
 * each time. Several of the changes go through AfterPopup, which closes an open event popup and
 * acts a frame later, so those actions check again that the panel and the event still exist. The
 * panel listens for popups and finished operations only while it is shown. OnAwake has to run
 * before any label is written, because it saves the label texts that serve as templates.
 */
#include "devtools/cheats/events/EventDebugger.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"
#include "engine/scene/Scene.h"
#include "engine/text/RichText.h"
#include "events/framework/LeaderboardEvent.h"
#include "events/framework/SinglePlayerEvent.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "events/ui/EventPopup.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/SceneObjectExtensions.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/player/PlayerProfile.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/assets/BadgeSpriteMapping.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/events/EventContracts.h"
#include "shared/inventory/InventoryBase.h"

namespace game::devtools {

using events::Event;
using events::LeaderboardEvent;
using server::ClientOperationManager;
using ui::PopupHost;

constexpr int64_t TIME_TO_END = 5000;  // Milliseconds.

// Replaces the first occurrence only, and returns the text unchanged if the placeholder is
// missing.
static std::string Filled(std::string text, const std::string& name, const std::string& value) {
    if (auto at = text.find(name); at != std::string::npos) text.replace(at, name.size(), value);
    return text;
}

// Both ends can come up. Range leaves out its upper bound, hence the + 1.
static int RandomBetween(int least, int most) { return Random::Shared().Range(least, most + 1); }

void EventDebugger::Describe(Fields& f) {
    STORED(m_panel, m_addScoreButtonLabel, m_leaderboardAddPlayerButtonLabel, m_currentEventInfo);
    using Self = EventDebugger;
    f.Operation("ToggleEventDebuggerPanel", this, &Self::ToggleEventDebuggerPanel);
    f.Operation("PrevEvent", this, &Self::PrevEvent);
    f.Operation("NextEvent", this, &Self::NextEvent);
    f.Operation("SetScore", this, &Self::SetScore);
    f.Operation("SetLeaderboardScore", this, &Self::SetLeaderboardScore);
    f.Operation("AddScore", this, &Self::AddScore);
    f.Operation("AdvanceToNextReward", this, &Self::AdvanceToNextReward);
    f.Operation("ResetEventScore", this, &Self::ResetEventScore);
    f.Operation("ResetStartShown", this, &Self::ResetStartShown);
    f.Operation("EndCurrentEvent", this, &Self::EndCurrentEvent);
    f.Operation("AddLeaderboardPlayer", this, &Self::AddLeaderboardPlayer);
    f.Operation("AddLeaderboardPlayers", this, &Self::AddLeaderboardPlayers);
    f.Operation("AddLeaderboardPlayersWithHighScores", this, &Self::AddLeaderboardPlayersWithHighScores);
    f.Operation("RemoveAllLeaderboardPlayers", this, &Self::RemoveAllLeaderboardPlayers);
}

// The texts are saved before SetScore and SetLeaderboardScore overwrite them, or the placeholders
// would be lost. A change of 0 leaves the numbers at their defaults and just writes them into the
// labels, 5 and 0.
void EventDebugger::OnAwake() {
    m_originalAddScoreText = m_addScoreButtonLabel->Text();
    m_originalLeaderboardAddPlayerText = m_leaderboardAddPlayerButtonLabel->Text();
    m_originalEventInfoText = m_currentEventInfo->Text();
    SetScore(0);
    SetLeaderboardScore(0);
    m_panel->SetActive(false);
    UpdateEventData();
}

// The panel may be destroyed while it is shown. The handler of m_answerConnection holds a plain
// this, so it must be disconnected before the object goes away.
void EventDebugger::OnDestroyed() {
    m_popupConnection.Dispose();
    m_answerConnection.Dispose();
    SceneBehaviour::OnDestroyed();
}

// --- The selected event

std::string EventDebugger::SelectedEventId() const {
    // The index can be -1 after Select has found nothing, or lie past the end after the list has
    // shrunk.
    bool isInList = m_selectedEventIndex >= 0 && m_selectedEventIndex < std::ssize(m_currentEventIds);
    return isInList ? m_currentEventIds[static_cast<std::size_t>(m_selectedEventIndex)] : "";
}

Ref<Event> EventDebugger::Selected() { return m_eventManager->GetEventById(SelectedEventId()); }

// Empty if the selected event has no leaderboard by its type. Otherwise a missing leaderboard is
// created, so callers need to test only the event before they use its players.
Ref<LeaderboardEvent> EventDebugger::Competition() {
    auto competition = Selected().As<LeaderboardEvent>();
    if (competition && !competition->leaderboard) competition->leaderboard.emplace();
    return competition;
}

void EventDebugger::UpdateEventData() {
    m_currentEventIds.clear();
    for (auto& ev : m_eventManager->GetAllParticipatingEvents(/*onlyEligible=*/true))
        m_currentEventIds.push_back(ev->Id());
    // The index is kept as long as it fits the new list. It is a position and not an id, so it can
    // now stand for another event. With index 2 and a list of only 2 ids, it goes back to 0.
    if (SelectedEventId().empty()) m_selectedEventIndex = 0;
    UpdateInfo();
}

// Each update starts from the saved template, since the shown text no longer has its placeholders.
void EventDebugger::UpdateInfo() {
    auto ev = Selected();
    if (!ev) return m_currentEventInfo->SetText("No debug event started");
    auto text = Filled(m_originalEventInfoText, "{name}", ev->configuration);
    text = Filled(text, "{type}", ev->PlayerPrefsName());
    text = Filled(text, "{score}", std::to_string(ev->Score()));
    m_currentEventInfo->SetText(Filled(text, "{assetbundle}", ev->assetBundle));
}

void EventDebugger::Step(int by) {
    int count = static_cast<int>(m_currentEventIds.size());
    // Adding count keeps the left side of % from being negative when stepping back from the start:
    // with 3 events, index 0 and -1 give (0 - 1 + 3) % 3 = 2. From -1, a step forward lands on 0.
    if (count > 0) m_selectedEventIndex = (m_selectedEventIndex + by + count) % count;
    UpdateInfo();
}

void EventDebugger::ToggleEventDebuggerPanel() {
    bool isShown = !m_panel->IsActiveSelf();
    m_panel->SetActive(isShown);
    // Both connections are dropped in either direction, so showing the panel again cannot connect
    // it twice.
    m_popupConnection.Dispose();
    m_answerConnection.Dispose();
    if (!isShown) return;
    m_answerConnection = Signals::Connect<ClientOperationManager::OperationQueueSuccessEvent>([this] { UpdateInfo(); });
    m_popupConnection = PopupHost::Instance()->OnPopupOpened().Add(this, &EventDebugger::UpdateEventFromPopup);
    // The list must be filled before the popup is followed, because Select searches in it. A popup
    // that was open before the panel is looked up here, as its opening was signalled before the
    // connection existed.
    UpdateEventData();
    if (auto open = Scenes::Find<events::EventPopup>()) UpdateEventFromPopup(open);
}

void EventDebugger::UpdateEventFromPopup(const Ref<ui::Popup>& popup) {
    auto shown = popup.As<events::EventPopup>();
    if (!shown) return;
    // This may run long after the call, so the panel, the popup and its event are tested then and
    // not now.
    auto select = [self = Ref(this), shown] {
        if (self && shown && shown->EventReference()) self->Select(shown->EventReference()->Id());
    };
    if (shown->IsAppearing())  // It gets its event only after it has been opened.
        shown->RaiseAppeared().Add(select);
    else
        select();
}

void EventDebugger::Select(const std::string& eventId) {
    auto found = std::ranges::find(m_currentEventIds, eventId);
    // An event that is not in the list gives -1, so the panel selects nothing rather than staying
    // on the previous event.
    m_selectedEventIndex = found == m_currentEventIds.end() ? -1 : static_cast<int>(found - m_currentEventIds.begin());
    UpdateInfo();
}

void EventDebugger::AfterPopup(Action<> action) {
    auto popup = Scenes::Find<events::EventPopup>();
    if (!popup) return action();
    // The action is attached before Close is called, so that closing finds it in the list. If the
    // panel is gone by then, the action is dropped.
    popup->OnCloseActions().push_back([self = Ref(this), action] {  // The popup still runs to the end of this frame.
        if (self) runtime::SceneBehaviourExt::DoNextFrame(self, action);
    });
    popup->Close();
}

// --- Its score and its end

void EventDebugger::SetScore(int deltaScore) {
    // The parameter is a change and not the new value: 5 with -10 gives -5 and is raised to 1, and
    // 995 with 10 stops at 999.
    m_deltaScoreToAdd = std::clamp(m_deltaScoreToAdd + deltaScore, 1, 999);
    m_addScoreButtonLabel->SetText(Filled(m_originalAddScoreText, "{score}", std::to_string(m_deltaScoreToAdd)));
}

// The amount is read when the action runs, so a change made while the popup is closing still
// counts.
void EventDebugger::AddScore() {
    AfterPopup([self = Ref(this)] {
        if (self) self->AddToSelected(self->m_deltaScoreToAdd);
    });
}

void EventDebugger::AddToSelected(int score) {
    auto ev = Selected();
    if (!ev) return;
    m_eventManager->CheatAddEventScore(ev, score);
    // The event is fetched again after the change, so the mirroring works on what the manager
    // holds now.
    MirrorScore(Selected());
}

void EventDebugger::MirrorScore(const Ref<Event>& ev) {
    if (auto competition = ev.As<LeaderboardEvent>()) competition->ShowOwnScore(m_playerProfile->GetPlayerTag());
    // This panel listens to the signal itself while it is shown, so sending it also refreshes the
    // score in the info text.
    Signals::Send<ClientOperationManager::OperationQueueSuccessEvent>();
}

// The popup may stay for a while, as during a lesson. So the next reward is looked up when its turn comes.
void EventDebugger::AdvanceToNextReward() {
    AfterPopup([self = Ref(this)] {
        auto ladder = self ? self->Selected().As<events::SinglePlayerTierEvent>() : nullptr;
        // Events of another type are left alone. The points are added as they are, without the
        // limit of 999 that SetScore keeps.
        if (ladder) self->AddToSelected(ladder->GetScoreToNextReward());
    });
}

void EventDebugger::ResetEventScore() {
    AfterPopup([self = Ref(this)] {
        auto ev = self ? self->Selected() : nullptr;
        if (!ev) return;
        // The score is set on the event directly and no signal is sent, so the saving and the
        // refresh of the info text are done here.
        ev->SetScore(0);
        self->m_userPrefs->Save();
        self->UpdateInfo();
    });
}

void EventDebugger::ResetStartShown() {
    if (auto ev = Selected()) m_eventManager->ResetStartShownPrefsKey(ev);
}

void EventDebugger::EndCurrentEvent() {
    auto ev = Selected();
    if (!ev) return;
    // The end is in milliseconds of server time: at 1,000,000 it becomes 1,005,000. The rewards
    // are put into the inventory at once and do not wait for that moment.
    ev->end = m_clientOperations->ServerUtcTime() + TIME_TO_END;
    CreateEndRewards(ev);
    Signals::Send<ClientOperationManager::OperationQueueSuccessEvent>();
}

void EventDebugger::CreateEndRewards(const Ref<Event>& ev) {
    auto config = m_eventManager->GetConfiguration(ev);
    // Without a configuration there is no source type for the bundle, so none is added; the end
    // set by the caller stays.
    if (!config) return;
    std::vector<records::InventoryItemStacked> items;
    auto collection = ev.As<events::LevelCollectionEvent>();
    // The badge shows no place if the player has not earned one, as in a kite festival without enough points.
    if (collection && collection->BadgePosition() > 0)
        items = events::RewardsOfPlace(collection->rewards, collection->position - 1);
    // The claim of this bundle ends the event, so it is there even without a prize.
    m_inventory->InventoryItems()->AddBundle(
        New<records::InventoryItemBundle>(m_eventManager->GetEventExtraBundleId(*ev), config->BundleSourceType(),
                                          events::EventManager::CreateEventSourceData(*ev), "", items));
    m_inventory->SetInventoryDirty();
}

// --- Its leaderboard

void EventDebugger::SetLeaderboardScore(int deltaScore) {
    m_leaderboardPlayerScore = std::clamp(m_leaderboardPlayerScore + deltaScore, 0, 999);
    m_leaderboardAddPlayerButtonLabel->SetText(
        Filled(m_originalLeaderboardAddPlayerText, "{score}", std::to_string(m_leaderboardPlayerScore)));
}

void EventDebugger::AddLeaderboardPlayer() {
    auto competition = Competition();
    // The limit here is that of the panel. The size of the group is applied by Room, which only
    // the two methods that add several players use.
    if (!competition || std::ssize(competition->leaderboard->players) >= MOST_PLAYERS) return;
    records::Player player;
    int number = RandomBetween(1, 99'999);
    player.avatar = m_badgeSpriteMapping->GetRandomPlayerBadgeId();
    player.playerLevel = RandomBetween(2, 998);
    player.name = player::PlayerProfile::GetRandomName();
    player.teamName = player::PlayerProfile::GetRandomName();
    player.tag = Owner()->Name() + "_tag" + std::to_string(number);  // Rows are told apart by their tags.
    player.playerTag = "randomTag" + std::to_string(number);
    player.score = m_leaderboardPlayerScore;
    player.medals = GenerateRandomMedals();
    competition->leaderboard->players.push_back(player);
    competition->ShowOwnScore(m_playerProfile->GetPlayerTag());
}

// One time in four there are no medals at all. Otherwise bronze comes up in 2 of 3 cases, silver
// in 1 of 3 and gold in 1 of 5, independently, so the map can still be empty. A kind that was not
// drawn has no entry, rather than a 0.
std::map<std::string, int> EventDebugger::GenerateRandomMedals() {
    std::map<std::string, int> medals;
    if (RandomBetween(0, 3) == 0) return medals;
    if (RandomBetween(0, 2) <= 1) medals["bronze"] = RandomBetween(1, 14);
    if (RandomBetween(0, 2) == 0) medals["silver"] = RandomBetween(1, 9);
    if (RandomBetween(0, 4) == 0) medals["gold"] = RandomBetween(1, 4);
    return medals;
}

// A test event may lack the size of its group, and is then filled as far as the panel allows.
static int Room(const LeaderboardEvent& competition) {
    // A group of 30 with 12 players has room for 18, and one without a size for 50 - 12 = 38. The
    // result is negative for an overfull group, and the loops that count down from it then do not
    // run.
    int size = competition.leagueGroupSize > 0 ? competition.leagueGroupSize : EventDebugger::MOST_PLAYERS;
    return std::min(size, EventDebugger::MOST_PLAYERS) - static_cast<int>(competition.leaderboard->players.size());
}

void EventDebugger::AddLeaderboardPlayers(int players) {
    auto competition = Competition();
    for (int i = std::min(players, competition ? Room(*competition) : 0); i > 0; --i) {
        // AddLeaderboardPlayer takes its score from this field, so the random value is passed
        // through it and the last one stays there afterwards.
        m_leaderboardPlayerScore = RandomBetween(1, 98);
        AddLeaderboardPlayer();
    }
}

void EventDebugger::AddLeaderboardPlayersWithHighScores(int players) {
    auto competition = Competition();
    if (!competition || competition->leaderboard->players.empty()) return;
    // The first player is taken as the leader, so the list has to be ordered from the best down.
    // The score is read once, before the loop, so the new players do not push each other higher.
    int top = competition->leaderboard->players.front().score;
    for (int i = std::min(players, Room(*competition)); i > 0; --i) {
        // A top score of 40 gives 40 to 79, so a tie with the leader is possible. For 0 the range
        // would run from 0 to -1, which is why that case is handled apart.
        m_leaderboardPlayerScore = top == 0 ? 0 : RandomBetween(top, 2 * top - 1);
        AddLeaderboardPlayer();
    }
}

void EventDebugger::RemoveAllLeaderboardPlayers() {
    AfterPopup([self = Ref(this)] {
        auto competition = self ? self->Competition() : nullptr;
        if (!competition) return;
        // Everyone but the player is removed, told apart by tag, so real opponents go as well as
        // made-up ones.
        std::erase_if(competition->leaderboard->players,
                      [&](auto& player) { return player.tag != self->m_playerProfile->GetPlayerTag(); });
        competition->ShowOwnScore(self->m_playerProfile->GetPlayerTag());
        self->m_userPrefs->Save();
    });
}

COMPONENT(EventDebugger);

}  // namespace game::devtools
