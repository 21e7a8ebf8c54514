/*
 * Lists the records of the audio log in fold-out groups, one for each level in GROUPS and a last
 * one for the raw records. ShowSummaryRecords picks the types of a group, and ShowRecordFoldGroup
 * draws its header with a copy button and, when it is open, the lines of its records. The same
 * drawing code fills a second report for the clipboard, where details are written out even for
 * folded records. Two static maps remember what is open, so that survives a rebuilding of the
 * report.
 */
#include "devtools/audio/SummaryRecords.h"

#include "audio/log/Information.h"
#include "audio/nodes/AudioNode.h"
#include "devtools/audio/NodeMessages.h"
#include "devtools/audio/RuntimeGUI.h"
#include "engine/app/Machine.h"

namespace game::audio {
namespace {

constexpr float RECORD_WIDTH = 494, SHOW_WIDTH = 120, NAME_WIDTH = 400, FAMILY_TREE_WIDTH = 600;
constexpr float GROUP_WIDTH = 540, COPY_WIDTH = 60;

struct Group {
    const char* title;
    LogLevel level;
    Highlight highlight;
};

// The order here is the order on screen. A record whose level has no entry here shows up only in
// the raw view.
constexpr Group GROUPS[] = {{"Errors", LogLevel::Error, Highlight::Error},
                            {"Warnings", LogLevel::Warning, Highlight::Warning},
                            {"Info", LogLevel::Info, Highlight::Important},
                            {"Other", LogLevel::Debug, Highlight::Neutral}};

// Buttons refer to these flags, so the maps only ever grow.
std::map<std::string, bool> s_openGroups;
// The flag belongs to the type and not to the place where it is shown, so a record opened under
// Errors is open in the raw view too. A std::map leaves its elements in place when others are
// added, which keeps references to the flags valid.
std::map<InfoType, bool> s_foldRawRecordLines;

STATIC_RESET(CloseSummaryRecords) {
    for (auto& [title, isOpen] : s_openGroups) isOpen = false;
    for (auto& [type, isOpen] : s_foldRawRecordLines) isOpen = false;
}

std::vector<InfoType> AllTypes() {
    std::vector<InfoType> types;
    for (auto value : EnumOf(InfoType()).values) types.push_back(static_cast<InfoType>(value));
    return types;
}

// The text starts with a comma because it is appended to the count: 2 nodes and 1 bank name give
// ", nodes: 2, sound bank names: 1". An empty result makes ShowRecordLines leave out the Show
// button.
std::string DetailCounts(const Record& record) {
    const std::pair<const char*, std::size_t> counts[] = {{"nodes", record.AffectedAudioNodes.size()},
                                                          {"audio events", record.AffectedAudioEvents.Size()},
                                                          {"RTP names", record.RealtimeParameterNames.size()},
                                                          {"sound bank names", record.SoundBankNames.size()}};
    std::string text;
    for (auto [name, count] : counts)
        if (count > 0) text += std::string(", ") + name + ": " + std::to_string(count);
    return text;
}

void ShowDetails(Report& report, const Record& record, Color color) {
    auto show = [&](const char* kind, const std::string& name) { report.ShowLine(kind + name, {}, NAME_WIDTH, color); };
    for (auto& node : record.AffectedAudioNodes) {
        // An empty reference is skipped here but counted by DetailCounts, so there can be fewer
        // lines than the stated number of nodes.
        if (!node) continue;
        auto line = Report::StartLine("\tNode: " + node->Name(), NAME_WIDTH, color);
        line.push_back({.Text = NodeMessages::GetFamilyTreeString(node), .Color = color, .Width = FAMILY_TREE_WIDTH});
        report.ShowLine(line);
    }
    for (auto& [name, count] : record.AffectedAudioEvents) show("\tEvent: ", name);
    for (auto& name : record.SoundBankNames) show("\tSound Bank: ", name);
    for (auto& name : record.RealtimeParameterNames) show("\tRealtime Parameter: ", name);
}

void ShowRecordLines(Report& report, bool copyToClipboard, InfoType type) {
    auto& record = Information::GetRecord(type);
    bool& isOpen = s_foldRawRecordLines[type];
    Color color = Palette::GetTextColor(isOpen ? Highlight::Active : Highlight::Neutral);
    auto details = DetailCounts(record);
    auto text = ToString(type) + ", count " + std::to_string(record.Count) +
                (record.Sum > 0 ? ", sum: " + ToJson(record.Sum) : "") + details;
    auto line = Report::StartLine(text, RECORD_WIDTH, color);
    if (!details.empty())
        std::ranges::copy(RuntimeGUI::Foldout(isOpen, "Show", color, SHOW_WIDTH), std::back_inserter(line));
    report.AddRowWithoutText({line});
    report.AddTextWithoutDrawing(text + "\n");
    if (isOpen || copyToClipboard) ShowDetails(report, record, color);
    if (isOpen) report.AddReportSectionGap();
}

void ShowRecords(Report& report, bool copyToClipboard, const std::string& label, const std::vector<InfoType>& types) {
    report.AddTextWithoutDrawing(label + "\n\n");
    for (auto type : types) ShowRecordLines(report, copyToClipboard, type);
    report.AddReportSectionGap();
}

void ShowRecordFoldGroup(Report& report, bool& isOpen, const std::string& label, Color color,
                         const std::vector<InfoType>& types) {
    // The button acts after this call has returned, so label and types are captured by value.
    // Counts are read at the click, but the set of types is that of the last drawing.
    auto copy = [label, types] {
        Report whole;
        ShowRecords(whole, /*copyToClipboard=*/true, label, types);
        Machine::SetClipboard(whole.Text());
    };
    report.AddRowWithoutText(
        {RuntimeGUI::Foldout(isOpen, label, color, GROUP_WIDTH, Report::StartLine("copy", COPY_WIDTH, {}, copy))});
    if (isOpen) ShowRecords(report, /*copyToClipboard=*/false, label, types);
}

}  // namespace

void ShowSummaryRecords(Report& report) {
    for (auto& group : GROUPS) {
        auto types = AllTypes();
        std::erase_if(types, [&](InfoType type) {
            auto& record = Information::GetRecord(type);
            return record.Count == 0 || record.Level != group.level;
        });
        Color color = Palette::GetTextColor(types.empty() ? Highlight::Neutral : group.highlight);
        auto label = group.title + (" " + std::to_string(types.size()));
        // The flag is looked up by the bare title. The label changes with the number, as from
        // "Errors 2" to "Errors 3", and would start a new, closed entry.
        ShowRecordFoldGroup(report, s_openGroups[group.title], label, color, types);
    }
    constexpr auto RAW = "Raw Records View";
    ShowRecordFoldGroup(report, s_openGroups[RAW], RAW, Palette::NeutralTextColor, AllTypes());
}

}  // namespace game::audio
