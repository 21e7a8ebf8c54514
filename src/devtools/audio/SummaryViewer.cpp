/*
 * Fills the two columns of the audio debugger from the active hierarchy, the records of the log
 * and the sound bank manager. ShowView first has UpdateData collect the clip handles into s_view,
 * and then writes one section after another, most of them through ShowTitle and ShowCells or
 * ShowList. The open or closed state of the lists lives in s_view too, since the reports are
 * filled anew at each call. Separately, Update watches the log and raises a counter, which other
 * code can read through RepaintCycle to learn that the view is out of date.
 */
#include "devtools/audio/SummaryViewer.h"

#include "audio/Core.h"
#include "audio/banks/SoundBankManager.h"
#include "audio/log/Information.h"
#include "audio/nodes/AudioNode.h"
#include "audio/nodes/Hierarchy.h"
#include "audio/player/AudioManager.h"
#include "devtools/audio/RuntimeGUI.h"
#include "devtools/audio/SummaryRecords.h"
#include "engine/sound/AudioOutput.h"

namespace game::audio {
namespace {

using Cells = std::vector<std::string>;
using std::to_string;

constexpr float SECTION_GAP = 20, TITLE_WIDTH = 600;

// lastRepaintTime holds the modification time of the log as Update last saw it, not the moment of
// a repaint. The two lists of strings are filled by UpdateData, and the flags are changed through
// the fold-outs that receive them by reference.
struct ViewState {
    int repaintCycle = 0;
    double lastRepaintTime = 0;
    std::vector<std::string> existingAudioHandles, playingAudioClips;
    bool allClips = false, unusedClips = false, usedClips = false, failedClips = false, playingClips = false;
    bool soundBanks = false, clipHandles = false, nodeInformation = false;
} s_view;

// The custom assets section is dropped as well, so whoever set it has to set it again after a
// reset. The repaint cycle goes back to 0, so a reader should test it for a difference and not for
// growth.
STATIC_RESET(ForgetSummaryViewer) {
    s_view = {};
    SummaryViewer::ShowSectionAssets = {};
}

// The gap goes before a title and not after a section, so the first title of a column sits at its
// top.
void ShowTitle(Report& report, std::string title) {
    if (!report.Rows().empty()) report.AddSpace(SECTION_GAP);
    auto [text, background] = Palette::GetTextColors(Highlight::Important);
    report.ShowLine(
        Report::Line{{.Text = std::move(title), .Color = text, .Width = TITLE_WIDTH, .Background = background}});
}

void ShowCells(Report& report, const Cells& cells, std::initializer_list<float> widths) {
    Report::Line line;
    // The number of cells already in the line is the index of the next width. So widths needs at
    // least as many entries as there are cells; surplus entries are ignored.
    for (auto& cell : cells) line.push_back({.Text = cell, .Width = widths.begin()[line.size()]});
    report.ShowLine(std::move(line));
}

// Shows a fold-out whose title ends with the number of its rows.
void ShowList(Report& report, bool& isOpen, const std::string& title, const std::vector<Cells>& rows,
              std::initializer_list<float> widths, const Cells& header = {}) {
    report.AddReportFoldout(isOpen, title + " (" + to_string(rows.size()) + ")");
    if (isOpen && !header.empty()) ShowCells(report, header, widths);
    if (isOpen)
        for (auto& row : rows) ShowCells(report, row, widths);
    // The fold-out is ended even when it is closed, because AddReportFoldout above has begun it in
    // both cases.
    report.EndReportFoldout();
}

std::vector<Cells> OneColumn(const std::vector<std::string>& texts) {
    std::vector<Cells> rows;
    for (auto& text : texts) rows.push_back({text});
    return rows;
}

// Empty while no node has a warning or an error.
std::string TroubleText() {
    // One warning and two errors give " (3 nodes with a warning or error)". The leading space lets
    // callers append the text directly, and they test it for emptiness to choose a comma or a
    // color.
    int count = NodeMessages::GetNodeMessageCountFor(InformationCategory::Warning) +
                NodeMessages::GetNodeMessageCountFor(InformationCategory::Error);
    if (count == 0) return "";
    return " (" + to_string(count) + (count == 1 ? " node" : " nodes") + " with a warning or error)";
}

// --- The state of the engine

void ShowEngineAudio(Report& report) {
    ShowTitle(report, "Engine Audio");
    report.ShowLine("Real voices: " + to_string(AudioOutput::REAL_VOICES) +
                    ", virtual voices max: " + to_string(AudioOutput::VIRTUAL_VOICES) +
                    " (AudioCore max voices: " + to_string(AudioManager::MaxEmitterCount) +
                    ", current: " + to_string(AudioManager::ActiveEmitterCount()) + ")");
    report.ShowLine("Sample rate: " + to_string(SAMPLE_RATE) + ", speaker mode: Stereo");
}

// Counts the nodes whose clip is enabled, by their combined category. A category without such a
// node is left out, and the map puts the others in the order of the enum.
std::string ClipNodeText(const Hierarchy& hierarchy) {
    std::map<AudioCategory, int> counts;
    int total = 0;
    for (auto& node : hierarchy.Nodes()) {
        if (!node->AudioClipEnabled) continue;
        ++counts[node->GetCombinedCategory()];
        ++total;
    }
    std::string text = "Audio Clip Nodes: " + to_string(total);
    for (auto [category, count] : counts) text += ", " + ToString(category) + ": " + to_string(count);
    return text;
}

// Playing counts actions, not events: two actions on the same playing node add 2. An action
// without a node counts as an action but never as playing. Failed is a number of nodes and Missing
// a number of event entries, both taken from the log and not from the hierarchy.
std::string EventText(const Hierarchy& hierarchy) {
    int actions = 0, playing = 0;
    for (auto& [name, named] : hierarchy.NamedNodeActions()) {
        for (auto& action : named) {
            ++actions;
            if (action->Node() && !action->Node()->GetBranchPlaybackInstances().empty()) ++playing;
        }
    }
    return "Audio Events: " + to_string(hierarchy.NamedNodeActions().size()) + " Node Actions: " + to_string(actions) +
           " Playing: " + to_string(playing) +
           " Failed: " + to_string(Information::GetRecord(InfoType::FailedToFindAudioClip).AffectedAudioNodes.size()) +
           " Missing: " +
           to_string(Information::GetRecord(InfoType::FailedToFindAudioEvent).AffectedAudioEvents.Size());
}

void ShowHierarchy(Report& report, const Hierarchy& hierarchy) {
    ShowTitle(report, "AudioNode Hierarchy");
    auto trouble = TroubleText();
    report.ShowLine("Nodes AudioNode Hierarchy: " + to_string(hierarchy.Nodes().size()) + (trouble.empty() ? "" : ",") +
                    trouble);
    report.ShowLine(ClipNodeText(hierarchy));
    report.AddSpace(SECTION_GAP);
    report.ShowLine(EventText(hierarchy));
    report.ShowLine("(For Audio Event details see Audio Events Tab)");
}

// The widths keep the columns under their headers. With a state, the name takes 170, ON or OFF 30
// and the label 170, which makes 370; without a state the label takes 200, and 170 + 200 is 370
// again. That is why a group with a state but no label still gets an empty cell.
Report::Line SwitchGroupRow(const HierarchyBranchSwitches& switches, const std::string& group) {
    Report::Line line{{.Text = group, .Tooltip = group, .Width = 170}};
    bool hasState = switches.ActiveBranchSwitches().contains(group);
    if (hasState) line.push_back({.Text = switches.IsGroupActive(group) ? "ON" : "OFF", .Width = 30});
    if (switches.ActiveBranchSwitchLabels().contains(group)) {
        auto label = "\"" + switches.GetActiveLabel(group) + "\"";
        line.push_back({.Text = label, .Tooltip = label, .Width = hasState ? 170 : 200});
    } else {
        line.push_back({.Text = hasState ? "" : "Not activated", .Width = hasState ? 170 : 200});
    }
    // A group that no node uses has no last cell. An empty reference among the members counts as
    // inactive, so 5 members of which 2 are active read "5 (active: 2, inactive: 3)".
    if (auto members = switches.BranchSwitches().find(group); members != switches.BranchSwitches().end()) {
        auto total = std::ssize(members->second);
        auto active = std::ranges::count_if(members->second, [](auto& one) { return one && one->IsActive(); });
        line.push_back({.Text = to_string(total) + " (active: " + to_string(active) +
                                ", inactive: " + to_string(total - active) + ")",
                        .Width = 160});
    }
    return line;
}

void ShowBranchSwitches(Report& report, const HierarchyBranchSwitches& switches) {
    ShowTitle(report, "BranchSwitches");
    ShowCells(report, {"Group", "Label", "Use in AudioNodes"}, {170, 200, 220});
    for (auto& group : switches.GetBranchSwitchGroups()) report.ShowLine(SwitchGroupRow(switches, group));
}

// A node can be in several of these records, so its name is looked for among the rows before it is
// added. Nodes that share a name therefore share a row. Cells(2, name) makes two equal cells, one
// for each column.
std::vector<Cells> FailedClips() {
    std::vector<Cells> rows;
    for (auto type : {InfoType::FailedToFindAudioClip, InfoType::FailedToFindAudioClipHandle,
                      InfoType::FailedToFindAudioContent, InfoType::FailedToFindAudioClipKey}) {
        for (auto& node : Information::GetRecord(type).AffectedAudioNodes)
            if (node && !std::ranges::count(rows, Cells(2, node->Name()))) rows.emplace_back(2, node->Name());
    }
    return rows;
}

// Unused is what was registered but never used, while Used comes straight from its own record. If
// A and B are registered and B and C were used, All has 2 rows, Unused has A, and Used has B and
// C. The numbers of Used and Unused need not add up to that of All.
void ShowAudioClips(Report& report) {
    ShowTitle(report, "Audio Clips");
    auto& usedKeys = Information::GetRecord(InfoType::AudioClipUsed).AffectedAudioClipKeys;
    std::vector<Cells> all, unused, used;
    for (auto& [key, count] : Information::GetRecord(InfoType::AudioClipRegistered).AffectedAudioClipKeys) {
        all.push_back({key, to_string(count)});
        if (!usedKeys.Find(key)) unused.push_back(all.back());
    }
    for (auto& [key, count] : usedKeys) used.push_back({key, to_string(count)});
    ShowList(report, s_view.allClips, "All", all, {300, 160});
    ShowList(report, s_view.unusedClips, "Unused", unused, {300, 160});
    ShowList(report, s_view.usedClips, "Used", used, {300, 160});
    ShowList(report, s_view.failedClips, "Failed", FailedClips(), {300, 160});
    ShowList(report, s_view.playingClips, "Playing", OneColumn(s_view.playingAudioClips), {300});
}

void ShowSoundBanks(Report& report, const Hierarchy& hierarchy) {
    ShowTitle(report, "Sound Banks");
    // Each registered key adds 1 to its bank, however often it was registered. A bank without a
    // registered clip gets no row.
    OrderedMap<std::string, int> clipCounts;
    for (auto& [key, count] : Information::GetRecord(InfoType::AudioClipRegistered).AffectedAudioClipKeys)
        ++clipCounts[hierarchy.GetAudioContentSoundBankName(key)];
    std::vector<Cells> rows;
    for (auto& [bank, count] : clipCounts)
        rows.push_back({bank, to_string(count), ToString(Core::GetBankState(bank)),
                        to_string(SoundBankManager::Instance()->GetBankReferenceCount(bank))});
    ShowList(report, s_view.soundBanks, "Sound banks", rows, {200, 80, 160, 160},
             {"SoundBank", "AudioClips", "LoadState", "ActiveClips"});
    ShowList(report, s_view.clipHandles, "Show active audio clip sound bank references",
             OneColumn(s_view.existingAudioHandles), {600});
}

void ShowNodeInformation(Report& report, const Hierarchy& hierarchy) {
    ShowTitle(report, "AudioNode Information, Warnings, and Errors");
    auto count = hierarchy.Nodes().size();
    auto trouble = TroubleText();
    report.AddReportFoldout(s_view.nodeInformation,
                            to_string(count) + (count == 1 ? " AudioNode" : " AudioNodes") + trouble,
                            trouble.empty() ? Palette::NeutralTextColor : Palette::Yellow);
    // The messages are written between the begin and the end of the fold-out without a test of the
    // flag, unlike the rows in ShowList.
    NodeMessages::ShowNodeMessages(report);
    report.EndReportFoldout();
}

// --- The log

void ShowVerbosity(Report& report, std::string title, LogLevel& setting) {
    // The buttons keep a reference to the setting, so it must outlive the report; the level is
    // copied because the loop variable does not last. A click changes only the setting, and the
    // yellow mark moves when the line is next built.
    auto line = Report::StartLine(std::move(title), 120);
    for (auto level : {LogLevel::Debug, LogLevel::Info, LogLevel::Warning, LogLevel::Error}) {
        Report::LineItem button{
            .Text = ToString(level), .ButtonAction = [&setting, level] { setting = level; }, .Width = 90};
        if (level == setting) {
            button.Background = Palette::Yellow;
            button.Color = Palette::Black;
        }
        line.push_back(button);
    }
    report.ShowLine(std::move(line));
}

void ShowAssets(Report& report) {
    // A custom section gets the gap but no title, so it has to write its own.
    if (SummaryViewer::ShowSectionAssets) {
        report.AddSpace(SECTION_GAP);
        return SummaryViewer::ShowSectionAssets(report);
    }
    ShowTitle(report, "Runtime Asset Summary");
    report.ShowLine("Not yet implemented. To see debug Asset Summary launch AudioDebugger in Editor.");
}

}  // namespace

// UpdateData comes first because the clip and bank sections read the lists it fills. There must be
// an active hierarchy, as it is dereferenced without a test.
void SummaryViewer::ShowView(Report& stateColumn, Report& logColumn) {
    UpdateData();
    auto hierarchy = AudioManager::ActiveHierarchy();
    ShowEngineAudio(stateColumn);
    ShowHierarchy(stateColumn, *hierarchy);
    ShowBranchSwitches(stateColumn, hierarchy->BranchSwitches);
    ShowAudioClips(stateColumn);
    ShowSoundBanks(stateColumn, *hierarchy);
    ShowNodeInformation(stateColumn, *hierarchy);

    ShowTitle(logColumn, "Debug Verbosity Settings:");
    ShowVerbosity(logColumn, "Debug Log:", Core::LogLevelDeviceConsole);
    ShowVerbosity(logColumn, "Audio Log:", Core::LogLevelAudioLog);
    ShowAssets(logColumn);
    ShowTitle(logColumn, "Summary Records");
    ShowSummaryRecords(logColumn);
}

// Without a bank manager the function returns before clearing, so the lists keep their last
// contents. A handle with no references is listed as existing but not as playing.
void SummaryViewer::UpdateData() {
    auto banks = SoundBankManager::Instance();
    if (!banks) return;
    s_view.existingAudioHandles.clear();
    s_view.playingAudioClips.clear();
    for (auto& [key, handle] : banks->GetAudioHandles()) {
        if (handle->ReferenceCount > 0)
            s_view.playingAudioClips.push_back("- " + key + " (" + to_string(handle->ReferenceCount) + ")");
        s_view.existingAudioHandles.push_back("- " + key + " : [" + handle->SoundBankName + "]");
    }
}

void SummaryViewer::Update() {
    // std::exchange stores the new time and returns the old one. If 10 was stored and the log
    // changed at 12, then 10 < 12 requests a repaint and 12 is kept, so the next call compares 12
    // with 12 and does nothing.
    if (std::exchange(s_view.lastRepaintTime, Information::LastModifiedTime()) < Information::LastModifiedTime())
        RequestRepaint();
}

// Nothing is drawn here. Several requests between two reads of the cycle look like one change to
// the reader.
void SummaryViewer::RequestRepaint() { ++s_view.repaintCycle; }

int SummaryViewer::RepaintCycle() { return s_view.repaintCycle; }

}  // namespace game::audio
