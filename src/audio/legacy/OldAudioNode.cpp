/*
 * Reads and writes nodes in the legacy layout and turns them into sparse nodes. The constructor
 * creates a parameter for each legacy kind, and the later lookups rely on that. On loading,
 * Describe fills the fields and stored parameters, OnAfterDeserialize rejects unusable values, and
 * ConvertToSparseNode builds the replacement. The setters all go through GetNodeParameter.
 */
#include "audio/legacy/OldAudioNode.h"

#include "audio/nodes/AudioNode.h"
#include "engine/sound/AudioOutput.h"

namespace game::audio {
namespace {

// Describe offers these names beside the current ones, so a value stored under "Loop" still
// reaches LoopClip.
constexpr std::pair<ParameterKind, const char*> FORMER_NAMES[] = {
    {ParameterKind::SoundBankName, "SoundbankName"},
    {ParameterKind::LoopClip, "Loop"},
    {ParameterKind::MaxBranchInstances, "MaxNodeInstances"},
};

// Uses the number of ControlType as a length, so the defaults table must be in enum order. A kind
// inserted before ControlType would become part of the legacy layout.
std::span<const DefaultValues> LegacyKinds() {
    return std::span(ParameterDefaults::DefaultsLookup()).first(static_cast<std::size_t>(ParameterKind::ControlType));
}

// One parameter field of the layout: { "_storedValue": 0.5, "_storedEnabled": true }. A mixer group is a bus name.
struct ParameterField {
    void Describe(Fields& f) {
        // The field works on copies, because f may either read them or replace them.
        ParameterValue value = parameter->StoredValue();
        bool enabled = parameter->IsStoredEnabled();
        std::visit([&](auto& typed) { DescribeValue(f, typed); }, value);
        f("_storedEnabled", enabled);
        // Only a difference goes back through the setters, so describing an unchanged parameter
        // does not touch it.
        if (value != parameter->StoredValue()) parameter->SetValue(value, /*applyToRuntimeOnly=*/false);
        if (enabled != parameter->IsStoredEnabled()) parameter->SetEnabled(enabled, /*applyToRuntimeOnly=*/false);
    }

    static void DescribeValue(Fields& f, auto& value) { f("_storedValue", value); }

    // Overload resolution prefers this to the generic version. An empty name gives a null group
    // without asking the mixer.
    static void DescribeValue(Fields& f, AudioMixerGroup& group) {
        std::string name = group ? group->Name() : "";
        f("_storedValue", name);
        group = name.empty() ? nullptr : AudioOutput::GetMixer().FindBus(name);
    }

