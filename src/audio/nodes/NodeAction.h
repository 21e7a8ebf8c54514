// NodeAction: gives a node an event name, and says what posting that name does.
#pragma once
#include <limits>

#include "audio/parameters/ParameterValue.h"

namespace game::audio {

class AudioNode;

class NodeAction {
public:
    ENUM_MEMBER(ActionType, Play, Stop, PlayRandom, PlayRandomAvoidRepeat, PlayNext, GetNodeReference, StopSpecific,
                PlayAllSequentially)
    using LimitMode = audio::LimitMode;

    void Describe(Fields& f);
    void Validate() const;  // Throws for numbers that cannot be used.

    Ref<AudioNode> Node() const { return m_node.Lock(); }

    void SetNode(const Ref<AudioNode>& node);

    void ResetTimers() { LastExecutionTime = std::numeric_limits<double>::lowest(); }

    double LastExecutionTime = std::numeric_limits<double>::lowest();

    std::string EventName;
    ActionType ExecutedAction = ActionType::Play;
    LimitMode InstanceLimitMode = LimitMode::Default;

    // Each flag lets the value after it take the place of the node's own parameter. Times are in seconds.
    bool FadeOverride = false;
    float FadeDuration = 0;
    bool CooldownOverride = false;
    Range<float> Cooldown;
    bool OverrideMaxCountOfDiscardedInstancesFading = false;
    int MaxCountOfDiscardedInstancesFading = 0;
    bool OverrideDiscardFadeDuration = false;
    float DiscardFadeDuration = 0;

    // These are part of the stored form, but nothing reads them.
    int Index = 0, StoredDataVersion = 0;
    float Delay = 0;

private:
    Weak<AudioNode> m_node;
};

bool IsPlayAction(NodeAction::ActionType actionType);

}  // namespace game::audio
