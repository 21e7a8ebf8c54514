// Report: the rows of a debugger view, and the same content as plain text for the clipboard.
// A view writes a new report whenever it is refreshed, and ReportView shows it. Sizes are in the debugger's own units.
#pragma once
#include "devtools/audio/Palette.h"
#include "engine/core/Game.h"

namespace game::audio {

class Report {
public:
    static constexpr float LINE_HEIGHT = 10, ROW_HEIGHT = 20, FOLD_BUTTON_WIDTH = 20;

    struct LineItem {
        std::string Text, Tooltip;
        game::Color Color = Palette::NeutralTextColor;
        Action<> ButtonAction;           // Makes the item a button. The texts of buttons are not collected.
        Action<LineItem&> LayoutAction;  // Fills in the item when it is shown. Its text is not collected.
        std::optional<float> Width;      // Without it, the item is as wide as its text.
        std::optional<game::Color> Background;
        bool IsParagraph = false;      // The text has markup, and it wraps.
        bool IsFlexibleSpace = false;  // Takes a share of the width that the other items leave.
    };

    using Line = std::vector<LineItem>;

    struct Row {
        Line Items;  // A row without items is a space.
        float Height = ROW_HEIGHT;
    };

    static Line StartLine(std::string text, std::optional<float> width = {}, std::optional<Color> color = {},
                          Action<> buttonAction = {}, Action<LineItem&> layoutAction = {}, std::string tooltip = "");

    const std::string& Text() const { return m_text; }

    const std::vector<Row>& Rows() const { return m_rows; }

    bool IsCurrentSectionVisible() const { return m_sectionVisibility.back(); }

    void AddTextWithoutDrawing(const std::string& text) { m_text += text; }

    void AddRowWithoutText(Row row);
    void AddSpace(float height);
    void ShowLine(Line lineItems, std::optional<float> height = {});
    void ShowLine(std::string line, std::optional<float> height = {}, std::optional<float> width = {},
                  std::optional<Color> color = {}, Action<> buttonAction = {});
    // The flag is true while the section is open. It must outlive the report, because a tap changes it later.
    void AddReportFoldout(bool& isOpen, const std::string& title, std::optional<Color> textColor = {});
    void EndReportFoldout();
    void AddReportSectionGap();

private:
    std::string m_text;
    std::vector<Row> m_rows;
    std::vector<bool> m_sectionVisibility{true};
};

}  // namespace game::audio
