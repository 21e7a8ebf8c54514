// The scrolling list of an event's players, with a pinned copy of the own row. Its template is ui/events/Leaderboard.
//   m_leaderboard->SetModel(New<LeaderboardControlModel>(*ev, /*eventEnded=*/false));
#pragma once
#include "events/framework/LeaderboardEvent.h"
#include "events/ui/EventLeaderboardRow.h"
#include "events/ui/ScrollableBarControl.h"

namespace game::events {

class EventConfigurationProvider;
class LeaderboardRowList;

struct LeaderboardControlModel : Object {
    LeaderboardControlModel() = default;
    LeaderboardControlModel(const LevelCollectionEvent& ev, bool eventEnded);  // It shows medals and no crown.

    std::optional<events::Leaderboard> Leaderboard;
    std::vector<EventLeaderboardRow::Items> LeaderboardRewards;  // It may be shorter than the list of players.
    bool EventEnded = false, ForceShowCrown = false;
    int PlayerPositionOneBased = 0, PlayerLocalScore = 0;
    bool ShowPositionsRewards = true;  // Despite its name, it shows the medals in the list.
    bool ShowPositionMedals = true;    // It shows the medal in the pinned row.
    bool UseChestRewards = false;      // Only derived controls read it.
};

struct LeaderboardScrollerModel {
    std::vector<Ref<Entity>> LevelGroups;
};

class LeaderboardScrollableBar : public ScrollableBarControlBase<LeaderboardScrollerModel> {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    const Ref<ScrollView>& ScrollRect() const { return m_scrollRect; }

protected:
    void OnModelUpdate(const Ref<LeaderboardScrollerModel>& model) override { LevelGroups = model->LevelGroups; }

private:
    bool m_leaderboardSnapEnabled = true;  // If it is set, the list returns to the player after a drag.
};

// Only the rows near the view exist (see LeaderboardRowList), so SetupRow runs whenever a row scrolls into view.
class LeaderboardControlBase : public ui::ModelControlBase<LeaderboardControlModel> {
public:
    using Row = Ref<EventLeaderboardRow>;

    void Describe(Fields& f) override;
    void OnAwake() override;  // A control without a pinned row overrides it.

    std::vector<Row> PooledRows() const;  // The rows that exist now, from top to bottom.
    Row RowAt(int index);                 // The row is made if need be, and lasts until the next model.
    float RowHeight() const;
    void SetupRowIcons(const Ref<Sprite>& token);  // It also holds for the rows that are made later.
    // The place is one that ScrollToLevelGroup takes. The callback always runs, even without a bar.
    void ScrollToPosition(int position, Action<> onComplete = {});

protected:
    void OnModelUpdate(const Ref<LeaderboardControlModel>& model) override;
    virtual void SetupRow(const LeaderboardControlModel& model, const Row& row, const records::Player& player,
                          int index, bool localPlayer, const EventLeaderboardRow::Items& rewards);

    virtual Row GetRowTemplate() { return m_localPlayerRowTemplate; }

    Row m_localPlayerRowTemplate;
    Ref<Entity> m_leaderBoardContents;
    Ref<LeaderboardScrollableBar> m_scrollableBar;
    Ref<LeaderboardStickyBlock> LocalPlayerRow;

    Inject<EventManager> m_eventManager;
    Inject<EventConfigurationProvider> m_eventConfigurationProvider;

private:
    void UpdateLeaderboard(const Ref<LeaderboardControlModel>& model);
    void FillRow(const Row& row, int index);
    void OnListMoved();
    Task<> ScrollToPlayerAsync(int position, CancelToken ct);

    Ref<LeaderboardRowList> m_list;
    Token m_listMoved;
    Row m_pristineRow;  // A copy of the template from before it was first filled as the pinned row.
    Ref<LeaderboardControlModel> m_shown;
    std::optional<Ref<Sprite>> m_token;
    Inject<Container> m_container;
};

}  // namespace game::events
