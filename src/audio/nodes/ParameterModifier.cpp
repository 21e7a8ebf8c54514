/*
 * Turns an input value into an output that changes one parameter of a node or of a single
 * playback. SetInputValue starts a move, UpdateChangingInputValue advances it, and
 * UpdateOutputValue maps the current input to the output and publishes it. ApplyTo then folds that
 * output into a parameter value. Advancing the input does not refresh the output, so
 * UpdateOutputValue has to follow each advance.
 */
#include "audio/nodes/ParameterModifier.h"

#include <fmt/format.h>

#include "audio/log/Logger.h"
#include "audio/nodes/AudioNode.h"
#include "audio/nodes/RealtimeParameters.h"
#include "audio/parameters/CombineParameters.h"
#include "audio/playback/PlaybackInstance.h"
#include "audio/player/AudioManager.h"
#include "audio/player/AudioPlayer.h"

namespace game::audio {

std::string ParameterModifier::GetOriginDisplayName(Origin origin) {
    switch (origin) {
        case Origin::NodeMixerUserMute: return "Muted Branch";
        case Origin::NodeMixerSoloMute: return "Muted for Solo";
        case Origin::NodeMixerSoloedNode: return "Soloed";
        case Origin::NodeMixerMixLevel: return "Mixing";
        default: return ToString(origin);
    }
}

// Only the configuration is listed. The current input and output, the transition and the active
// state exist at run time alone.
void ParameterModifier::Describe(Fields& f) {
    f.Number("_origin", m_origin).Number("_parameterToModify", m_parameterToModify);
    f("_initialInputValue", m_initialInputValue).Number("_modification", m_modification);
    f("_responseCurve", m_responseCurve)("_triggerName", m_triggerName)("_switchStates", m_switchStates);
}

void ParameterModifier::Validate() const {
    RequireMember(m_origin);
    RequireMember(m_parameterToModify);
    RequireMember(m_modification);
    RequireFinite(m_initialInputValue);
    RequireFinite(m_responseCurve);
    for (auto& state : m_switchStates) RequireFinite(state->StateValue);
}

void ParameterModifier::SetInputValue(float inputValue, float transitionSeconds) {
    // A NaN would never compare equal to itself, so IsChanging would stay true for good. Such
    // input leaves the running transition untouched.
    if (!std::isfinite(inputValue)) return;
    // Starting from the current value avoids a jump when a move is redirected. A move from 0 to 1
    // that is sent back at 0.4 starts again from 0.4.
    m_startInputValue = m_currentInputValue;
    m_targetInputValue = inputValue;
    m_transitionSeconds = transitionSeconds;
    m_transitionStartTime = Clock::Now();
    // The negated test also sends a NaN duration down the immediate path.
    if (!(transitionSeconds > 0)) m_currentInputValue = inputValue;
}

void ParameterModifier::SetInputValueForNode(AudioNode& node, float inputValue, float transitionSeconds) {
    SetInputValue(inputValue, transitionSeconds);
    // Only an input that still has to move needs the player's updates. The output is published
    // right away in both cases, at the start value if a transition has just begun.
    if (IsChanging()) AudioManager::ActiveAudioPlayer()->AddNodeWithChangingParameterModifier(&node);
    UpdateOutputValue(node);
}

// Works like SetInputValueForNode, but the result reaches this one playback and not the node's
// hierarchy.
void ParameterModifier::SetInputValueForPlaybackInstance(PlaybackInstance& instance, float inputValue,
                                                         float transitionSeconds) {
    SetInputValue(inputValue, transitionSeconds);
    if (IsChanging()) AudioManager::ActiveAudioPlayer()->AddPlaybackInstanceWithChangingParameterModifier(&instance);
    UpdateOutputValue(instance);
}

bool ParameterModifier::UpdateChangingInputValue(double clockNow) {
    if (m_transitionSeconds <= 0 || !IsChanging()) return false;
    // Moving from 0 to 10 over 2 seconds, 0.5 seconds give progress 0.25 and input 2.5. The clamp
    // holds a late update at the target. That last step still returns true, so the caller can
    // publish it, and the next call returns false.
    float progress = Clamp01(static_cast<float>((clockNow - m_transitionStartTime) / m_transitionSeconds));
    m_currentInputValue = std::lerp(m_startInputValue, m_targetInputValue, progress);  // This is exact at the end.
    return true;
}

float ParameterModifier::GetOutputValueForInput(float inputValue) const {
    // Direct modifiers and state switches pass the input through unchanged.
    return m_modification == ModificationType::ResponseCurve ? m_responseCurve.Evaluate(inputValue) : inputValue;
}

void ParameterModifier::UpdateOutputValue(AudioNode& node) {
    // The output is stored before the node and the listeners are told, so that they find the new
    // value.
    m_currentOutputValue = GetOutputValueForInput(m_currentInputValue);
    node.UpdateParameterInHierarchy(m_parameterToModify);
    RealtimeParameters::OnRtpModifierChanged();
}

void ParameterModifier::UpdateOutputValue(PlaybackInstance& instance) {
    m_currentOutputValue = GetOutputValueForInput(m_currentInputValue);
    instance.ApplyPlaybackInstanceModifiersFor(m_parameterToModify);
    RealtimeParameters::OnRtpModifierChanged();
}

float ParameterModifier::ApplyTo(float value, const char* caller) const {
    // The kind of parameter decides how values combine. For a kind without a function, the output
    // replaces the incoming value.
    if (auto function = ModifiersFunctions::For(ParameterDefaults::GetDefaultsFor(m_parameterToModify).Combine))
        return function(value, m_currentOutputValue);
    // The source of the report is the class name in front of the dot.
    Logger::logger().Warning(fmt::format("{} combination unimplemented for {}", caller, ToString(m_parameterToModify)),
                             caller);
    return m_currentOutputValue;
}

void ParameterModifier::SetInitialInputValue(AudioNode& node, float initialInputValue) {
    m_initialInputValue = initialInputValue;
    SetInputValueForNode(node, initialInputValue, /*transitionSeconds=*/0);
}

void ParameterModifier::SetModificationType(AudioNode& node, ModificationType modification) {
    m_modification = modification;
    // Applying the initial input again recomputes the output under the new modification. It also
    // drops an input that the game had set since.
    SetInitialInputValue(node, m_initialInputValue);
}

void ParameterModifier::SetResponseCurve(AudioNode& node, Curve responseCurve) {
    m_responseCurve = std::move(responseCurve);
    SetInitialInputValue(node, m_initialInputValue);
}

void ParameterModifier::SetTriggerName(AudioNode& node, std::string triggerName) {
    // The node must own this modifier. Otherwise the name stays as it was.
    if (!node.HasParameterModifier(*this)) {
        return Logger::logger().Error(fmt::format("ParameterModifier for {} SetTriggerName not found in {}",
                                                  ToString(m_parameterToModify), node.Name()));
    }
    node.RemoveParameterModifierTriggers();  // They are registered under the old name.
    m_triggerName = std::move(triggerName);
    // The node is told only once the modifier bears its new name, because
    // RealtimeParameters::AddTrigger files it under the name it has at that moment.
    node.OnParameterModifiersChanged();
}

// The first match wins, which matters for empty names because AddSwitchState lets them repeat.
Ref<ParameterModifier::SwitchState> ParameterModifier::GetSwitchStateOrNull(const std::string& stateString) const {
    for (auto& state : m_switchStates)
        if (state->StateString == stateString) return state;
    return nullptr;
}

float ParameterModifier::GetStateSwitchValue(const std::string& stateString) const {
    auto state = GetSwitchStateOrNull(stateString);
    return state ? state->StateValue : ParameterDefaults::DefaultValue(m_parameterToModify);
}

// Only the table changes here. An active state's new value takes effect at the next SetState.
void ParameterModifier::SetStateSwitchValue(const std::string& stateString, float value) {
    if (auto state = GetSwitchStateOrNull(stateString))
        state->StateValue = value;
    else
        m_switchStates.push_back(New<SwitchState>(stateString, value));
}

void ParameterModifier::AddSwitchState(const std::string& stateString) {
    // Names other than the empty one are added once, with the parameter's default value. A further
    // empty entry takes the value of the first empty one.
    if (stateString.empty() || !HasStateSwitchValue(stateString))
        m_switchStates.push_back(New<SwitchState>(stateString, GetStateSwitchValue(stateString)));
}

void ParameterModifier::RemoveSwitchState(const Ref<SwitchState>& switchState) {
    // The handle is copied because the argument may refer to an element of this very list, which
    // erasing would overwrite.
    if (std::erase(m_switchStates, Ref(switchState))) return;
    // A handle that is not in the list falls back to its name, and the last entry with that name
    // goes.
    auto last = std::find_if(m_switchStates.rbegin(), m_switchStates.rend(),
                             [&](auto& state) { return state->StateString == switchState->StateString; });
    if (last != m_switchStates.rend()) m_switchStates.erase(std::prev(last.base()));
}

bool ParameterModifier::SetStateString(const Ref<SwitchState>& switchState, const std::string& newStateString) {
    if (!switchState) Logger::logger().Warning("ParameterModifier.SetStateString not possible for null switchState");
    // A name already in the list is refused, even if it is the state's own current name.
    if (!switchState || HasStateSwitchValue(newStateString)) return false;
    switchState->StateString = newStateString;
    return true;
}

void ParameterModifier::SetState(AudioNode& node, const std::string& state, float transitionSeconds) {
    auto found = GetSwitchStateOrNull(state);
    // An unknown state leaves the active state and the input as they were.
    if (!found) {
        return Logger::logger().Warning(
            fmt::format("Node {} ParameterModifier for switch {} lacks a value for state {}", node.Name(),
                        ToString(m_parameterToModify), state));
    }
    m_activeSwitchState = found;
    SetInputValueForNode(node, found->StateValue, transitionSeconds);
}

Ref<ParameterModifier> ParameterModifier::GetCopy() const {
    // The origin is passed here because CopyValuesFrom keeps the origin of its target.
    auto copy = New<ParameterModifier>(m_parameterToModify, m_origin);
    copy->CopyValuesFrom(*this);
    return copy;
}

void ParameterModifier::CopyValuesFrom(const ParameterModifier& other) {
    ParameterModifier copy = other;
    copy.m_origin = m_origin;
    copy.m_activeSwitchState = m_activeSwitchState;
    // The copied list still shares its states with the source. Fresh ones keep a later edit on one
    // modifier from reaching the other.
    for (auto& state : copy.m_switchStates) state = New<SwitchState>(state->StateString, state->StateValue);
    *this = std::move(copy);
}

int ParameterModifier::GetMatchScore(const ParameterModifier& other) const {
    if (m_triggerName != other.m_triggerName || m_parameterToModify != other.m_parameterToModify ||
        m_modification != other.m_modification)
        return 0;
    // The weights make an equal curve outrank the rest. An equal curve with a different initial
    // input scores 1 + 4 + 8 = 13, while a different curve with as many keys and the same initial
    // input scores 1 + 2 + 4 = 7.
    return 1 + 2 * (m_initialInputValue == other.m_initialInputValue) +
           4 * (m_responseCurve.Keys().size() == other.m_responseCurve.Keys().size()) +
           8 * (m_responseCurve == other.m_responseCurve);
}

}  // namespace game::audio