    // Points at a parameter that the node owns. The field lives for just one pass of the loop in
    // Describe.
    AudioParameter* parameter;
};

}  // namespace

OldAudioNode::OldAudioNode() {
    for (auto& defaults : LegacyKinds()) m_parameters.FindOrAdd(defaults.Kind);
}

void OldAudioNode::Describe(Fields& f) {
    for (auto& field : SparseSerializedFieldInfo::GetSparseFields()) field.Describe(*this, f);
    f("PlaybackIndex", PlaybackIndex)("StoredDataVersion", StoredDataVersion)("_audioGroups", AudioGroups);
    // The label was once stored as "_switchActiveState", so both names lead to SwitchLabel.
    f("_switchGroup", SwitchGroup).Former("_switchActiveState", SwitchLabel)("_switchLabel", SwitchLabel);
    f("_switchIsTogglable", SwitchIsTogglable)("NodeActions", NodeActions);
    for (auto& defaults : LegacyKinds()) {
        ParameterField field{&GetNodeParameter(defaults.Kind)};
        for (auto [kind, formerName] : FORMER_NAMES)
            if (kind == defaults.Kind) f.Former(formerName, field);
        // The field is named after its kind. Renaming a kind therefore changes the layout, unless
        // the old name is added to FORMER_NAMES.
        f(EnumOf(defaults.Kind).Find(Bits(defaults.Kind))->c_str(), field);
    }
    f("ParameterModifiers", ParameterModifiers)("ChildNamingNumbering", ChildNamingNumbering);
}

void OldAudioNode::OnBeforeSerialize() {
    // Modifiers added at runtime must not end up in the stored data.
    RemoveRuntimeModifiers();
    StoredDataVersion = DATA_VERSION;
}

void OldAudioNode::OnAfterDeserialize() {
    ValidateStoredFields();
    RemoveRuntimeModifiers();
    for (auto& parameter : m_parameters) {
        auto readBack = parameter.StoredValue();
        // The result is dropped. The round trip is made only so that a malformed value throws
        // here, before the conversion. Disabled parameters are not tried.
        if (parameter.IsEnabled()) DeserializeValue(readBack, parameter.SerializeStoredValue());
    }
}

Ref<AudioNode> OldAudioNode::ConvertToSparseNode() const {
    auto node = New<AudioNode>();
    // The cast limits the assignment to the part that both node types share. What lies outside it
    // has to be copied by hand below.
    static_cast<SparseFields&>(*node) = *this;
    node->NodeActions = NodeActions;
    node->ParameterModifiers = ParameterModifiers;
    node->AudioGroups = AudioGroups;
    for (auto& parameter : m_parameters) node->AddOldNodeParameterIfEnabled(parameter);
    // Runs once the fields and parameters are in place, as it would after loading a sparse node.
    node->OnAfterDeserialize();
    // A null group skips both steps and leaves the new node's bus as it is.
    if (auto group = std::get<AudioMixerGroup>(GetNodeParameterValue(ParameterKind::OutputAudioMixerGroup))) {
        node->SetNodeParameterValue(ParameterKind::OutputAudioMixerGroup, group, /*runtimeOnly=*/false);
        node->AudioMixerGroupName = group->Name();  // The node's first update restores the parameter from this.
    }
    return node;
}

NodeParameter& OldAudioNode::GetNodeParameter(ParameterKind kind) {
    auto* parameter = m_parameters.Find(kind);
    // The constructor adds no parameter from ControlType onwards, so Find returns null for those
    // kinds.
    if (!parameter) throw ArgumentError("A legacy node has no parameter " + ToString(kind) + ".");
    return *parameter;
}

void OldAudioNode::SetParameterEnabled(ParameterKind kind, bool isEnabled, bool runtimeOnly) {
    GetNodeParameter(kind).SetEnabled(isEnabled, runtimeOnly);
}

void OldAudioNode::SetParameterEnabledCustomCurve(AudioSourceCurveType curveType, bool isEnabled, bool runtimeOnly) {
    // A curve type without a parameter kind is ignored silently.
    if (auto kind = KindOf(curveType)) SetParameterEnabled(*kind, isEnabled, runtimeOnly);
}

void OldAudioNode::SetParameterValueOutputAudioMixerGroup(const AudioMixerGroup& group, bool runtimeOnly) {
    GetNodeParameter(ParameterKind::OutputAudioMixerGroup).SetValue(group, runtimeOnly);
}

void OldAudioNode::SetRolloffMode(AudioRolloffMode mode, const Curve& customCurve, bool runtimeOnly) {
    GetNodeParameter(ParameterKind::RolloffMode).SetValue(AudioRolloff{mode, customCurve}, runtimeOnly);
}

void OldAudioNode::SetCustomCurve(AudioSourceCurveType curveType, const Curve& customCurve, bool runtimeOnly) {
    auto kind = KindOf(curveType);
    // A rolloff curve takes effect through the mode, so setting one also switches the mode to
    // Custom. An empty kind equals no enumerator and falls through both branches.
    if (kind == ParameterKind::RolloffMode)
        SetRolloffMode(AudioRolloffMode::Custom, customCurve, runtimeOnly);
    else if (kind)
        GetNodeParameter(*kind).SetValue(AudioSourceCurve{.CustomCurve = customCurve}, runtimeOnly);
}

float OldAudioNode::GetCombinedValue(FloatParameter parameter) const {
    // Mute wins outright: the chain is not combined at all.
    if (parameter == FloatParameter::Volume && IsMutedNode()) return 0;
    auto& defaults = ParameterDefaults::GetDefaultsFor(parameter);
    return defaults.Clamp(CombineChain<float>(defaults, /*withModifiers=*/false));
}

Ref<OldAudioNode> OldAudioNode::GetCopy() const {
    auto copy = New<OldAudioNode>();
    copy->CopySerializedFieldsFrom(*this);
    copy->m_parameters = m_parameters;
    copy->PlaybackIndex = PlaybackIndex;
    copy->SwitchGroup = SwitchGroup;
    copy->SwitchLabel = SwitchLabel;
    copy->SwitchIsTogglable = SwitchIsTogglable;
    copy->ChildNamingNumbering = ChildNamingNumbering;
    // Comes last, so that nothing copied above can replace the new GUID.
    copy->CreateNodeGUID();
    return copy;
}

void OldAudioNode::ResetForRecycling() {
    m_parent = {};
    Category = AudioCategory::Undefined;
    ParameterModifiers.clear();
    // String parameters and DefaultLimitMode stay as they are. The others are switched off for the
    // runtime only. Fields not named here, such as NodeActions and SwitchGroup, keep their
    // contents.
    for (auto& defaults : LegacyKinds())
        if (!std::holds_alternative<std::string>(defaults.DefaultValue) &&
            defaults.Kind != ParameterKind::DefaultLimitMode)
            SetParameterEnabled(defaults.Kind, /*isEnabled=*/false, /*runtimeOnly=*/true);
}

}  // namespace game::audio
