// The shared popup of leaderboard events: the ranking while the event runs, and the podium and the prize after it.
// A kind changes it through the leaderboard hooks of its EventRules, or derives a popup of its own.
#pragma once
#include "events/ui/EventLeaderboardRow.h"
#include "events/ui/EventPopup.h"
#include "shared/Forward.h"
#include "shared/contracts/signals/InventorySignals.h"

namespace game::events {

class EventPodium;
class EventPopupSwapButton;
class LeaderboardEvent;
class LeaderboardRowList;
struct Leaderboard;

class EventLeaderboardPopup : public EventPopup {
public:
    using Row = Ref<EventLeaderboardRow>;

    void Describe(Fields& f) override;
    void OnStart() override;
    void BackButtonPress() override;  // Once the event has ended, this claims the prize.
    bool ShowPopupPreview(int index) override;
    void Setup(const Ref<Event>& ev, Action<> onCloseCallback) override;

    Ref<Event> GetEvent();  // It returns null once the event is gone.
    float RowHeight() const;
    void OnLeaderboardScrolled();
    static void GiveEventMedal(int position);  // The first three places win one.

protected:
    void OnAppeared() override;

    virtual bool SubscribeBaseClaimButton() const { return true; }

    // These run whenever a row comes into view. Rows are reused, so each must replace all that the other has shown.
    virtual void SetupRow(const Row& row, int index);  // The index is that of the player.

    virtual void SetupExtraRow(const Row&) {}

    // While the event runs, this line stands for no player, but for something like the place that the player would
    // reach. The list opens there.
    virtual std::optional<int> ExtraRowLine(const LeaderboardEvent&) { return {}; }

    Row RowOf(int index);  // Makes the player's row if need be. It is null for a player without one.
    Row ExtraRow();        // It is null if there is none.
    void HideStateObjects();
    void ApplySkin(const Ref<skins::EventSkin>& skin);
    void RefreshData(Action<> onDone);
    void UpdateLeaderboard(bool eventEnded);
    void HighlightPlayer();
    void ShowOngoingEvent();
    void ShowEndedEvent();
    void SetOngoingText(const Ref<Event>& ev);
    void SetEndedText(const Event& ev, bool showRewardsText);
    void SetupSwapButton();
    Routine UpdateLoop();
    void Claim();  // Only the first call counts.

    Ref<Entity> LeaderBoardContents;  // Its first child is the template of a row.
    Ref<Entity> m_list;               // Hidden at the end if there is nobody to show, such as without a team.
    Row LocalPlayerRow;
    Ref<events::EventPodium> EventPodium;
    std::vector<Ref<Entity>> LeaderboardEventObjects, TeamLevelEventObjects;
    Ref<Entity> TeamLevelEventProgressBar;  // The place for the bar of a team event.
    Ref<Image> PlayerRowTrophyImage, LocalPlayerRowTrophyImage;
    Ref<Entity> ClaimButton, ClaimButtonRewardsText, ClaimButtonOkText;
    Ref<Entity> TimerContainer, WaitingForGroup, EndText, OngoingText, Spinner;
    ui::LocalizationKey TeamEndMessageWithRewards, TeamEndMessageWithoutRewards, OngoingChallengeTextLocalizationKey,
        OngoingChallengeNoAvatarTextLocalizationKey, OngoingNormalLocalizationKey;
    Ref<EventPopupSwapButton> m_popupSwapButton;

    std::string EventId;
    Row m_row;
    Ref<LeaderboardRowList> m_rows;
    Ref<LeaderboardStickyBlock> m_localPlayerRow;
    int m_highlightPosition = 0;  // The line that goes to the top of the view.

private:
    static constexpr int EXTRA_ROW = -1;

    void FillLines(const LeaderboardEvent& ev, int playerCount);
    Row RowAtLineOf(int content);
    void ShowLook(bool isTeam);
    void OnDataReady();
    EventLeaderboardRow::Items RewardsAt(int index);
    bool IsCrowned();
    Ref<records::InventoryItemBundle> FindPrize(const Ref<Event>& ev);
    Task<> ClaimRewardsAsync();
    void ClaimTeamChest(const Ref<Event>& ev, const Ref<records::Reward>& reward);
    Task<> ClaimAndEndAsync(Ref<Event> ev);
    void FloatRewardsAndClose();

    std::vector<int> m_lines;            // The index of the player in each line of the list, or EXTRA_ROW.
    Ref<LeaderboardEvent> m_shownEvent;  // The rows keep to this answer of the server while the list scrolls.
    bool m_showsEnd = false, m_isClaiming = false;
    Token m_listMoved;
};

}  // namespace game::events
