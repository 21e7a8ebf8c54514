/*
 * Checks that named inputs change the volume of a playing sound through parameter modifiers. The
 * branch Engine carries two modifiers, and both looping tones below it inherit them. Inputs are
 * set globally, for one post, for one playback or for an object, and the measured levels show
 * which tones each input reaches.
 */
#include "audio/AudioTreeTest.h"

namespace game::audio {
namespace {

class RealtimeParametersTest : public AudioTreeTest {
protected:
    void SetUp() override {
        AudioTreeTest::SetUp();
        m_branch = Add("Engine");
        // The curve maps an input of 0 to 10 onto a volume of 0 to 1. Both initial inputs give a
        // factor of 1, so a tone is at full level until a test sets something.
        m_branch->ParameterModifiers = FromJson<std::vector<Ref<ParameterModifier>>>(R"([
            { "_parameterToModify": 0, "_triggerName": "power", "_initialInputValue": 10, "_modification": 1,
              "_responseCurve": [ [ 0, 0 ], [ 10, 1 ] ] },
            { "_parameterToModify": 0, "_triggerName": "mood", "_initialInputValue": 1, "_modification": 2,
              "_switchStates": [ { "StateString": "calm", "StateValue": 0.25 } ] } ])");
        Event(Tone("Engine/a", A, 0.1, {"LoopClip: 1"}));
        Event(Tone("Engine/b", B, 0.1, {"LoopClip: 1"}));
        Load();
    }

    Ref<AudioNode> m_branch;
};

TEST_F(RealtimeParametersTest, AGlobalInputMovesThroughItsCurveInRealTime) {
    Play("a");
    Time::SetScale(0);
    Core::SetRealtimeParameterInput("power", 2, /*transitionSeconds=*/1);
    EXPECT_EQ(Core::GetRealtimeParameterInputValue("power"), 2);
    Listen(0.49);
    // Halfway from 10 to 2 the input is 6, which the curve turns into 0.6. The window of 0.04 s
    // lies around the half second, and a time scale of 0 does not hold up the transition.
    EXPECT_NEAR(LevelIn(Listen(0.04), A), 0.6, 0.02);
    Listen(0.5);
    EXPECT_NEAR(Level(A), 0.2, 0.002);
    EXPECT_FALSE(m_branch->HasChangingModifiers());

    Core::SetRealtimeState("mood", "calm");
    Core::SetRealtimeState("mood", "angry");
    ExpectWarning("Node Engine ParameterModifier for switch Volume lacks a value for state angry");
    // The unknown state keeps the factor of the last known one: 0.2 * 0.25 = 0.05.
    EXPECT_NEAR(Level(A), 0.05, 0.002);
}

TEST_F(RealtimeParametersTest, TheInputOfAPostReachesItsLaterClipsAndNoOthers) {
    Play("b");
    auto late = Core::PostEvent("a", nullptr, /*delay=*/0.1f);
    // The clip starts only after 0.1 s, so the input has to be kept with the post until then.
    late->SetRealtimeParameterInput("power", 5);
    Listen(0.15);
    EXPECT_NEAR(Level(A), 0.5, 0.005);
    Core::SetRealtimeParameterInput("power", 1, late->GetFirstLaunchedPlaybackInstance(), /*transitionSeconds=*/0.1f);
    Listen(0.1);
    EXPECT_NEAR(Level(A), 0.1, 0.005);
    EXPECT_NEAR(Level(B), 1, 0.005);
}

TEST_F(RealtimeParametersTest, TheInputOfAnObjectReachesItsSoundsAndEndsWithItsLife) {
    auto car = Entity::Make("Car");
    Core::SetRealtimeParameterInput("power", 3, car, /*transitionSeconds=*/5);
    Play("a", car);
    Play("b");
    // The transition of 5 s has no effect here: the object had no earlier input to move from, so 3
    // holds at once.
    EXPECT_NEAR(Level(A), 0.3, 0.005);
    Core::SetRealtimeParameterInput("power", 7, car, /*transitionSeconds=*/0);
    EXPECT_NEAR(Level(A), 0.7, 0.005);
    EXPECT_NEAR(Level(B), 1, 0.005);
    car->EndLife();
    RunFrames(1);
    EXPECT_FALSE(Core::GetRealtimeParameterInputValue("power", car));
    Play("a", car);
    EXPECT_NEAR(Level(A), 1, 0.005);
}

TEST_F(RealtimeParametersTest, ANameThatNobodyEverListenedToIsReportedOnce) {
    RealtimeParameters::RenameParameterModifierTrigger(*m_branch, *m_branch->ParameterModifiers[0], "force");
    EXPECT_TRUE(Core::HasRealtimeParameter("force"));
    // The name "power" draws no warning, because a modifier listened to it before the renaming.
    // Its new value 0 reaches nothing, and the modifier keeps its initial input of 10, a volume of
    // 1.
    for (auto name : {"power", "speed", "speed"}) Core::SetRealtimeParameterInput(name, 0);
    ExpectWarning("FailedToFindRealTimeParameter, speed, Realtime Parameter Name: speed");
    EXPECT_EQ(m_branch->GetCombinedValue(FloatParameter::Volume), 1);
}

}  // namespace
}  // namespace game::audio
