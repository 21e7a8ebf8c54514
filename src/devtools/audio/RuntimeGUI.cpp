/*
 * Builds rows and items for the debugger's views: fold-out titles, warnings, separators and
 * description boxes. Its functions keep no drawing state; they append to the given report or
 * return a line for the caller to add. The rows go in through AddRowWithoutText, so these pieces
 * do not appear in the report's plain text.
 */
#include "devtools/audio/RuntimeGUI.h"

#include "audio/nodes/AudioNode.h"
#include "devtools/audio/Describer.h"

namespace game::audio {

// Equal flexible spaces on both sides share the free width, which centres what lies between them.
static Report::Line Centred(Report::Line line) {
    line.insert(line.begin(), {.IsFlexibleSpace = true});
    line.push_back({.IsFlexibleSpace = true});
    return line;
}

Report::Line RuntimeGUI::Foldout(bool& isOpen, std::string label, std::optional<Color> textColor,
                                 std::optional<float> width, Report::Line beforeEndLine) {
    Color color = textColor.value_or(Palette::NeutralTextColor);
    // The arrow button takes its share of the width, so a width of 200 leaves 180 for the label.
    if (width) *width -= Report::FOLD_BUTTON_WIDTH;
    // The button holds a reference to the flag, and ReportView copies the action into a cell, so
    // the flag must outlive that cell's use of it. The arrow is fixed when the line is built and
    // turns with the next report.
    auto line =
        Report::StartLine(isOpen ? "▼" : "▶", Report::FOLD_BUTTON_WIDTH, color, [&isOpen] { isOpen = !isOpen; });
    line.push_back({.Text = std::move(label), .Color = color, .Width = width});
    std::ranges::move(beforeEndLine, std::back_inserter(line));
    return line;
}

void RuntimeGUI::SelectNode(const Ref<AudioNode>& audioNode) {
    // Does nothing for a null node or while no handler is set.
    if (audioNode && OnNodeSelection) OnNodeSelection(audioNode);
}

// The smallest area around both, including any gap between them: (0, 0) to (2, 2) with (1, -1) to
// (3, 1) gives (0, -1) to (3, 2).
Area RuntimeGUI::GetMinimumBoundingRect(const Area& a, const Area& b) {
    return {{std::min(a.min.x, b.min.x), std::min(a.min.y, b.min.y)},
            {std::max(a.max.x, b.max.x), std::max(a.max.y, b.max.y)}};
}

STATIC_RESET(ForgetNodeSelection) { RuntimeGUI::OnNodeSelection = {}; }

void AudioNodeGUI::ShowParameterDescriptionBox(Report& report, std::string descriptionText) {
    report.AddRowWithoutText({{{.Text = std::move(descriptionText),
                                .Color = Palette::White,
                                .Background = Palette::NeutralBackGroundColor,
                                .IsParagraph = true}}});
}

// Without an action the item is a plain label, because ReportView enables the button just for
// items that have one.
void AudioNodeGUI::ShowWarningTextOrButton(Report& report, std::string text, Action<> optionalButtonAction) {
    report.AddRowWithoutText(
        {Centred(Report::StartLine(std::move(text), {}, Palette::WarningTextColor, std::move(optionalButtonAction)))});
}

void AudioNodeGUI::ShowSeparatorLine(Report& report) {
    report.AddSpace(Report::LINE_HEIGHT);
    // The line is an empty flexible item whose background fills the full width of the row.
    report.AddRowWithoutText({.Items = {{.Background = Palette::Grey, .IsFlexibleSpace = true}}, .Height = 3});
    report.AddSpace(Report::LINE_HEIGHT);
}

// Opens no section in the report. The caller has to test the result and leave out the content
// itself, and must not call EndReportFoldout for it.
bool AudioNodeGUI::ShowSectionGap(Report& report, bool& isOpen, std::string titleText, Report::Line headerControls) {
    ShowSeparatorLine(report);
    report.AddRowWithoutText(
        {Centred(RuntimeGUI::Foldout(isOpen, std::move(titleText), {}, {}, std::move(headerControls)))});
    return isOpen;
}

void AudioNodeGUI::ShowDescriptionFor(Report& report, ParameterKind kind, const AudioNode& audioNode,
                                      const ControlModes& controlModes) {
    auto text = Describer::GetDescriptionBoxTextFor(audioNode, controlModes, kind, audioNode.GetCombinedValue(kind));
    // The italic tags work because the description box is a paragraph, for which ReportView turns
    // markup on.
    ShowParameterDescriptionBox(report, "<i>" + text + "</i>");
}

void AudioNodeGUI::ShowDescriptionFor(Report& report, const AudioParameter& audioParameter,
                                      const AudioNode& audioNode) {
    ShowParameterDescriptionBox(
        report, "<i>" + Describer::GetDescriptionBoxTextForEnumParameter(audioNode, audioParameter) + "</i>");
}

}  // namespace game::audio
