// EventDebugger is a small panel over the home screen. It steps through the events in which the player takes part, or
// follows the popup of one, and changes that event: its score, its leaderboard and its end.
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::events {
class EventManager;
class EventPopup;
class LeaderboardEvent;
}  // namespace game::events

namespace game::server {
class ClientOperationManager;
}

namespace game::devtools {

class EventDebugger : public runtime::SceneBehaviour {
public:
    static constexpr int MOST_PLAYERS = 50;

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnDestroyed() override;

    std::string SelectedEventId() const;  // Empty if there is none.

    void ToggleEventDebuggerPanel();

    void PrevEvent() { Step(-1); }

    void NextEvent() { Step(1); }

    void SetScore(int deltaScore);             // Changes the points that AddScore adds: 1 to 999.
    void SetLeaderboardScore(int deltaScore);  // Changes the points of the next made-up player: 0 to 999.
    void AddScore();
    void AdvanceToNextReward();
    void ResetEventScore();
    void ResetStartShown();
    void EndCurrentEvent();  // The event ends in five seconds, and its prize waits.
    void AddLeaderboardPlayer();
    void AddLeaderboardPlayers(int players);
    void AddLeaderboardPlayersWithHighScores(int players);  // Above the player who leads.
    void RemoveAllLeaderboardPlayers();

private:
    Ref<events::Event> Selected();
    Ref<events::LeaderboardEvent> Competition();
    void Step(int by);
    void UpdateEventData();
    void UpdateInfo();
    void UpdateEventFromPopup(const Ref<ui::Popup>& popup);
    void Select(const std::string& eventId);
    // Runs the action once the open popup of an event has closed, or at once.
    void AfterPopup(Action<> action);
    void AddToSelected(int score);
    void MirrorScore(const Ref<events::Event>& ev);
    void CreateEndRewards(const Ref<events::Event>& ev);
    static std::map<std::string, int> GenerateRandomMedals();

    Ref<Entity> m_panel;
    Ref<RichText> m_addScoreButtonLabel, m_leaderboardAddPlayerButtonLabel, m_currentEventInfo;
    std::string m_originalAddScoreText, m_originalLeaderboardAddPlayerText, m_originalEventInfoText;
    std::vector<std::string> m_currentEventIds;
    int m_selectedEventIndex = 0, m_deltaScoreToAdd = 5, m_leaderboardPlayerScore = 0;
    Token m_popupConnection, m_answerConnection;  // While the panel is shown.
    Inject<events::EventManager> m_eventManager;
    Inject<events::IEventPlayerProfile> m_playerProfile;
    Inject<inventory::InventoryBase> m_inventory;
    Inject<assets::BadgeSpriteMapping> m_badgeSpriteMapping;
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<server::ClientOperationManager> m_clientOperations;
};

}  // namespace game::devtools
