/*
 * Remembers, for each type of message, the nodes it was reported for, and turns that record into
 * log entries, counts and report rows. StoreDebugInformationForNode fills s_nodeDebugInformation,
 * and RemoveDebugInformationFor, which the button of a row also calls, takes a node out again.
 * Wording and category come from the constant table MESSAGES, looked up by type. Nodes are held
 * weakly, so GetNodesFor skips those that are gone, and ShowNodeMessages sweeps them out once its
 * rows are written.
 */
#include "devtools/audio/NodeMessages.h"

#include "audio/log/Logger.h"
#include "audio/nodes/AudioNode.h"
#include "audio/scene/AudioNodeComponent.h"
#include "devtools/audio/SummaryViewer.h"

namespace game::audio {
namespace {

using Type = NodeMessageType;

// An entry that names no category counts as a warning. An empty explanation has no substitute,
// unlike the other two texts.
struct MessageTexts {
    InformationCategory category = InformationCategory::Warning;
    std::string header, explanation, description;  // An empty header or description means the name of the type.
};

constexpr auto MISPLACED_CLIP = "Possibly misplaced AudioClip not in a leaf node";

// Each type needs an entry here, because the lookups use at(), which throws std::out_of_range for
// a missing key. The map is sorted by type, and ShowNodeMessages lists its groups in that order.
const std::map<Type, MessageTexts> MESSAGES = {
    {Type::DuplicateAudioClipKeyFixed, {.description = "Duplicate AudioClipKey fixed."}},
    {Type::AudioClipBranchWarning,
     {.header = "Nodes under AudioClip", .explanation = MISPLACED_CLIP, .description = MISPLACED_CLIP}},
    {Type::AudioClipKeyNotFoundInSoundBank, {.description = "AudioClip not found in the sound bank."}},
    {Type::EmptyAudioClipKey, {.description = "Empty AudioClipKey"}},
    {Type::MisplacedMasterCategory,
     {.header = "Misplaced Master Category",
      .explanation = "Only root node should be Master",
      .description = "Misplaced Master Category (Master only allowed in root node of the root template.)"}},
    {Type::CategoryOverride,
     {.category = InformationCategory::Neutral,
      .header = "Category override",
      .description = "Category overriden for this branch."}},
    {Type::SoundBankOverride,
     {.category = InformationCategory::Neutral,
      .header = "Sound bank override",
      .description = "Sound bank overridden."}},
    {Type::UndefinedCategory, {.header = "Undefined Category"}},
    {Type::AudioNodeDuplicateAttachedAsNew,
     {.category = InformationCategory::Neutral, .description = "New node created for a duplicated AudioNode."}},
};

struct DebugData {
    // Weak, so that a remark does not keep its node alive. The entry itself stays until
    // ClearClosedNodesFromDebugInformation erases it.
    Weak<AudioNode> Node;
    // How often the message was stored since this entry was made. Removing the entry forgets the
    // count.
    int Count = 0;
};

// Within a type the entries stand in the order of the first report. Reading with operator[] adds
// an empty list for a type not seen before, which does no harm to the counts.
std::map<Type, std::vector<DebugData>> s_nodeDebugInformation;

STATIC_RESET(ForgetNodeMessages) { s_nodeDebugInformation.clear(); }

// The result points into the vector of this type, so it must not be kept across a call that adds
// or erases entries there. It is null if the node has no such message.
DebugData* FindData(const Ref<AudioNode>& node, Type type) {
    auto& all = s_nodeDebugInformation[type];
    auto found = std::ranges::find_if(all, [&](auto& data) { return data.Node.Lock() == node; });
    return found == all.end() ? nullptr : &*found;
}

// Builds the columns of one message: a "-" button that dismisses it, the header, the node's name
// and perhaps an explanation. The button captures its own copies of node and type, since it is
// pressed long after this call has returned.
Report::Line MessageRow(const Ref<AudioNode>& node, Type type) {
    Color color = NodeMessages::GetNodeCommentCategoryColor(NodeMessages::GetInformationCategory(type));
    auto line =
        Report::StartLine("-", 18, color, [node, type] { NodeMessages::RemoveDebugInformationFor(node, type); });
    line.push_back({.Text = NodeMessages::GetNodeMessageHeader(type), .Color = color, .Width = 200});
    line.push_back({.Text = "in node:", .Color = color, .Width = 60});
    line.push_back({.Text = node->Name(), .Color = color, .Width = 300, .Background = Palette::NeutralBackGroundColor});
    if (auto explanation = NodeMessages::GetNodeMessageExplanation(type); !explanation.empty())
        line.push_back({.Text = "(" + explanation + ")", .Color = color, .Width = 500});
    return line;
}

}  // namespace

void NodeMessages::StoreDebugInformationForNode(const Ref<AudioNode>& node, Type type) {
    SummaryViewer::RequestRepaint();
    auto* data = FindData(node, type);
    if (!data) data = &s_nodeDebugInformation[type].emplace_back(DebugData{node});
    // Count is raised before the test, so the first report gives 1 and is logged. A second
    // EmptyAudioClipKey for the same node gives 2 and stops here, while AudioClipBranchWarning
    // goes on to the log each time.
    if (++data->Count > 1 && !ShouldLogEveryTime(type)) return;
    auto text = GetTextForNodeMessage(*node, type);
    if (GetInformationCategory(type) == InformationCategory::Neutral)
        Logger::logger().Info(LogInfo{.Type = InfoType::GenericInfo, .Node = node, .Description = text});
    else
        Logger::logger().Warning(LogInfo{.Type = InfoType::GenericWarning, .Node = node, .Description = text});
}

void NodeMessages::RemoveDebugInformationFor(const Ref<AudioNode>& node, Type type) {
    std::erase_if(s_nodeDebugInformation[type], [&](auto& data) { return data.Node.Lock() == node; });
    SummaryViewer::RequestRepaint();
}

bool NodeMessages::IsThereDebugInformationFor(const Ref<AudioNode>& node, Type type) { return FindData(node, type); }

std::vector<Ref<AudioNode>> NodeMessages::GetNodesFor(Type type) {
    std::vector<Ref<AudioNode>> nodes;
    // Locking gives the caller a reference of its own, so the nodes returned stay valid while the
    // caller works with them.
    for (auto& data : s_nodeDebugInformation[type])
        if (auto node = data.Node.Lock()) nodes.push_back(node);
    return nodes;
}

int NodeMessages::GetNodeInformationNodeCountFor(Type type) { return static_cast<int>(GetNodesFor(type).size()); }

int NodeMessages::GetNodeMessageCountFor(InformationCategory category) {
    int count = 0;
    // Adds up nodes for each type, not repeated reports. A node with both EmptyAudioClipKey and
    // UndefinedCategory adds 2 to the warnings, however often each was stored.
    for (auto& [type, texts] : MESSAGES)
        if (texts.category == category) count += GetNodeInformationNodeCountFor(type);
    return count;
}

void NodeMessages::ClearClosedNodesFromDebugInformation() {
    for (auto& [type, all] : s_nodeDebugInformation) std::erase_if(all, [](auto& data) { return !data.Node.Lock(); });
}

std::string NodeMessages::GetTextForNodeMessage(const AudioNode& node, Type type) {
    // For a node named Sfx, MisplacedMasterCategory gives "Misplaced Master Category in node: Sfx
    // (Only root node should be Master)".
    return GetNodeMessageHeader(type) + " in node: " + node.Name() + " (" + GetNodeMessageExplanation(type) + ")";
}

std::string NodeMessages::GetNodeMessageHeader(Type type) {
    auto& header = MESSAGES.at(type).header;
    return header.empty() ? ToString(type) : header;
}

std::string NodeMessages::GetNodeMessageExplanation(Type type) { return MESSAGES.at(type).explanation; }

std::string NodeMessages::NodeMessageTypeDescription(Type type) {
    auto& description = MESSAGES.at(type).description;
    // UndefinedCategory, for example, has a header but no description, so its type name is
    // returned here.
    return description.empty() ? ToString(type) : description;
}

InformationCategory NodeMessages::GetInformationCategory(Type type) { return MESSAGES.at(type).category; }

Color NodeMessages::GetNodeCommentCategoryColor(InformationCategory category) {
    switch (category) {
        case InformationCategory::Neutral: return Palette::Grey;
        case InformationCategory::Warning: return Palette::Yellow;
        case InformationCategory::Error: return Palette::Red;
        default: return Palette::White;
    }
}

std::string NodeMessages::GetFamilyTreeString(const Ref<AudioNode>& node) {
    if (!node) return "<no node>";
    // Climbs to the root by recursion and appends each name on the way back, so the root's name
    // comes first. The null test above is for the caller's node, as the recursion stops at a node
    // without a parent.
    return node->Parent() ? GetFamilyTreeString(node->Parent()) + "/" + node->Name() : node->Name();
}

std::string NodeMessages::GetFamilyTreeString(const Ref<AudioNodeComponent>& component) {
    return GetFamilyTreeString(component ? component->Node() : nullptr);
}

void NodeMessages::ShowNodeMessages(Report& report) {
    for (auto& [type, texts] : MESSAGES) {
        auto nodes = GetNodesFor(type);
        for (auto& node : nodes) report.ShowLine(MessageRow(node, type));
        // The space separates the groups of different types. A type without living nodes leaves no
        // trace in the report.
        if (!nodes.empty()) report.AddSpace(Report::LINE_HEIGHT);
    }
    ClearClosedNodesFromDebugInformation();
}

}  // namespace game::audio
