// NodeParameter: a parameter as a node holds it, with what tools need to group, show, copy and paste it.
#pragma once
#include "audio/parameters/AudioParameter.h"

namespace game::audio {

class AudioNode;
class ParameterModifier;

class NodeParameter : public AudioParameter {
public:
    ENUM_MEMBER(ParameterGroup, General, Playback, Event, Spatial, Effects, EffectsDistortion, EffectsEcho,
                EffectsReverb, EffectsChorus, Music, Other)

    using AudioParameter::AudioParameter;

    static ParameterGroup GetParameterGroup(ParameterKind kind);  // The first group that lists the kind.
    static std::vector<ParameterKind> GetKnownParameterGroupParameters(ParameterGroup group);  // Empty for Other.
    static std::vector<ParameterKind> GetParameterGroupParameters(ParameterGroup group);

    NodeParameter GetCopy() const;  // The copy of a disabled parameter holds the defaults.
    NodeParameter GetCombinedCopy(const AudioNode& sourceNode) const;
    std::string GetDisplayString(const AudioNode& sourceNode) const;
    // Takes the value and the flag of the pasted parameter, and replaces the target's modifiers of this kind.
    void Paste(AudioNode& targetNode, const NodeParameter& pasted);

    std::vector<Ref<ParameterModifier>> ParameterModifiers;  // Only a combined copy has any. They stay the node's.
};

// The parameters of one node, ordered by kind. Combining asks for many kinds that a node lacks; the mask makes that
// cheap.
class NodeParameters {
public:
    bool Has(ParameterKind kind) const { return m_mask & Bit(kind); }

    const NodeParameter* Find(ParameterKind kind) const { return Has(kind) ? &m_entries[IndexOf(kind)] : nullptr; }

    NodeParameter* Find(ParameterKind kind) { return Has(kind) ? &m_entries[IndexOf(kind)] : nullptr; }

    NodeParameter& FindOrAdd(ParameterKind kind);  // Adding or removing a parameter moves the others in memory.
    void Remove(ParameterKind kind);
    void Clear();

    auto begin() const { return m_entries.begin(); }

    auto end() const { return m_entries.end(); }

private:
    using Mask = unsigned __int128;

    static Mask Bit(ParameterKind kind) { return Mask(1) << (Bits(kind) & 127); }

    std::size_t IndexOf(ParameterKind kind) const;

    Mask m_mask = 0;
    std::vector<NodeParameter> m_entries;
};

}  // namespace game::audio
