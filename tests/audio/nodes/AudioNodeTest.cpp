/*
 * Checks how the parameters of a node combine with those of its ancestors, and how nodes are
 * saved, copied and mixed. A combined value is read at a leaf, while the tests change stored
 * values, run-time values, modifiers and parents above it. Most expected numbers are small
 * products or sums, so a wrong rule gives a visibly different result. The last test listens to the
 * tones that remain audible under solo and mute.
 */
#include "audio/AudioTreeTest.h"

namespace game::audio {
namespace {

using AudioNodeTest = AudioTreeTest;
using Kind = ParameterKind;

TEST_F(AudioNodeTest, EachKindCombinesByItsOwnRule) {
    struct Case {
        Kind kind;
        Entries root, parent, leaf;
        const char* expected;
    };

    // Pitch multiplies up to a node that overrides: 0.5 * 2 = 1 leaves out the root's 3. An
    // override without a pitch of its own has no effect, hence 3 * 2 = 6. Pan adds without a limit
    // here, and delays add bound by bound. Volume randomization multiplies bound by bound and then
    // sorts: -3 * -1 = 3 and 1 * 2 = 2 give 2 ... 3. Fades and loops take the nearest value set,
    // and a random weight ignores its ancestors.
    const Case cases[] = {
        {Kind::Pitch, {"Pitch: 3"}, {"Pitch: 0.5", "OverridePitch: 1"}, {"Pitch: 2"}, "1"},
        {Kind::Pitch, {"Pitch: 3"}, {"OverridePitch: 1"}, {"Pitch: 2"}, "6"},
        {Kind::PanStereo, {"PanStereo: 0.75"}, {}, {"PanStereo: 0.5"}, "1.25"},
        {Kind::DopplerLevel, {}, {}, {}, "0"},
        {Kind::DopplerLevel, {}, {"DopplerLevel: 2"}, {}, "2"},
        {Kind::FadeOut, {"FadeOut: 3"}, {"FadeOut: 5"}, {}, "5"},
        {Kind::Delay, {}, {"Delay: 1|2"}, {"Delay: 0.1|0.2"}, "1.1 ... 2.2"},
        {Kind::VolumeRandomization, {"VolumeRandomization: -3|1"}, {}, {"VolumeRandomization: -1|2"}, "2 ... 3"},
        {Kind::RandomWeight, {}, {"RandomWeight: 4"}, {"RandomWeight: 2"}, "2"},
        {Kind::LoopClip, {"LoopClip: 1"}, {"LoopClip: 0"}, {}, "False"},
        {Kind::DefaultLimitMode, {}, {}, {}, "DiscardOldest"},
        {Kind::CustomSpread, {R"(CustomSpread: {"Disabled": false})"}, {}, {}, "Curve"},
    };
    for (auto& c : cases) {
        auto root = Add("a", c.root), parent = Add("b", c.parent), leaf = Add("c", c.leaf);
        parent->SetParent(root);
        leaf->SetParent(parent);
        EXPECT_EQ(DisplayString(leaf->GetCombinedValue(c.kind)), c.expected) << ToString(c.kind);
    }
}

TEST_F(AudioNodeTest, AParameterThatIsDisabledAtRunTimeInheritsUnlessItsKindDoesNotCombine) {
    auto parent = Add("a", {"FadeIn: 5", "RandomWeight: 5"}), leaf = Add("b", {"FadeIn: 2", "RandomWeight: 2"});
    leaf->SetParent(parent);
    for (auto parameter : {FloatParameter::FadeIn, FloatParameter::RandomWeight})
        leaf->SetParameterEnabled(parameter, false, /*runtimeOnly=*/true);
    EXPECT_EQ(leaf->GetCombinedValue(FloatParameter::FadeIn), 5);
    // A random weight does not combine, so disabling it gives the neutral 1 and not the parent's
    // 5.
    EXPECT_EQ(leaf->GetCombinedValue(FloatParameter::RandomWeight), 1);
    // Disabling at run time only affects the combined value; the node's own value stays readable
    // until the parameter is disabled in its stored form too.
    EXPECT_EQ(leaf->GetParameterValue(FloatParameter::FadeIn), 2);
    leaf->SetParameterEnabled(FloatParameter::FadeIn, false, /*runtimeOnly=*/false);
    EXPECT_EQ(leaf->GetParameterValue(FloatParameter::FadeIn), 0);

    EXPECT_FALSE(leaf->GetCombinedValueForNodeParameter<bool>(Kind::Volume));
    ExpectError("GetCombinedValueForNodeParameter() Volume is not of type bool");
}

TEST_F(AudioNodeTest, ACombinedValueFollowsEveryKindOfChangeAboveIt) {
    constexpr auto PITCH = FloatParameter::Pitch;
    auto top = Add("Top", {"Pitch: 2"}), middle = Add("Top/Middle", {"Pitch: 3"}), leaf = Add("Top/Middle/Leaf");
    auto other = Add("Other", {"Pitch: 7"});
    Load();
    Ref<ParameterModifier> modifier;
    // The steps build on each other, so their order matters. The pitches are 2 * 3 = 6, then 4 * 3
    // = 12, then 3 once Middle overrides, and 4 once Middle's pitch is disabled and its override
    // lapses with it. A new modifier is neutral; its input 0.5 halves 4 to 2 until it is removed.
    // At the end the parent override wins over the parent Other, which gives 5 instead of 7.
    const std::pair<std::function<void()>, float> steps[] = {
        {[] {}, 6},
        {[&] { top->SetNodeParameterValue(Kind::Pitch, 4.0f, /*runtimeOnly=*/true); }, 12},
        {[&] { middle->SetOverriddenByNode(Kind::Pitch, true); }, 3},
        {[&] { middle->SetNodeParameterEnabled(Kind::Pitch, false, /*runtimeOnly=*/false); }, 4},
        {[&] { modifier = RealtimeParameters::AddParameterModifier(*top, PITCH, {}); }, 4},
        {[&] { modifier->SetInputValueForNode(*top, 0.5f, /*transitionSeconds=*/0); }, 2},
        {[&] { top->RemoveParameterModifier(modifier); }, 4},
        {[&] { top->TryGetNodeParameter(Kind::Pitch)->SetValue(5.0f, /*applyToRuntimeOnly=*/true); }, 5},
        {[&] { middle->SetParent(other); }, 7},
        {[&] { middle->SetParentOverride(top); }, 5},
    };
    for (auto& [change, expected] : steps) {
        change();
        EXPECT_EQ(leaf->GetCombinedValue(PITCH), expected);
    }
}

TEST_F(AudioNodeTest, OnlyStoredValuesAreSavedAndAlwaysInTheSameOrder) {
    // The odd entries show what reading does to them: "yes" is not a set flag and vanishes on
    // saving, the 2 of _audioClipEnabled comes back as 1, and only the first colon separates, so
    // the key "a: b" stays whole.
    auto node = Add("Root", {"SiblingIndex: -1", "OverrideSpread: yes", "_audioClipEnabled: 2", "_audioClipKey: a: b",
                             "StereoDelayPanning: 0.5", "Category: 2", "Pitch: 2"});
    node->SetParameterValueAndEnable(FloatParameter::Volume, 0.8f, /*runtimeOnly=*/false);
    node->SetParameterValueAndEnable(FloatParameter::Pitch, 3.0f, /*runtimeOnly=*/true);
    node->SetParameterValueAndEnable(BoolParameter::LoopClip, true, /*runtimeOnly=*/true);
    RealtimeParameters::AddParameterModifier(*node, FloatParameter::Volume,
                                             ParameterModifier::Origin::NodeMixerUserMute);
    node->OnBeforeSerialize();
    Entries saved;
    for (auto& entry : node->SerializedParameters()) saved.push_back(entry.P);
    // The pitch is saved as 2, since 3 was set for run time only, and LoopClip is missing for the
    // same reason.
    EXPECT_EQ(saved, (Entries{"Volume: 0.8", "Pitch: 2", "NodeName: Root", "StereoDelayPanning: 0.5", "Category: 2",
                              "_audioClipEnabled: 1", "_audioClipKey: a: b", "_nodeGUID: Root", "SiblingIndex: -1"}));
    EXPECT_EQ(node->StoredDataVersion, 2);
    // A modifier that stems from the user's mute must not reach the saved data.
    EXPECT_TRUE(node->ParameterModifiers.empty());
}

TEST_F(AudioNodeTest, CopiesAndPastedParametersShareNothingWithTheirSource) {
    auto source = Add("a", {"Volume: 0.5"}), target = Add("b", {"Volume: 1"});
    Event(source);
    auto add = [](auto& node) { return RealtimeParameters::AddParameterModifier(*node, FloatParameter::Volume, {}); };
    auto ofSource = add(source), ofTarget = add(target);
    auto copy = source->GetCopy();
    EXPECT_EQ(copy->NodeGUID.size(), 36u);
    copy->NodeActions[0]->EventName = "other";
    copy->ParameterModifiers[0]->SetInitialInputValue(*copy, 0.5f);
    EXPECT_EQ(source->NodeActions[0]->EventName, "a");
    // 0.5 * 0.5: the modifier of the copy was changed, while the one it was copied from keeps its
    // input.
    EXPECT_EQ(copy->GetCombinedValue(FloatParameter::Volume), 0.25f);

    target->TryGetNodeParameter(Kind::Volume)
        ->Paste(*target, source->TryGetNodeParameter(Kind::Volume)->GetCombinedCopy(*source));
    EXPECT_EQ(target->GetCombinedValue(FloatParameter::Volume), 0.5f);
    ASSERT_EQ(target->ParameterModifiers.size(), 1u);
    // Pasting replaced the target's modifier, and the one it has now is a copy, not the object
    // that the source holds.
    EXPECT_FALSE(target->HasParameterModifier(*ofTarget) || target->HasParameterModifier(*ofSource));
}

TEST_F(AudioNodeTest, SoloAndMuteSilenceBranchesAndEndEachOther) {
    auto left = Add("Left");
    auto a = Tone("Left/a", A, 2), b = Tone("Left/b", B, 2), c = Tone("c", C, 2);
    // The event sits on Sfx, the parent of Left and c, so one post starts the three tones
    // together.
    Event(m_nodes[1], Type::Play, "all");
    Load();
    Play("all");
    auto& mixer = AudioManager::ActiveHierarchy()->NodeMixer;
    mixer.Solo(*c);
    mixer.Solo(*a);
    EXPECT_EQ(Tones(), "A");
    mixer.Mute(*b);
    EXPECT_EQ(mixer.GetMixingStatusText(), "NodeMixer: 2 changes (solo, mute)");
    // Muting Left also silences the soloed node a below it, so the solo ends and c is heard again.
    // The mute on b is separate: it outlasts the unmute of Left, which brings back a alone.
    mixer.Mute(*left);
    EXPECT_EQ(Tones(), "C");
    mixer.Unmute(*left);
    EXPECT_EQ(Tones(), "AC");
    mixer.Solo(*a);
    mixer.Unmute(*c);
    EXPECT_FALSE(mixer.GetSoloedNode());
    mixer.DiscardChanges();
    EXPECT_EQ(Tones(), "ABC");
    EXPECT_FALSE(mixer.IsMixingChanged());
}

}  // namespace
}  // namespace game::audio
