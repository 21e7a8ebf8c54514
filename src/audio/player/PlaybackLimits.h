// The checks that a post must pass before anything starts: cooldowns, probability and instance limits.
// A cooldown is drawn anew from its range for each check.
#pragma once
#include "audio/parameters/ParameterKind.h"

namespace game::audio {

class AudioClipHandle;
class AudioNode;
class NodeAction;
class PostedAction;

bool DenyPlaybackDueToNodeActionCooldownTime(const NodeAction& action);
bool DenyPlaybackDueToBranchCooldownTimeInNode(const AudioNode& node);
bool DenyPlaybackDueToBranchCooldownTimeInAncestors(const AudioNode& node);  // The node itself is not asked.
bool DenyPlaybackDueToLeafNodeCooldownTime(const AudioNode& leaf, const AudioClipHandle& handle);
bool DenyPlaybackDueToPlaybackProbability(const AudioNode& leaf);

// Applies the limits per object, per action and per branch, in that order. They may discard older posts to make room.
// When one of them refuses, the post is cancelled and the result is false.
bool ApplyPlaybackInstanceLimits(PostedAction& posted, AudioNode& node);

}  // namespace game::audio
