// NodeMessages: remarks and warnings about single audio nodes, which the summary viewer lists.
#pragma once
#include "devtools/audio/Report.h"

namespace game::audio {

// Declarations are enough here, as the signatures below use nodes and components just through Ref
// or by reference.
class AudioNode;
class AudioNodeComponent;

// The category decides between an info and a warning in the log, the colour of the row, and which
// total a message counts towards.
ENUM(InformationCategory, Neutral, Warning, Error)
ENUM(NodeMessageType, DuplicateAudioClipKeyFixed, AudioClipBranchWarning, AudioClipKeyNotFoundInSoundBank,
     EmptyAudioClipKey, MisplacedMasterCategory, CategoryOverride, SoundBankOverride, UndefinedCategory,
     AudioNodeDuplicateAttachedAsNew)

class NodeMessages {
public:
    // The first message of a type for a node is also logged.
    static void StoreDebugInformationForNode(const Ref<AudioNode>& node, NodeMessageType type);
    // Forgets the count as well, so the next report of this type for the node is logged like a
    // first one.
    static void RemoveDebugInformationFor(const Ref<AudioNode>& node, NodeMessageType type);
    static bool IsThereDebugInformationFor(const Ref<AudioNode>& node, NodeMessageType type);
    // Leaves out nodes that no longer exist, but keeps their entries.
    static std::vector<Ref<AudioNode>> GetNodesFor(NodeMessageType type);
    static int GetNodeInformationNodeCountFor(NodeMessageType type);
    static int GetNodeMessageCountFor(InformationCategory category);
    static void ClearClosedNodesFromDebugInformation();

    static std::string GetTextForNodeMessage(const AudioNode& node, NodeMessageType type);
    static std::string GetNodeMessageHeader(NodeMessageType type);
    static std::string GetNodeMessageExplanation(NodeMessageType type);
    static std::string NodeMessageTypeDescription(NodeMessageType type);
    static InformationCategory GetInformationCategory(NodeMessageType type);

    // Types named here skip the test for repeats and reach the log with each report.
    static bool ShouldLogEveryTime(NodeMessageType type) { return type == NodeMessageType::AudioClipBranchWarning; }

    // A category without a case of its own gets white.
    static Color GetNodeCommentCategoryColor(InformationCategory category);
    static std::string GetFamilyTreeString(const Ref<AudioNode>& node);  // Such as "Master/Sfx/Bubbles".
    // A null component gives the same placeholder as a null node.
    static std::string GetFamilyTreeString(const Ref<AudioNodeComponent>& component);

    // Also drops the entries of closed nodes, so calling it changes the stored data.
    static void ShowNodeMessages(Report& report);
};

}  // namespace game::audio
