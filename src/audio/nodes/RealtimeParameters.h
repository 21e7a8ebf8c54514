// RealtimeParameters: routes named inputs from the game to the parameter modifiers that listen to those names.
#pragma once
#include <set>

#include "audio/nodes/ParameterModifier.h"
#include "engine/scene/InThisLife.h"

namespace game::audio {

class RealtimeParameters {
public:
    struct Input {
        float InputValue = 0, TransitionSeconds = 0;
    };

    struct Trigger {
        Ref<AudioNode> Node;
        Ref<ParameterModifier> Modifier;

        friend bool operator==(const Trigger&, const Trigger&) = default;
    };

    // An input applies to all playback, to the playback that tracks one object, or to one playback.
    void Set(const std::string& name, float inputValue, float transitionSeconds);
    void Set(const std::string& name, float inputValue, const Ref<Entity>& trackedSceneObject, float transitionSeconds);
    static void Set(const std::string& name, float inputValue, PlaybackInstance& target, float transitionSeconds);
    void SetState(const std::string& stateName, const std::string& state, float transitionSeconds);

    bool HasModifiersWithTriggerName(const std::string& name) const;
    std::vector<Trigger> GetModifiersWithTriggerName(const std::string& name) const;

    std::optional<float> GetLastGlobalInputValue(const std::string& name) const;
    std::optional<float> GetLastSceneObjectInputValue(const std::string& name, const Ref<Entity>& sceneObject) const;
    std::optional<float> GetLastPlaybackInstanceInputValue(const std::string& name,
                                                           const PlaybackInstance& instance) const;
    std::vector<std::pair<Ref<Entity>, Input>> GetSceneObjectInputValues(const std::string& name) const;

    // A new playback starts at the inputs that were set for its object, without their transitions.
    void ApplyExistingSceneObjectSpecificInputValues(PlaybackInstance& startedInstance) const;
    void DropInputsOfEndedSceneObjects();

    void AddTrigger(AudioNode& node, const Ref<ParameterModifier>& modifier);
    void RemoveTrigger(AudioNode& node, const Ref<ParameterModifier>& modifier);
    static void RenameParameterModifierTrigger(AudioNode& node, ParameterModifier& modifier, std::string newName);

    // A new modifier starts at the default value of its kind.
    static Ref<ParameterModifier> AddParameterModifier(AudioNode& node, FloatParameter parameter,
                                                       ParameterModifier::Origin origin);
    static Ref<ParameterModifier> AddParameterModifierCopy(AudioNode& node, const ParameterModifier& source);
    static void RemoveParameterModifier(AudioNode& node, Ref<ParameterModifier> modifier);

    static inline Actions<> OnRtpModifierChanged;  // Raised when a modifier's output or registration changes.

private:
    struct SceneObjectInput {
        InThisLife sceneObject;
        std::string name;
        Input input;

        bool IsFor(const Ref<Entity>& object) const { return sceneObject && sceneObject.Get() == object; }
    };

    std::vector<Trigger> TriggersOrReport(const std::string& name);

    std::map<std::string, float> m_triggerGlobalInputValues;
    std::vector<SceneObjectInput> m_triggerSceneObjectInputValues;
    std::map<std::string, std::vector<Trigger>> m_triggersForModifiers;
    std::set<std::string> m_missingRealTimeParameterNames;
};

}  // namespace game::audio
