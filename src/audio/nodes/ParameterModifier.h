// ParameterModifier: changes one float parameter of a node while the game runs.
// The game sets its input by name, through RealtimeParameters. The input moves there over time and yields the output.
#pragma once
#include "audio/parameters/ParameterValue.h"

namespace game::audio {

class AudioNode;
class PlaybackInstance;

class ParameterModifier {
public:
    // Editor means authored in content. Modifiers of the other origins are never stored.
    ENUM_MEMBER(Origin, Editor, NodeMixerUserMute, NodeMixerSoloMute, NodeMixerSoloedNode, NodeMixerMixLevel)
    ENUM_MEMBER(ModificationType, DirectModifier, ResponseCurve, StateSwitch)

    struct SwitchState {
        std::string StateString;
        float StateValue = 0;

        void Describe(Fields& f) { f("StateString", StateString)("StateValue", StateValue); }
    };

    explicit ParameterModifier(FloatParameter parameterToModify = {}, Origin origin = Origin::Editor)
        : m_origin(origin), m_parameterToModify(parameterToModify) {}

    static std::string GetOriginDisplayName(Origin origin);

    void Describe(Fields& f);
    void Validate() const;  // Throws for numbers that cannot be used.

    Origin GetOrigin() const { return m_origin; }

    FloatParameter ParameterToModify() const { return m_parameterToModify; }

    ModificationType Modification() const { return m_modification; }

    const Curve& ResponseCurve() const { return m_responseCurve; }

    const std::string& TriggerName() const { return m_triggerName; }

    float InitialInputValue() const { return m_initialInputValue; }

    float CurrentInputValue() const { return m_currentInputValue; }

    float DirectModifier() const { return m_currentOutputValue; }  // The output in effect.

    bool IsChanging() const { return m_currentInputValue != m_targetInputValue; }

    void SetInputValue(float inputValue, float transitionSeconds);
    void SetInputValueForNode(AudioNode& node, float inputValue, float transitionSeconds);
    void SetInputValueForPlaybackInstance(PlaybackInstance& instance, float inputValue, float transitionSeconds);
    bool UpdateChangingInputValue(double clockNow);  // Returns whether a transition is under way.

    float GetOutputValueForInput(float inputValue) const;
    void UpdateOutputValue(AudioNode& node);
    void UpdateOutputValue(PlaybackInstance& instance);
    // Folds the output into a value of the modified kind. The caller is named in the warning for an unfit kind.
    float ApplyTo(float value, const char* caller) const;

    // These three also move the input to the initial value at once.
    void SetInitialInputValue(AudioNode& node, float initialInputValue);
    void SetModificationType(AudioNode& node, ModificationType modification);
    void SetResponseCurve(AudioNode& node, Curve responseCurve);
    void SetTriggerName(AudioNode& node, std::string triggerName);

    const std::vector<Ref<SwitchState>>& SwitchStates() const { return m_switchStates; }

    Ref<SwitchState> GetSwitchStateOrNull(const std::string& stateString) const;

    bool HasStateSwitchValue(const std::string& stateString) const { return !!GetSwitchStateOrNull(stateString); }

    float GetStateSwitchValue(const std::string& stateString) const;  // An unknown state has the kind's default.
    void SetStateSwitchValue(const std::string& stateString, float value);
    void AddSwitchState(const std::string& stateString);
    void RemoveSwitchState(const Ref<SwitchState>& switchState);
    bool SetStateString(const Ref<SwitchState>& switchState, const std::string& newStateString);
    void SetState(AudioNode& node, const std::string& state, float transitionSeconds);

    Ref<ParameterModifier> GetCopy() const;
    void CopyValuesFrom(const ParameterModifier& other);      // The origin and the active state stay as they are.
    int GetMatchScore(const ParameterModifier& other) const;  // From 0 for unrelated to 15 for equal.

private:
    Origin m_origin;
    FloatParameter m_parameterToModify;
    float m_initialInputValue = 0;
    ModificationType m_modification = ModificationType::DirectModifier;
    Curve m_responseCurve;
    std::string m_triggerName;
    std::vector<Ref<SwitchState>> m_switchStates;

    float m_currentOutputValue = 0, m_currentInputValue = 0, m_startInputValue = 0, m_targetInputValue = 0;
    double m_transitionSeconds = 0, m_transitionStartTime = 0;
    Ref<SwitchState> m_activeSwitchState;
};

}  // namespace game::audio
