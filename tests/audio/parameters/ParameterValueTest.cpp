/*
 * Checks the table of parameter kinds and the text form of their values, without playing any
 * sound. Each typed view is compared with the defaults by name and by value type, then the table
 * is walked by number. The text cases read a value and write it back, which shows both what is
 * accepted and the one form that is stored.
 */
#include "Support.h"
#include "audio/parameters/NodeParameter.h"

namespace game::audio {
namespace {

using ParameterValueTest = GameTest;
using Kind = ParameterKind;

// Converts each value of the view to the defaults of its kind, so a view entry with a wrong number
// shows up as a different name. The returned size lets the caller add up the views.
template <class View> std::size_t CheckView() {
    auto& view = EnumOf(View());
    for (std::size_t i = 0; i < view.names.size(); ++i) {
        auto& defaults = ParameterDefaults::GetDefaultsFor(static_cast<View>(view.values[i]));
        EXPECT_EQ(ToString(defaults.Kind), view.names[i]);
        EXPECT_TRUE(std::holds_alternative<ValueOf<View>>(defaults.DefaultValue)) << view.names[i];
    }
    return view.names.size();
}

TEST_F(ParameterValueTest, TheViewsAndTheDefaultsAgreeWithTheKinds) {
    auto typed = CheckView<FloatParameter>() + CheckView<RangeParameter>() + CheckView<BoolParameter>() +
                 CheckView<IntParameter>() + CheckView<StringParameter>();
    // Seven kinds belong to none of the five typed views.
    EXPECT_EQ(typed + 7, PARAMETER_KIND_COUNT);
    ASSERT_EQ(ParameterDefaults::DefaultsLookup().size(), 85u);
    for (int number = 0; number < 85; ++number) {
        auto& defaults = ParameterDefaults::GetDefaultsFor(static_cast<Kind>(number));
        EXPECT_EQ(Bits(defaults.Kind), number);
        EXPECT_EQ(defaults.IdentityValue.index(), defaults.GetValueType());
    }
    EXPECT_THROW(ParameterDefaults::GetDefaultsFor(static_cast<Kind>(85)), Error);
}

TEST_F(ParameterValueTest, StoredTextIsReadLenientlyAndWrittenInOneForm) {
    // Floats are written with at most seven significant digits. A range is sorted, and a single
    // number serves as both bounds. An unreadable lower bound becomes 0, an unreadable upper bound
    // takes the lower one, and with three parts only the first counts. A comma is accepted in
    // "1,000" but not inside a range. For a flag only "1" is true here.
    const std::tuple<Kind, const char*, const char*> cases[] = {
        {Kind::Volume, " +0.10 ", "0.1"},
        {Kind::Volume, "0.333333333", "0.3333333"},
        {Kind::Volume, "0.00001", "1E-05"},
        {Kind::Volume, "12345678", "1.234568E+07"},
        {Kind::Volume, "3.402823E+38", "3.402823E+38"},
        {Kind::Volume, "1,000", "1000"},
        {Kind::Priority, " 7 ", "7"},
        {Kind::Delay, "5", "5|5"},
        {Kind::Delay, "2|0.5", "0.5|2"},
        {Kind::Delay, "1|2|3", "1|1"},
        {Kind::Delay, "x|3", "0|3"},
        {Kind::Delay, "3|x", "3|3"},
        {Kind::Delay, "1,5|2", "0|2"},
        {Kind::Delay, "", "0|0"},
        {Kind::LoopClip, "1", "1"},
        {Kind::LoopClip, "True", "0"},
        {Kind::ControlType, "abc", "0"},
        {Kind::DefaultLimitMode, "2", "2"},
        {Kind::SoundBankName, "a: b", "a: b"},
        {Kind::OutputAudioMixerGroup, "Music", ""},
        {Kind::RolloffMode, R"({"AudioRolloffMode": 2})", R"({"AudioRolloffMode":2,"CustomCurve":[]})"},
    };
    for (auto [kind, read, written] : cases) {
        AudioParameter parameter(kind);
        parameter.DeserializeStoredValue(read);
        EXPECT_EQ(parameter.SerializeStoredValue(), written) << read;
    }
    // Unlike a range, an integer is not read leniently: trailing letters, fractions, empty text
    // and 4294967296, which is 2 to the power of 32, are refused.
    for (auto text : {"12a", "1.5", "4294967296", ""})
        EXPECT_THROW(AudioParameter(Kind::Priority).DeserializeStoredValue(text), Error) << text;
}

TEST_F(ParameterValueTest, AKindBelongsToTheFirstGroupThatListsItOrElseToOther) {
    using Group = NodeParameter::ParameterGroup;
    EXPECT_EQ(NodeParameter::GetParameterGroup(Kind::ReverbZoneMix), Group::Effects);
    auto others = NodeParameter::GetParameterGroupParameters(Group::Other);
    ASSERT_EQ(others.size(), 13u);
    EXPECT_EQ(others[3], Kind::EchoWetMix);
}

}  // namespace
}  // namespace game::audio
