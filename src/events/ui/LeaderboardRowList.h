// The rows of a leaderboard. Only those near the view exist, and they are reused as the list scrolls, so a long list
// costs no more than a short one. It sits on the content of a vertical scroll view, which must have no layout.
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Entity.h"

namespace game::events {

class EventLeaderboardRow;

class LeaderboardRowList : public Component {
public:
    using Row = Ref<EventLeaderboardRow>;

    void OnLateFrame() override { ShowRowsInView(); }

    // Replaces the list. The original's height is the distance between rows, and fill shows one index in a row.
    void Rebuild(const Row& original, int count, Action<const Row&, int> fill);
    Row Keep(int index);            // The row shows this index until the next Rebuild. It is null outside the list.
    std::vector<Row> Rows() const;  // The rows that exist now, from top to bottom.
    void ScrollToTop(int index);    // The row goes as near to the upper edge as the ends of the list allow.

    int Count() const { return m_count; }

    float RowHeight() const { return m_rowHeight; }

    Actions<> OnMoved;  // It is raised in each frame in which the list has scrolled or was rebuilt.

private:
    struct Shown {
        Row row;
        bool isKept = false;
    };

    void ShowRowsInView();
    Shown& ShowRow(int index);
    void Release(const Row& row);

    Row m_original;
    Action<const Row&, int> m_fill;
    Ref<ScrollView> m_scrollView;
    std::map<int, Shown> m_shown;
    std::vector<Row> m_spareRows;
    int m_count = 0;
    float m_rowHeight = 0;
    std::optional<Vec2> m_view;  // How far the edges of the view were below the top of the list.
    Inject<Container> m_container;
};

}  // namespace game::events
