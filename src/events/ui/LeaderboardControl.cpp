/*
 * Fills a scrolling leaderboard from a model, pins a copy of the player's own row and scrolls to
 * the player's place. A new model rebuilds the row list, which calls back into FillRow for its
 * rows, and FillRow reads the model kept in m_shown. Positions in the model count from 1, while
 * row indices count from 0. The token icon is remembered apart from the model, so it carries over
 * to rows filled later.
 */
#include "events/ui/LeaderboardControl.h"

#include "engine/render/Sprite.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "events/ui/LeaderboardRowList.h"
#include "framework/data/StoredFields.h"

namespace game::events {

LeaderboardControlModel::LeaderboardControlModel(const LevelCollectionEvent& ev, bool eventEnded)
    : Leaderboard(ev.leaderboard),
      LeaderboardRewards(ev.rewards),
      EventEnded(eventEnded),
      PlayerPositionOneBased(ev.position),
      PlayerLocalScore(ev.score) {}

void LeaderboardScrollableBar::Describe(Fields& f) {
    ScrollableBarControl::Describe(f);
    STORED(m_leaderboardSnapEnabled);
}

void LeaderboardScrollableBar::OnAwake() {
    if (m_leaderboardSnapEnabled) SpringBackAfterDrags();
}

void LeaderboardControlBase::Describe(Fields& f) {
    STORED(m_localPlayerRowTemplate, m_leaderBoardContents, m_scrollableBar);
}

void LeaderboardControlBase::OnAwake() { LocalPlayerRow = New<LeaderboardStickyBlock>(m_localPlayerRowTemplate); }

// Scrolling is requested even when the model has no leaderboard; ScrollToPosition copes with a
// list that was never made.
void LeaderboardControlBase::OnModelUpdate(const Ref<LeaderboardControlModel>& model) {
    if (model->Leaderboard) UpdateLeaderboard(model);
    ScrollToPlayerAsync(model->PlayerPositionOneBased, OnModelTokenSource.Token()).Forget();
}

void LeaderboardControlBase::UpdateLeaderboard(const Ref<LeaderboardControlModel>& model) {
    // The list and the spare row are made once, on the first model with a leaderboard. The copy
    // must be taken before UpdateContent below fills the pinned row, or new list rows would start
    // out with the player's own content.
    if (!m_list) {
        m_list = m_leaderBoardContents->FindOrAdd<LeaderboardRowList>();
        m_listMoved = m_list->OnMoved.Add(this, &LeaderboardControlBase::OnListMoved);
        m_pristineRow = Instantiate(GetRowTemplate(), m_leaderBoardContents, m_container);
        m_pristineRow->Owner()->SetActive(false);
    }
    // This must be set before Rebuild, because FillRow takes its players and rewards from m_shown.
    m_shown = model;
    auto& players = model->Leaderboard->players;
    m_list->Rebuild(m_pristineRow, static_cast<int>(players.size()), {this, &LeaderboardControlBase::FillRow});
    if (!LocalPlayerRow) return;
    // Clearing comes first, so the pinned row does not keep old content when the player has no
    // active row in the new list.
    LocalPlayerRow->Clear();
    int position = model->PlayerPositionOneBased;
    // Position 3 means index 2 in the list and in the players. The players are indexed only after
    // Keep has returned a row.
    if (auto row = m_list->Keep(position - 1); row && row->Owner()->IsActiveSelf())
        LocalPlayerRow->UpdateContent(players[position - 1], position, /*localPlayer=*/true,
                                      RewardsOfPlace(model->LeaderboardRewards, position - 1),
                                      model->ShowPositionMedals, model->EventEnded, row->Owner(),
                                      model->ForceShowCrown && position == 1);
}

void LeaderboardControlBase::FillRow(const Row& row, int index) {
    SetupRow(*m_shown, row, m_shown->Leaderboard->players[index], index, index + 1 == m_shown->PlayerPositionOneBased,
             RewardsOfPlace(m_shown->LeaderboardRewards, index));
    // An unset m_token means that no icon was ever given, so the row keeps the template's own.
    if (m_token) row->SetTokenIcon(*m_token);
}

void LeaderboardControlBase::SetupRow(const LeaderboardControlModel& model, const Row& row,
                                      const records::Player& player, int index, bool localPlayer,
                                      const EventLeaderboardRow::Items& rewards) {
    row->Setup(player, index + 1, localPlayer, rewards, model.ShowPositionsRewards, model.EventEnded,
               /*showChestForReward=*/false);
    // The crown is set to on or off for each index, not just switched on for the first, so a row
    // that is filled again for another place loses it.
    if (model.ForceShowCrown) row->SetNimbraPeakCrownVisible(index == 0);
}

void LeaderboardControlBase::OnListMoved() {
    if (LocalPlayerRow) LocalPlayerRow->OnLeaderboardScrolled();
}

Task<> LeaderboardControlBase::ScrollToPlayerAsync(int position, CancelToken ct) {
    for (int i = 0; i < 2; ++i) co_await NextFrame(ct);  // Until the layout has settled.
    ScrollToPosition(position);
}

// The bar only counts its cells and measures the first, so one row can serve for all.
void LeaderboardControlBase::ScrollToPosition(int position, Action<> onComplete) {
    // Before the first leaderboard there is nothing to scroll, but the callback still runs so that
    // a caller waiting for it can go on.
    if (!m_list || !m_scrollableBar) {
        if (onComplete) onComplete();
        return;
    }
    auto cells = New<LeaderboardScrollerModel>();
    // With a count of 500, the bar gets 500 references to the same inactive row, and no further
    // rows are made. The model must be set before the scroll call, which relies on these cells.
    cells->LevelGroups.assign(m_list->Count(), m_pristineRow->Owner());
    m_scrollableBar->SetModel(cells);
    m_scrollableBar->ScrollToLevelGroup(position, std::move(onComplete));
}

std::vector<LeaderboardControlBase::Row> LeaderboardControlBase::PooledRows() const {
    return m_list ? m_list->Rows() : std::vector<Row>();
}

// The result is null until a model with a leaderboard has created the list.
LeaderboardControlBase::Row LeaderboardControlBase::RowAt(int index) { return m_list ? m_list->Keep(index) : nullptr; }

// The height comes from the template, so it can be asked for before any list row exists.
float LeaderboardControlBase::RowHeight() const { return m_localPlayerRowTemplate->Owner()->Rect().SizeDelta().y; }

// The icon goes to three places: m_token for rows filled later, the template of the pinned row,
// and the rows that exist now. Leaving one out would mix old and new icons.
void LeaderboardControlBase::SetupRowIcons(const Ref<Sprite>& token) {
    m_token = token;
    m_localPlayerRowTemplate->SetTokenIcon(token);
    for (auto& row : PooledRows()) row->SetTokenIcon(token);
}

COMPONENT(LeaderboardScrollableBar);
COMPONENT(LeaderboardControlBase);

}  // namespace game::events
