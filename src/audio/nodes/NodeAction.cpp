#include "audio/nodes/NodeAction.h"

namespace game::audio {

void NodeAction::Describe(Fields& f) {
    f("EventName", EventName).Number("ExecutedAction", ExecutedAction)("Index", Index);
    f("FadeOverride", FadeOverride)("FadeDuration", FadeDuration)("Delay", Delay);
    f("CooldownOverride", CooldownOverride)("Cooldown", Cooldown).Number("InstanceLimitMode", InstanceLimitMode);
    f("OverrideMaxCountOfDiscardedInstancesFading", OverrideMaxCountOfDiscardedInstancesFading);
    f("MaxCountOfDiscardedInstancesFading", MaxCountOfDiscardedInstancesFading);
    f("OverrideDiscardFadeDuration", OverrideDiscardFadeDuration)("DiscardFadeDuration", DiscardFadeDuration);
    f("StoredDataVersion", StoredDataVersion);
}

void NodeAction::Validate() const {
    RequireMember(ExecutedAction);
    RequireMember(InstanceLimitMode);
    for (float seconds : {FadeDuration, Cooldown.LowerBound, Cooldown.UpperBound, DiscardFadeDuration})
        RequireFinite(seconds);
}

void NodeAction::SetNode(const Ref<AudioNode>& node) {
    m_node = node;
    ResetTimers();
}

bool IsPlayAction(NodeAction::ActionType type) {
    using enum NodeAction::ActionType;
    return type == Play || type == PlayRandom || type == PlayRandomAvoidRepeat || type == PlayNext ||
           type == PlayAllSequentially;
}

}  // namespace game::audio
