/*
 * Collects a debugger view as two outputs side by side: rows to draw and plain text. ShowLine and
 * AddReportFoldout write the text at once, but pass the row to AddRowWithoutText, which drops it
 * inside a closed section, so the text also covers what is folded away. Nesting is kept in
 * m_sectionVisibility, so each AddReportFoldout needs a matching EndReportFoldout.
 */
#include "devtools/audio/Report.h"

#include "devtools/audio/RuntimeGUI.h"

namespace game::audio {

Report::Line Report::StartLine(std::string text, std::optional<float> width, std::optional<Color> color,
                               Action<> buttonAction, Action<LineItem&> layoutAction, std::string tooltip) {
    return {{.Text = std::move(text),
             .Tooltip = std::move(tooltip),
             .Color = color.value_or(Palette::NeutralTextColor),
             .ButtonAction = std::move(buttonAction),
             .LayoutAction = std::move(layoutAction),
             .Width = width}};
}

void Report::AddRowWithoutText(Row row) {
    if (!IsCurrentSectionVisible()) return;
    for (auto& item : row.Items)
        if (item.LayoutAction && !item.ButtonAction) item.LayoutAction(item);
    m_rows.push_back(std::move(row));
}

void Report::AddSpace(float height) { AddRowWithoutText({.Height = height}); }

void Report::ShowLine(Line lineItems, std::optional<float> height) {
    for (auto& item : lineItems) {
        // Tabs keep the columns apart in the text. A button still gets its tab, so the columns
        // stay in line although its label is left out.
        if (&item != &lineItems.front()) m_text += '\t';
        if (!item.ButtonAction && !item.LayoutAction) m_text += item.Text;
    }
    m_text += '\n';
    if (lineItems.empty()) return AddSpace(height.value_or(LINE_HEIGHT));
    AddRowWithoutText({std::move(lineItems)});
    // An empty optional compares less than a number, so no height means no extra space. A height
    // of 30 adds a space of 10 below the row.
    if (height > ROW_HEIGHT) AddSpace(*height - ROW_HEIGHT);
}

void Report::ShowLine(std::string line, std::optional<float> height, std::optional<float> width,
                      std::optional<Color> color, Action<> buttonAction) {
    ShowLine(StartLine(std::move(line), width, color, std::move(buttonAction)), height);
}

void Report::AddReportFoldout(bool& isOpen, const std::string& title, std::optional<Color> textColor) {
    m_text += "\n" + title + "\n";
    // Added before the new section is pushed, so the title stays visible when its own section is
    // closed.
    AddRowWithoutText({RuntimeGUI::Foldout(isOpen, title, textColor)});
    // A hidden fold-out is counted too, so that its end does not reveal the rest of the section around it.
    m_sectionVisibility.push_back(IsCurrentSectionVisible() && isOpen);
}

void Report::EndReportFoldout() {
    // The bottom entry stands for the report itself and must remain, because
    // IsCurrentSectionVisible reads back().
    if (m_sectionVisibility.size() > 1) m_sectionVisibility.pop_back();
}

void Report::AddReportSectionGap() { ShowLine("", ROW_HEIGHT); }

}  // namespace game::audio
