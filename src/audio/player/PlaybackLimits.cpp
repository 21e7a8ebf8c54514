/*
 * Decides whether a post may play. The cooldown and probability checks each answer one question on
 * their own and only read the times of the last posts. ApplyPlaybackInstanceLimits takes the rows
 * of LIMITS in turn and hands each to Admits, which asks the node and, for a limit that includes
 * ancestors, the parents above it. Where a limit is reached, MakeRoom reads the discard settings
 * and lets DiscardOldest stop older posts. Posts stopped for one limit stay stopped even if a
 * later limit refuses the new post.
 */
#include "audio/player/PlaybackLimits.h"

#include "audio/AudioRandom.h"
#include "audio/banks/AudioContent.h"
#include "audio/player/PlayerLog.h"

namespace game::audio {
namespace {

// Ties one limit parameter to the log entries for its three outcomes. With includesAncestors, the
// same limit must also admit the post in the nodes above.
struct Limit {
    IntParameter parameter;
    bool includesAncestors;
    InfoType blocked, discarded, fadedOut;
};

constexpr Limit LIMITS[] = {
    {IntParameter::MaxActionInstancesPerSceneObject, false, InfoType::SceneObjectLimitBlockedAudioEvent,
     InfoType::SceneObjectLimitDiscardedAudioEvent, InfoType::SceneObjectLimitFadeOutAudioEvent},
    {IntParameter::MaxActionInstances, false, InfoType::NodeLimitBlockedAudioEvent,
     InfoType::NodeLimitDiscardedAudioEvent, InfoType::NodeLimitFadeOutAudioEvent},
    {IntParameter::MaxBranchInstances, true, InfoType::BranchLimitBlockedAudioEvent,
     InfoType::BranchLimitDiscardedAudioEvent, InfoType::BranchLimitFadeOutAudioEvent},
};

// An upper bound of 0 turns the cooldown off. For a range of 1 to 2 and a last time of 10, a post
// at 11.5 is denied only if the draw exceeds 1.5.
bool IsCoolingDown(Range<float> cooldown, double lastTime) {
    return cooldown.UpperBound > 0 && Clock::Now() < lastTime + RandomIn(cooldown);
}

// Without a fade, a post that is already fading out is the likely choice. With one, such a post is passed over.
bool DiscardOldest(const Limit& limit, const PostedAction& posted, AudioNode& node, float fade) {
    PostedAction* oldest = nullptr;
    for (auto* active : node.GetBranchPostedActions()) {
        if (!AudioNode::CountsTowardsLimit(limit.parameter, *active, posted) || (fade > 0 && active->IsCancelled))
            continue;
        // The strict comparison keeps the first of several posts with equal times.
        if (!oldest || active->PostPlayActionTime < oldest->PostPlayActionTime) oldest = active;
    }
    if (!oldest) return false;
    DebugPost(fade > 0 ? limit.fadedOut : limit.discarded, *oldest, &node);
    oldest->StopAllPlayback(fade);
    return true;
}

// Returns true once more places are free than extra, so an extra of 0 still needs one. With extra
// 1, a fade and maxFading 2, nothing is stopped at once; two fading posts then give freed 2, and
// the post gets in.
bool MakeRoom(const Limit& limit, const PostedAction& posted, AudioNode& node, int extra) {
    auto& action = *posted.ExecutedNodeAction();
    auto mode = action.InstanceLimitMode;
    if (mode == LimitMode::Default)
        mode = node.GetCombinedValueForNodeParameter<LimitMode>(ParameterKind::DefaultLimitMode);
    if (mode == LimitMode::DiscardNewest) return false;

    float fade = action.OverrideDiscardFadeDuration
                     ? action.DiscardFadeDuration
                     : action.Node()->GetCombinedValue(FloatParameter::FadeOutForDiscardedInstances);
    int maxFading = action.OverrideMaxCountOfDiscardedInstancesFading
                        ? action.MaxCountOfDiscardedInstancesFading
                        : node.GetCombinedValue(IntParameter::MaxCountOfDiscardedInstancesFading);
    // Without a fade nothing can linger, so the next line goes straight to an immediate stop.
    if (fade <= 0) maxFading = 0;
    int freed = extra >= maxFading && DiscardOldest(limit, posted, node, /*fade=*/0);
    if (maxFading > 0) {
        DiscardOldest(limit, posted, node, fade);
        // Every post that is fading out has given up its place, and not only the one that has just begun to.
        for (auto* active : node.GetBranchPostedActions())
            freed += active->IsCancelled && AudioNode::CountsTowardsLimit(limit.parameter, *active, posted);
    }
    return freed > extra;
}

bool Admits(const Limit& limit, const PostedAction& posted, AudioNode& node) {
    // An empty result means that the limit is not reached. A result of 0 means that it is, so the
    // test is for presence and not for the value.
    auto extra = node.IsNodePlaybackInstanceLimitReached(limit.parameter, posted);
    if (extra && !MakeRoom(limit, posted, node, *extra)) return false;
    if (!limit.includesAncestors) return true;
    auto* above = node.ParentPtr();
    while (above && !above->GetParameterEnabled(limit.parameter)) above = above->ParentPtr();
    return !above || Admits(limit, posted, *Ref(above));  // The listener of a discarded sound may unload the node.
}

}  // namespace

bool DenyPlaybackDueToNodeActionCooldownTime(const NodeAction& action) {
    auto node = action.Node();
    if (!node || !IsPlayAction(action.ExecutedAction)) return false;
    return IsCoolingDown(
        action.CooldownOverride ? action.Cooldown : node->GetCombinedValue(RangeParameter::NodeActionCooldown),
        action.LastExecutionTime);
}

bool DenyPlaybackDueToBranchCooldownTimeInNode(const AudioNode& node) {
    // The value is the node's own and is not combined with those of its parents, which have their
    // own check below.
    return node.GetParameterEnabled(RangeParameter::BranchCooldown) &&
           IsCoolingDown(node.GetParameterValue(RangeParameter::BranchCooldown), node.LastPostTimeInBranch);
}

bool DenyPlaybackDueToBranchCooldownTimeInAncestors(const AudioNode& node) {
    for (auto* ancestor = node.ParentPtr(); ancestor; ancestor = ancestor->ParentPtr())
        if (DenyPlaybackDueToBranchCooldownTimeInNode(*ancestor)) return true;
    return false;
}

bool DenyPlaybackDueToLeafNodeCooldownTime(const AudioNode& leaf, const AudioClipHandle& handle) {
    return IsCoolingDown(leaf.GetCombinedValue(RangeParameter::LeafNodeCooldown), handle.LastTimePosted);
}

bool DenyPlaybackDueToPlaybackProbability(const AudioNode& leaf) {
    float probability = leaf.GetCombinedValue(FloatParameter::Probability);
    // From 1 upwards the post passes without a random draw.
    return probability < 1 && !AudioRandom().Chance(probability);
}

bool ApplyPlaybackInstanceLimits(PostedAction& posted, AudioNode& node) {
    for (auto& limit : LIMITS) {
        // The first refusal ends the loop, so the remaining limits discard nothing for a post that
        // will not play.
        if (Admits(limit, posted, node)) continue;
        posted.IsCancelled = true;
        DebugPost(limit.blocked, posted, &node);
        return false;
    }
    return true;
}

}  // namespace game::audio
