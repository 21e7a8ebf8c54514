/*
 * Checks the text that describes audio parameters. Single values are first written in the units
 * that the control modes choose. A value is then followed from the parent through the node to its
 * modifiers, with a line for each step that applies.
 */
#include "devtools/audio/Describer.h"

#include "Support.h"
#include "audio/nodes/AudioNode.h"

namespace game::audio {
namespace {

using Kind = ParameterKind;
using DescriberTest = GameTest;

TEST_F(DescriberTest, ValuesAreWrittenInTheDesignersUnits) {
    ControlModes modes;
    modes.PitchRandomizationControlMode = PitchControlMode::Semitones;
    // Volume is 20 times log10 of the value, so 0.5 gives about -6 and 0 has no finite result.
    // Doubling the pitch is 1200 cents or 12 semitones, and 0.9 is 12 times log2 of 0.9, about
    // -1.8. A range with equal ends is written as one number.
    const std::tuple<Kind, ParameterValue, const char*> cases[] = {
        {Kind::Volume, 1.0f, "+0 dB"},
        {Kind::Volume, 0.5f, "-6 dB"},
        {Kind::Volume, 0.0f, "-inf dB"},
        {Kind::Pitch, 2.0f, "+1200 cents"},
        {Kind::FadeIn, 100.0f, "100"},
        {Kind::PitchRandomization, Range<float>(0.9f, 2), "-1.8 semitones ... +12 semitones"},
        {Kind::Delay, Range<float>(0.25f, 0.25f), "0.25"},
        {Kind::LoopClip, false, "Don't loop"},
        {Kind::SoundBankName, std::string(), "null"},
        {Kind::DefaultLimitMode, LimitMode::DiscardNewest, "DiscardNewest"},
    };
    for (auto& [kind, value, text] : cases) EXPECT_EQ(Describer::GetDescriptionForValue(modes, kind, value), text);
}

TEST_F(DescriberTest, AValueIsTracedToItsParentAndItsModifiers) {
    auto root = New<AudioNode>(), node = New<AudioNode>();
    node->SetParent(root);
    auto origin = [](const Ref<AudioNode>& of, Kind kind) {
        return Describer::GetValueOriginText(*of, {}, kind, of->GetCombinedValue(kind));
    };
    EXPECT_EQ(origin(root, Kind::Priority), "\nDefault value: 0\nIdentity value: 0");
    EXPECT_EQ(origin(node, Kind::MaxBranchInstances), "\nDefault value: 1");
    for (auto& each : {root, node})
        each->SetParameterValueAndEnable(FloatParameter::Volume, 0.5f, /*runtimeOnly=*/false);
    // The mute brings the result to silence, so the combined value is -inf although parent and
    // node both stand at -6 dB.
    node->ParameterModifiers.push_back(
        New<ParameterModifier>(FloatParameter::Volume, ParameterModifier::Origin::NodeMixerUserMute));
    EXPECT_EQ(origin(node, Kind::Volume),
              "\nInherited value: -6 dB\nValue from this node: -6 dB\nModified to mute this branch change: -inf dB"
              "\nCombined value: -inf dB\n\nInstances can be modified to mute this branch change: -inf dB");
}

}  // namespace
}  // namespace game::audio
