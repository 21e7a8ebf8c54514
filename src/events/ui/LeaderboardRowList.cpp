#include "events/ui/LeaderboardRowList.h"

#include "engine/ui/ScrollView.h"
#include "events/ui/EventLeaderboardRow.h"

namespace game::events {

void LeaderboardRowList::Rebuild(const Row& original, int count, Action<const Row&, int> fill) {
    if (!m_scrollView) {
        m_scrollView = Owner()->FindInParents<ScrollView>();
        m_scrollView->OnScrolled().Add([self = Weak<LeaderboardRowList>(Ref(this))](Vec2) {
            if (auto list = self.Lock()) list->ShowRowsInView();
        });
    }
    for (auto& [index, shown] : std::exchange(m_shown, {})) Release(shown.row);
    if (original != m_original)
        for (auto& row : std::exchange(m_spareRows, {})) Destroy(row->Owner());
    m_original = original;
    m_count = count;
    m_fill = std::move(fill);
    m_rowHeight = original->Owner()->Rect().SizeDelta().y;
    auto& rect = Owner()->Rect();
    rect.SetSize({rect.Size().x, m_rowHeight * static_cast<float>(count)});
    m_view.reset();
}

void LeaderboardRowList::ShowRowsInView() {
    if (m_count == 0 || m_rowHeight <= 0 || Owner()->WorldScale().y == 0) return;
    Area viewport = m_scrollView->Viewport()->Rect().World();
    float top = Owner()->Rect().Local().max.y;
    Vec2 view{top - Owner()->ToLocal(viewport.max).y, top - Owner()->ToLocal(viewport.min).y};
    if (view == m_view) return;
    m_view = view;

    auto indexAt = [&](float depth) {
        return static_cast<int>(std::clamp(depth / m_rowHeight, 0.0f, static_cast<float>(m_count - 1)));
    };
    int first = indexAt(view.x), last = indexAt(view.y);
    std::erase_if(m_shown, [&](auto& entry) {
        bool isNeeded = entry.second.isKept || (entry.first >= first && entry.first <= last);
        if (!isNeeded) Release(entry.second.row);
        return !isNeeded;
    });
    for (int index = first; index <= last; ++index) ShowRow(index);
    OnMoved();
}

LeaderboardRowList::Shown& LeaderboardRowList::ShowRow(int index) {
    auto [entry, isNew] = m_shown.try_emplace(index);
    if (!isNew) return entry->second;
    if (m_spareRows.empty()) m_spareRows.push_back(Instantiate(m_original, Owner(), m_container));
    Row row = entry->second.row = m_spareRows.back();
    m_spareRows.pop_back();

    auto& rect = row->Owner()->Rect();
    rect.SetAnchors({rect.AnchorMin().x, 1}, {rect.AnchorMax().x, 1});
    rect.SetAnchoredPosition(
        {rect.AnchoredPosition().x, -m_rowHeight * (static_cast<float>(index + 1) - rect.Pivot().y)});
    row->Owner()->SetActive(true);
    m_fill(row, index);
    return entry->second;
}

void LeaderboardRowList::Release(const Row& row) {
    if (!row) return;
    row->Owner()->SetActive(false);
    m_spareRows.push_back(row);
}

LeaderboardRowList::Row LeaderboardRowList::Keep(int index) {
    if (index < 0 || index >= m_count) return nullptr;
    auto& shown = ShowRow(index);
    shown.isKept = true;
    return shown.row;
}

std::vector<LeaderboardRowList::Row> LeaderboardRowList::Rows() const {
    std::vector<Row> rows;
    for (auto& [index, shown] : m_shown) rows.push_back(shown.row);
    return rows;
}

void LeaderboardRowList::ScrollToTop(int index) {
    if (!m_scrollView) return;
    float travel = Owner()->Rect().Size().y - m_scrollView->Viewport()->Rect().Size().y;
    m_scrollView->Stop();
    m_scrollView->SetNormalizedPosition(
        {0, travel > 0 ? 1 - Clamp01(m_rowHeight * static_cast<float>(index) / travel) : 1});
    ShowRowsInView();
}

COMPONENT(LeaderboardRowList);

}  // namespace game::events
