/*
 * Maps names to the modifiers that listen to them and passes on the inputs that the game sets. A
 * global input goes to the modifiers on the nodes, while an input for one object goes to the
 * matching playbacks. The last inputs are remembered per name, and per object for tracked ones, so
 * that they can be queried and a new playback can catch up. Adding, removing and renaming
 * modifiers keep the map in step and raise OnRtpModifierChanged.
 */
#include "audio/nodes/RealtimeParameters.h"

#include "audio/log/Logger.h"
#include "audio/nodes/AudioNode.h"
#include "audio/playback/PlaybackInstance.h"

namespace game::audio {
namespace {

// The event is static, so its listeners would otherwise outlive a reset.
STATIC_RESET(ForgetModifierListeners) { RealtimeParameters::OnRtpModifierChanged = {}; }

Ref<ParameterModifier> AddAtDefault(AudioNode& node, Ref<ParameterModifier> modifier) {
    // The node must hold the modifier before the input is set, because setting it makes the node
    // update the parameter.
    node.AddParameterModifier(modifier);
    // This also replaces the initial input that a copy brought from its source.
    modifier->SetInitialInputValue(node, ParameterDefaults::DefaultValue(modifier->ParameterToModify()));
    return modifier;
}

}  // namespace

std::vector<RealtimeParameters::Trigger> RealtimeParameters::TriggersOrReport(const std::string& name) {
    // The set of missing names limits the warning to one per name. A name whose modifiers have all
    // been removed keeps an empty list in the map, so it causes no warning.
    if (!m_triggersForModifiers.contains(name) && m_missingRealTimeParameterNames.insert(name).second) {
        Logger::logger().Warning(
            {.Type = InfoType::FailedToFindRealTimeParameter, .RealtimeParameterName = name, .Description = name});
    }
    return GetModifiersWithTriggerName(name);
}

void RealtimeParameters::Set(const std::string& name, float inputValue, float transitionSeconds) {
    // The value is remembered even if nothing listens to the name yet.
    m_triggerGlobalInputValues[name] = inputValue;
    for (auto& [node, modifier] : TriggersOrReport(name))
        modifier->SetInputValueForNode(*node, inputValue, transitionSeconds);
}

void RealtimeParameters::Set(const std::string& name, float inputValue, const Ref<Entity>& trackedSceneObject,
                             float transitionSeconds) {
    if (!trackedSceneObject) return;
    // Dropping the earlier entry keeps one input per name and object, so the lookups can stop at
    // the first match.
    std::erase_if(m_triggerSceneObjectInputValues,
                  [&](auto& stored) { return stored.name == name && stored.IsFor(trackedSceneObject); });
    m_triggerSceneObjectInputValues.push_back({InThisLife(trackedSceneObject), name, {inputValue, transitionSeconds}});
    for (auto& trigger : TriggersOrReport(name))
        for (auto* instance : trigger.Node->GetBranchPlaybackInstances())
            if (instance->SceneObject() == trackedSceneObject) Set(name, inputValue, *instance, transitionSeconds);
}

void RealtimeParameters::Set(const std::string& name, float inputValue, PlaybackInstance& target,
                             float transitionSeconds) {
    // The playback takes the input itself. Nothing is remembered here, so
    // GetLastPlaybackInstanceInputValue does not see it.
    target.SetRealtimeParameterInputValue(name, inputValue, transitionSeconds);
}

// Unlike Set, this neither remembers the state nor reports a name without listeners.
void RealtimeParameters::SetState(const std::string& stateName, const std::string& state, float transitionSeconds) {
    for (auto& [node, modifier] : GetModifiersWithTriggerName(stateName))
        modifier->SetState(*node, state, transitionSeconds);
}

bool RealtimeParameters::HasModifiersWithTriggerName(const std::string& name) const {
    // The list is tested, not the key, because RemoveTrigger can leave an empty list behind.
    return !GetModifiersWithTriggerName(name).empty();
}

std::vector<RealtimeParameters::Trigger> RealtimeParameters::GetModifiersWithTriggerName(
    const std::string& name) const {
    auto found = m_triggersForModifiers.find(name);
    // The caller gets its own copy, so registrations may change while it loops over the result.
    return found == m_triggersForModifiers.end() ? std::vector<Trigger>() : found->second;
}

// An empty result means that the name was never set, which differs from a stored 0.
std::optional<float> RealtimeParameters::GetLastGlobalInputValue(const std::string& name) const {
    auto found = m_triggerGlobalInputValues.find(name);
    return found == m_triggerGlobalInputValues.end() ? std::nullopt : std::optional(found->second);
}

std::optional<float> RealtimeParameters::GetLastSceneObjectInputValue(const std::string& name,
                                                                      const Ref<Entity>& sceneObject) const {
    for (auto& stored : m_triggerSceneObjectInputValues)
        if (stored.name == name && stored.IsFor(sceneObject)) return stored.input.InputValue;
    return std::nullopt;
}

std::optional<float> RealtimeParameters::GetLastPlaybackInstanceInputValue(const std::string& name,
                                                                           const PlaybackInstance& instance) const {
    // The answer is the input of the object that the playback tracks.
    return GetLastSceneObjectInputValue(name, instance.SceneObject());
}

std::vector<std::pair<Ref<Entity>, RealtimeParameters::Input>> RealtimeParameters::GetSceneObjectInputValues(
    const std::string& name) const {
    std::vector<std::pair<Ref<Entity>, Input>> inputs;
    // Objects that have ended are skipped, as their entries may remain until
    // DropInputsOfEndedSceneObjects runs.
    for (auto& stored : m_triggerSceneObjectInputValues)
        if (stored.name == name && stored.sceneObject) inputs.emplace_back(stored.sceneObject.Get(), stored.input);
    return inputs;
}

void RealtimeParameters::ApplyExistingSceneObjectSpecificInputValues(PlaybackInstance& startedInstance) const {
    // A playback without an object matches no entry, since IsFor needs a live one.
    for (auto& stored : m_triggerSceneObjectInputValues)
        if (stored.IsFor(startedInstance.SceneObject()))
            Set(stored.name, stored.input.InputValue, startedInstance, /*transitionSeconds=*/0);
}

// The lookups already ignore these entries, so the moment of this call does not change their
// results.
void RealtimeParameters::DropInputsOfEndedSceneObjects() {
    std::erase_if(m_triggerSceneObjectInputValues, [](auto& stored) { return !stored.sceneObject; });
}

void RealtimeParameters::AddTrigger(AudioNode& node, const Ref<ParameterModifier>& modifier) {
    // A modifier without a name cannot be addressed and is not filed, yet listeners still hear of
    // it. Adding the same pair twice would deliver each global input twice.
    if (!modifier->TriggerName().empty()) m_triggersForModifiers[modifier->TriggerName()].push_back({&node, modifier});
    OnRtpModifierChanged();
}

void RealtimeParameters::RemoveTrigger(AudioNode& node, const Ref<ParameterModifier>& modifier) {
    // The list is found by the modifier's present name, so this has to run before a rename.
    if (auto found = m_triggersForModifiers.find(modifier->TriggerName()); found != m_triggersForModifiers.end())
        std::erase(found->second, Trigger{&node, modifier});
    OnRtpModifierChanged();
}

void RealtimeParameters::RenameParameterModifierTrigger(AudioNode& node, ParameterModifier& modifier,
                                                        std::string newName) {
    // SetTriggerName takes the old registration out and has the node react to the new name.
    modifier.SetTriggerName(node, std::move(newName));
    OnRtpModifierChanged();
}

Ref<ParameterModifier> RealtimeParameters::AddParameterModifier(AudioNode& node, FloatParameter parameter,
                                                                ParameterModifier::Origin origin) {
    return AddAtDefault(node, New<ParameterModifier>(parameter, origin));
}

Ref<ParameterModifier> RealtimeParameters::AddParameterModifierCopy(AudioNode& node, const ParameterModifier& source) {
    return AddAtDefault(node, source.GetCopy());
}

// Taking the handle by value keeps the modifier alive after the node lets go of it, even if the
// caller passed the node's own reference.
void RealtimeParameters::RemoveParameterModifier(AudioNode& node, Ref<ParameterModifier> modifier) {
    node.RemoveParameterModifier(modifier);
    // The update follows the removal so that the parameter is computed without this modifier.
    node.UpdateParameterInHierarchy(modifier->ParameterToModify());
    OnRtpModifierChanged();
}

}  // namespace game::audio
