/*
 * Checks that the start of a skeletal animation posts the sounds listed for it: all of them, one
 * drawn at random, or none at a probability of zero. Two tones of different pitch serve as the
 * sounds, and whatever sounds together is read back as a string of letters.
 */
#include "core/objects/elements/SkeletalAnimationAudioHandler.h"

#include <set>

#include "audio/AudioTreeTest.h"
#include "core/objects/elements/SkeletalAnimator.h"
#include "engine/puppet/Puppet.h"

namespace game::objects {
namespace {

struct SkeletalAnimationAudioHandlerTest : audio::AudioTreeTest {};

TEST_F(SkeletalAnimationAudioHandlerTest, AnAnimationPostsAllItsSoundsOrADrawnOneAndNoneAtChanceZero) {
    Event(Tone("a", A, 0.1));
    Event(Tone("b", B, 0.1));
    Load();
    Read<PuppetData>("Art", R"({ "animations": { "All": { "length": 1 }, "One": { "length": 1 },
                                                 "Never": { "length": 1 } } })");
    auto animator = Instantiate(Assets::Template("Figure", Json::Parse(R"({
        "children": [ { "name": "Puppet", "Puppet": { "data": "Art" }, "SkeletalAnimator": {} } ],
        "SkeletalAnimationAudioHandler": { "m_skeletalAnimations": "#Puppet", "m_animationAudioActions": [
            { "Tracks": [ "All" ], "Events": [ "a", "b" ] },
            { "Tracks": [ "One" ], "Events": [ "a", "b" ], "Random": true },
            { "Tracks": [ "Never" ], "Events": [ "a" ], "Probability": 0 } ] } })")))
                        ->FindInChildren<SkeletalAnimator>();
    RunFrames(1);
    using Heard = std::set<std::string>;
    auto play = [&](const char* animation, int rounds, int startsPerRound) {
        Heard heard;
        for (int round = 0; round < rounds; ++round) {
            for (int start = 0; start < startsPerRound; ++start) {
                // The emptied stack makes each call a new start, even when the same animation was
                // set just before.
                animator->ClearStack();
                animator->SetAnimation(SkeletalAnimator::Animation(animation), 0, /*clearTracks=*/true);
            }
            heard.insert(Tones());
            // Plays for as long as a tone lasts, so that the next round begins in silence.
            Listen(0.1);
        }
        return heard;
    };
    EXPECT_EQ(play("All", 2, 1), Heard{"AB"});
    // A set of exactly A and B also rules out a round with both or with none. With even odds, 20
    // rounds would miss one of the tones about once in 500,000 runs.
    EXPECT_EQ(play("One", 20, 1), (Heard{"A", "B"}));
    // All 1000 starts fall into one round, so a single sound posted by any of them would show.
    EXPECT_EQ(play("Never", 1, 1000), Heard{""});
}

}  // namespace
}  // namespace game::objects
