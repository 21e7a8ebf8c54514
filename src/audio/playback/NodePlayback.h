// NodePlayback: the part that one node has in one post. Completion climbs these records to continue sequences and
// loops.
#pragma once
#include "audio/nodes/NodeAction.h"

namespace game::audio {

struct NodePlayback {
    ENUM_MEMBER(LaunchStatus, NotLaunched, Launched, Failed)

    void Clear() { *this = {}; }

    Ref<NodePlayback> ParentNodePlayback;
    Ref<AudioNode> Node;
    NodeAction::ActionType ExecutedAction = NodeAction::ActionType::Play;
    int Launched = 0;               // How many of its children still run. The node's own clip counts as one.
    std::size_t PlaybackIndex = 0;  // In a sequence, the child that plays now.
    LaunchStatus Status = LaunchStatus::NotLaunched;
};

}  // namespace game::audio
