/*
 * Turns the rows of a report into positioned cells. Show walks the rows from the top, ShowRow
 * fills a cell for each item and then places them, and Fill returns the size an item asks for.
 * Cells are created when the pool runs out and are reused by the next Show, so Fill has to set
 * each property again.
 */
#include "devtools/audio/ReportView.h"

#include "devtools/audio/RuntimeTooltipManipulator.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"

namespace game::audio {

static constexpr float PADDING = 8, GAP = 4, ROW_STRETCH = 1.4f;  // Rows are stretched so that a finger can hit them.
static constexpr Color BUTTON_COLOR{0.27f, 0.33f, 0.27f, 1}, CLEAR{0, 0, 0, 0};

void ReportView::Describe(Fields& f) {
    f("m_cellTemplate", m_cellTemplate)("m_tooltipLabel", m_tooltipLabel)("m_scale", m_scale);
}

// The width of the parent, not of this object, whose own size Show sets from the content.
float ReportView::ViewWidth() const { return Owner()->Parent()->Rect().Size().x; }

void ReportView::Show(const Report& report) {
    m_usedCells = 0;
    Vec2 size{ViewWidth(), 0};
    for (auto& row : report.Rows()) {
        Vec2 rowSize = ShowRow(row, size.y);
        size = {std::max(size.x, rowSize.x), size.y + rowSize.y + GAP};
    }
    // Cells left over from a longer report are hidden, not destroyed.
    for (std::size_t i = 0; i < m_cells.size(); ++i) m_cells[i].object->SetActive(i < m_usedCells);
    Owner()->Rect().SetSize(size);
}

Vec2 ReportView::ShowRow(const Report::Row& row, float top) {
    if (row.Items.empty()) return {0, row.Height * m_scale};
    std::size_t first = m_usedCells;
    std::vector<Vec2> sizes;
    Vec2 total;
    for (auto& item : row.Items) {
        // Heights are stretched here, but spaces are not: a row of 20 units at scale 1.5 is 20 *
        // 1.5 * 1.4 = 42 high, a space of 10 units is 15.
        sizes.push_back(Fill(NextCell(), item, row.Height * m_scale * ROW_STRETCH));
        total = {total.x + sizes.back().x + GAP, std::max(total.y, sizes.back().y)};
    }
    auto flexible = static_cast<float>(std::ranges::count(row.Items, true, &Report::LineItem::IsFlexibleSpace));
    float left = 0;
    for (std::size_t i = 0; i < sizes.size(); ++i) {
        // Flexible items were measured with width 0, so total.x holds the other widths and the
        // gaps. In a view of 600, one item of 192 between two flexible ones gives total.x = 204,
        // and each flexible item gets (600 - 204) / 2 = 198. The division is reached only when
        // there is at least one.
        if (row.Items[i].IsFlexibleSpace) sizes[i].x = std::max(0.0f, ViewWidth() - total.x) / flexible;
        auto& rect = m_cells[first + i].object->Rect();
        rect.SetAnchoredPosition({left, -top});
        rect.SetSize({sizes[i].x, total.y});
        left += sizes[i].x + GAP;
    }
    return {left - GAP, total.y};
}

ReportView::Cell& ReportView::NextCell() {
    if (m_usedCells == m_cells.size()) {
        auto object = RuntimeTooltipManipulator::GetElementWithManipulator(m_cellTemplate, Owner(), m_tooltipLabel);
        // Captures the index and not a reference, since m_cells moves its elements when it grows.
        // The action is read at the click, so a reused cell runs its current one.
        object->Find<Button>()->OnClick().Add([this, index = m_cells.size()] {
            // Works on a copy, so the action survives its own call even if the cell is refilled
            // meanwhile.
            if (auto action = m_cells[index].action) action();
            if (OnButtonUsed) OnButtonUsed();
        });
        m_cells.push_back({.object = object, .label = object->FindInChildren<RichText>(Include::Inactive)});
    }
    return m_cells[m_usedCells++];
}

Vec2 ReportView::Fill(Cell& cell, const Report::LineItem& item, float rowHeight) {
    bool isButton = static_cast<bool>(item.ButtonAction);
    auto text = item.Text;
    if (text.starts_with('\t')) text.replace(0, 1, "    ");
    cell.action = item.ButtonAction;
    cell.object->SetName(text);
    cell.object->Find<Button>()->SetEnabled(isButton);
    cell.object->Find<Image>()->SetTint(item.Background.value_or(isButton ? BUTTON_COLOR : CLEAR));
    cell.object->Find<RuntimeTooltipManipulator>()->Tooltip = item.Tooltip;
    cell.label->SetMarkup(item.IsParagraph);
    cell.label->SetText(text);
    cell.label->SetTint(item.Color);
    cell.label->SetAlign(isButton ? TextAlign::Center : TextAlign::Left);
    if (item.IsFlexibleSpace) return {0, rowHeight};
    // The label is measured after its markup and text are set, at the cell width less the padding
    // on both sides, because the height depends on where it wraps.
    if (item.IsParagraph)
        return {ViewWidth() - GAP, cell.label->PreferredSize(ViewWidth() - GAP - 2 * PADDING).y + PADDING};
    // A width is the least one: a longer text pushes the next column aside and stays readable.
    return {std::max(item.Width.value_or(0) * m_scale, cell.label->PreferredSize().x + 2 * PADDING + 1), rowHeight};
}

COMPONENT(ReportView);

}  // namespace game::audio
