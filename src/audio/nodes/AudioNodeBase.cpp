/*
 * Finds the values in effect for a node by walking from it towards the root, and keeps the node's
 * identity and parent link. A lookup that misses the cache ends in CombineAndCache(), which checks
 * the type, lets CombineChain() merge the parameters and modifiers on the way up, and stores the
 * result if the type can be cached. Since a cached value depends on all ancestors, a change to a
 * parameter, modifier or link has to call InvalidateCombinedValues(). Category, bundle and
 * activity are not cached there and use simple walks of their own.
 */
#include "audio/nodes/AudioNodeBase.h"

#include <fmt/format.h>

#include <random>

#include "audio/Core.h"
#include "audio/log/Logger.h"
#include "audio/nodes/BranchSwitch.h"
#include "audio/parameters/CombineParameters.h"
#include "audio/scene/AudioNodeComponent.h"
#include "engine/scene/Entity.h"

namespace game::audio {
namespace {

constexpr const char* LOG_SOURCE = "AudioNode";

// Maps a kind to its override flag as a pointer to member, so that reading and writing share one
// table. Kinds without a flag give null, which callers must test before they use it.
bool SparseFields::* OverrideFlag(ParameterKind kind) {
    switch (kind) {
        case ParameterKind::Pitch: return &SparseFields::OverridePitch;
        case ParameterKind::PanStereo: return &SparseFields::OverridePanStereo;
        case ParameterKind::ReverbZoneMix: return &SparseFields::OverrideReverbZoneMix;
        case ParameterKind::DopplerLevel: return &SparseFields::OverrideDopplerLevel;
        case ParameterKind::Spread: return &SparseFields::OverrideSpread;
        default: return nullptr;
    }
}

void ReportWrongType(ParameterKind kind, const std::string& requestedType) {
    Logger::logger().Error(
        fmt::format("GetCombinedValueForNodeParameter() {} is not of type {}", ToString(kind), requestedType),
        LOG_SOURCE);
}

}  // namespace

const std::string& AudioNodeBase::Name() const {
    // This reads the stored value, so a name set for run time only does not show here. The
    // reference points into the node's own entry if it has one, and must not be kept beyond that
    // entry's removal.
    return std::get<std::string>(GetNodeParameterValue(ParameterKind::NodeName, /*getRuntimeValue=*/false));
}

void AudioNodeBase::SetNodeNameAndSceneObjectName(const std::string& newName) {
    auto& name = m_parameters.FindOrAdd(ParameterKind::NodeName);
    name.SetEnabled(true, /*applyToRuntimeOnly=*/false);
    name.SetValue(newName, /*applyToRuntimeOnly=*/false);
    if (auto inspector = Inspector.Lock()) inspector->Owner()->SetName(newName);
}

void AudioNodeBase::CreateNodeGUID() {
    static std::mt19937_64 random(std::random_device{}());
    uint64_t high = random(), low = random();
    // The 128 random bits are split into 8-4-4-4-12 hex digits. A high half of 0x0123456789abcdef
    // gives "01234567-89ab-cdef", and the low half fills the last two groups.
    NodeGUID = fmt::format("{:08x}-{:04x}-{:04x}-{:04x}-{:012x}", high >> 32, high >> 16 & 0xffff, high & 0xffff,
                           low >> 48, low & 0xffff'ffff'ffff);
}

void AudioNodeBase::CreateNodeGUIDIfEmpty() {
    if (NodeGUID.empty()) CreateNodeGUID();
}

void AudioNodeBase::LinkToParent(const Ref<AudioNodeBase>& parent) {
    InvalidateCombinedValues();
    m_parent = parent;
    // The GUID is copied as text, so the parent needs its own GUID before a child is linked to it.
    ParentGUID = parent ? parent->NodeGUID : "";
    auto inspector = Inspector.Lock();
    if (!inspector) return;
    if (!parent) return inspector->Owner()->SetParent(nullptr);
    // The scene object moves only if the parent has one as well. Otherwise it stays where it is,
    // while the link and the GUID have already changed.
    if (auto above = parent->Inspector.Lock()) inspector->Owner()->SetParent(above->Owner());
}

bool AudioNodeBase::IsDescendantOf(const AudioNodeBase& node) const {
    // The walk starts at the parent, so a node is not its own descendant.
    for (auto* ancestor = ParentBase(); ancestor; ancestor = ancestor->ParentBase())
        if (ancestor == &node) return true;
    return false;
}

bool AudioNodeBase::IsSwitchActive() const { return Switch->IsActive(); }

bool AudioNodeBase::IsActiveBranch() const {
    for (auto* node = this; node; node = node->ParentBase())
        if (!node->IsActiveNode()) return false;
    return true;
}

Ref<AudioBundle> AudioNodeBase::CombinedSourceAudioBundle() const {
    for (auto* node = this; node; node = node->ParentBase())
        if (auto bundle = node->SourceAudioBundle.Lock()) return bundle;
    return nullptr;
}

AudioCategory AudioNodeBase::GetCombinedCategory() const {
    for (auto* node = this; node; node = node->ParentBase())
        if (node->Category != AudioCategory::Undefined) return node->Category;
    return AudioCategory::Undefined;
}

bool AudioNodeBase::IsMutedNode() const {
    // Keeping the category found makes later walks end at this node. From then on, a category that
    // changes further up no longer reaches it, unless this one is set back to Undefined.
    Category = GetCombinedCategory();
    switch (Category) {
        case AudioCategory::Sfx: return Core::IsSfxMuted();
        case AudioCategory::Music: return Core::IsMusicMuted();
        case AudioCategory::Ambience: return Core::IsAmbienceMuted();
        default: return false;
    }
}

bool AudioNodeBase::HasAudioGroup(const std::string& branchName) const {
    return std::ranges::count(AudioGroups, branchName);
}

void AudioNodeBase::RemoveAudioGroup(const std::string& branchName) {
    if (auto found = std::ranges::find(AudioGroups, branchName); found != AudioGroups.end()) AudioGroups.erase(found);
}

NodeParameter* AudioNodeBase::TryGetNodeParameter(ParameterKind kind) {
    InvalidateCombinedValues();
    return m_parameters.Find(kind);
}

bool AudioNodeBase::GetParameterEnabled(ParameterKind kind, bool getRuntimeValue) const {
    auto* parameter = m_parameters.Find(kind);
    return parameter && (getRuntimeValue ? parameter->IsEnabled() : parameter->IsStoredEnabled());
}

bool AudioNodeBase::GetEnabledForCustomCurve(AudioSourceCurveType curveType) const {
    auto kind = KindOf(curveType);
    return kind && GetParameterEnabled(*kind);
}

const ParameterValue& AudioNodeBase::GetNodeParameterValue(ParameterKind kind, bool getRuntimeValue) const {
    auto* parameter = m_parameters.Find(kind);
    if (!parameter) return ParameterDefaults::GetDefaultsFor(kind).DefaultValue;
    return getRuntimeValue ? parameter->Value() : parameter->StoredValue();
}

bool AudioNodeBase::CanBeOverriddenByNode(ParameterKind kind) { return OverrideFlag(kind); }

bool AudioNodeBase::IsOverriddenByNode(ParameterKind kind) const {
    auto flag = OverrideFlag(kind);
    return flag && this->*flag;
}

void AudioNodeBase::SetOverriddenByNode(ParameterKind kind, bool overrideValue) {
    InvalidateCombinedValues();
    if (auto flag = OverrideFlag(kind)) this->*flag = overrideValue;
}

// Starts with the identity value and merges each node's parameter on the way to the root. For
// example, if a leaf has Pitch enabled and OverridePitch set, the walk ends after the leaf: its
// own modifiers still apply, but the parameters and modifiers of its ancestors do not.
template <class T> T AudioNodeBase::CombineChain(const DefaultValues& defaults, bool withModifiers) const {
    ParameterKind kind = defaults.Kind;
    T value = std::get<T>(defaults.IdentityValue);
    bool anyEnabled = false, stop = false;
    for (auto* node = this; node && !stop; node = node->ParentBase()) {
        if (auto* parameter = node->m_parameters.Find(kind)) {
            // Combine() can end the walk by itself. An override flag ends it only while the node's
            // parameter is enabled, so a disabled one still lets the ancestors contribute.
            stop = CombineParameters::Combine(defaults.Combine, value, *parameter) ||
                   (parameter->IsEnabled() && node->IsOverriddenByNode(kind));
            anyEnabled |= parameter->IsEnabled();
        }
        // Modifiers exist for float kinds only. They run after the node's own parameter is merged,
        // and so act on everything gathered from below as well.
        if constexpr (std::is_same_v<T, float>)
            if (withModifiers && !node->ParameterModifiers.empty())
                value = node->GetModifiedRuntimeValue(static_cast<FloatParameter>(kind), value);
    }
    // The identity value is only a starting point for merging. If no node has the kind enabled,
    // the default is returned and any modifier results are dropped.
    return anyEnabled ? value : std::get<T>(defaults.DefaultValue);
}

template <class T> T AudioNodeBase::CombineAndCache(ParameterKind kind) const {
    auto& defaults = ParameterDefaults::GetDefaultsFor(kind);
    // With the wrong type, std::get in CombineChain() would throw, so this reports the mistake and
    // returns an empty value instead.
    if (!std::holds_alternative<T>(defaults.DefaultValue)) [[unlikely]] {
        ReportWrongType(kind, TypeName<T>());
        return T();
    }
    T value = CombineChain<T>(defaults, /*withModifiers=*/true);
    if constexpr (CombinedValueCache::HOLDS<T>) {
        // The cache is created on first use, and only for an attached node. Without one, the value
        // is combined again on each call.
        if (!m_cache && m_isAttachedToHierarchy) m_cache = std::make_unique<CombinedValueCache>();
        if (m_cache) m_cache->Store(kind, value);
    }
    return value;
}

// The bodies of these templates are visible only in this file, while the header's inline lookup
// calls them from others. A new value type needs its own line here, or those callers may fail to
// link.
template float AudioNodeBase::CombineChain(const DefaultValues&, bool) const;
template float AudioNodeBase::CombineAndCache(ParameterKind) const;
template Range<float> AudioNodeBase::CombineAndCache(ParameterKind) const;
template bool AudioNodeBase::CombineAndCache(ParameterKind) const;
template int AudioNodeBase::CombineAndCache(ParameterKind) const;
template std::string AudioNodeBase::CombineAndCache(ParameterKind) const;
template LimitMode AudioNodeBase::CombineAndCache(ParameterKind) const;
template ControlType AudioNodeBase::CombineAndCache(ParameterKind) const;
template AudioMixerGroup AudioNodeBase::CombineAndCache(ParameterKind) const;
template AudioRolloff AudioNodeBase::CombineAndCache(ParameterKind) const;
template AudioSourceCurve AudioNodeBase::CombineAndCache(ParameterKind) const;

void AudioNodeBase::InvalidateCombinedValues() const {
    // An emitter's node is exempt, so that reusing it does not throw away the values cached for
    // the content.
    if (!IsPlaybackInstance) CombinedValueCache::InvalidateAll();
}

ParameterValue AudioNodeBase::GetCombinedValue(ParameterKind kind) const {
    // The default only selects T, and its value is ignored. The type therefore matches the kind,
    // and the check in CombineAndCache() passes.
    auto combine = [&]<class T>(const T&) { return ParameterValue(GetCombinedValueForNodeParameter<T>(kind)); };
    return std::visit(combine, ParameterDefaults::GetDefaultsFor(kind).DefaultValue);
}

AudioMixerGroup AudioNodeBase::GetCombinedValueForOutputAudioMixerGroup() const {
    return GetCombinedValueForNodeParameter<AudioMixerGroup>(ParameterKind::OutputAudioMixerGroup);
}

AudioRolloff AudioNodeBase::GetCombinedValueForRolloffMode() const {
    return GetCombinedValueForNodeParameter<AudioRolloff>(ParameterKind::RolloffMode);
}

ControlType AudioNodeBase::GetCombinedValueForControlType() const {
    return GetCombinedValueForNodeParameter<ControlType>(ParameterKind::ControlType);
}

AudioSourceCurve AudioNodeBase::GetCombinedValueForCustomCurve(AudioSourceCurveType curveType) const {
    auto kind = KindOf(curveType);
    if (!kind) return {};
    if (kind != ParameterKind::RolloffMode) return GetCombinedValueForNodeParameter<AudioSourceCurve>(*kind);
    auto rolloff = GetCombinedValueForRolloffMode();
    // The curve counts only in Custom mode. In other modes the result holds an empty curve, even
    // if the rolloff still carries one.
    return {.CustomCurve = rolloff.Mode == AudioRolloffMode::Custom ? rolloff.CustomCurve : Curve()};
}

float AudioNodeBase::GetModifiedRuntimeValue(FloatParameter parameter, float value) const {
    // Each modifier receives the result of the one before it, so the order of the list can matter.
    for (auto& modifier : ParameterModifiers)
        if (modifier->ParameterToModify() == parameter) value = modifier->ApplyTo(value, "AudioNode.ApplyModifiersTo");
    return value;
}

NodeAction::ActionType AudioNodeBase::GetNodeActionForPlayType(PlayType playType) {
    using Type = NodeAction::ActionType;
    if (playType == PlayType::Play) return Type::Play;  // Nearly every leaf has this type.
    static std::map<PlayType, Type> actionsForPlayTypes = {

        {PlayType::PlayRandom, Type::PlayRandom},
        {PlayType::PlayRandomAvoidRepeat, Type::PlayRandomAvoidRepeat},
        {PlayType::PlayNext, Type::PlayNext},
        {PlayType::PlayAllSequentially, Type::PlayAllSequentially},
    };
    // An unknown type is inserted with Play as its action. The first request therefore warns, and
    // later ones find the entry and stay silent.
    auto [entry, isNew] = actionsForPlayTypes.try_emplace(playType, Type::Play);
    if (isNew)
        Logger::logger().Warning("GetNodeActionForPlayType unimplemented playType: " + ToString(playType), LOG_SOURCE);
    return entry->second;
}

Ref<NodeAction> AudioNodeBase::GetPrimaryNodeAction() const {
    for (auto& action : NodeActions)
        if (action->EventName == Name()) return action;
    return NodeActions.empty() ? nullptr : NodeActions.front();
}

bool AudioNodeBase::HasParameterModifier(const ParameterModifier& modifier) const {
    // This compares addresses, so a different modifier with equal settings does not count.
    return std::ranges::count(ParameterModifiers, &modifier, &Ref<ParameterModifier>::Ptr);
}

void AudioNodeBase::ResetTimers() {
    // lowest() is the most negative float, which places the last post far in the past. min() would
    // be a tiny positive number.
    LastPostTimeInBranch = std::numeric_limits<float>::lowest();
    for (auto& action : NodeActions) action->ResetTimers();
}

void AudioNodeBase::RemoveRuntimeModifiers() {
    InvalidateCombinedValues();
    std::erase_if(ParameterModifiers,
                  [](auto& modifier) { return modifier->GetOrigin() != ParameterModifier::Origin::Editor; });
}

void AudioNodeBase::ValidateStoredFields() const {
    RequireMember(Category);
    RequireMember(DefaultPlayType);
    for (auto& action : NodeActions) action->Validate();
    for (auto& modifier : ParameterModifiers) modifier->Validate();
}

// Copies the stored fields except the parameters in m_parameters, which the caller has to handle.
// Links and run-time state such as PlaybackIndex also stay as they are.
void AudioNodeBase::CopySerializedFieldsFrom(const AudioNodeBase& source) {
    static_cast<SparseFields&>(*this) = source;
    StoredDataVersion = source.StoredDataVersion;
    AudioGroups = source.AudioGroups;
    NodeActions = source.NodeActions;
    ParameterModifiers = source.ParameterModifiers;
    // The assignments above copied only references, so each action and modifier is now replaced by
    // a copy of its own. Otherwise an edit to one node would also change the other.
    for (auto& action : NodeActions) {
        action = New<NodeAction>(*action);
        // The new action must not keep pointing to the source's node. It has no node until one is
        // set.
        action->SetNode(nullptr);
    }
    for (auto& modifier : ParameterModifiers) modifier = modifier->GetCopy();
}

}  // namespace game::audio
