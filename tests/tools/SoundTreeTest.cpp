/*
 * Compiles small sound trees from text and looks at the JSON bundles that come out. The inputs are
 * pairs of file name and text plus a catalog of clips, and EntriesOf and NodeNamed make the
 * bundles easy to query. The tests cover what events take from families, how bundles refer to each
 * other, and the messages for mistakes.
 */
#include <gtest/gtest.h>

#include "sounds/Tree.h"

namespace game {
namespace {

using namespace synth;

// a/hit stands for two clips, so a sound that uses it gets two contents.
const ClipCatalog CLIPS = {{"a/pop", {"a/pop"}}, {"a/hit", {"a/hit1", "a/hit2"}}};

// Each parameter is one text such as "Volume: 0.4", which becomes the key Volume with the value
// 0.4. It is cut at the first colon with a space, so a value may contain another one.
std::map<std::string, std::string> EntriesOf(const Json& node) {
    std::map<std::string, std::string> entries;
    for (auto& entry : node["_serializedParameters"].Items()) {
        std::string text(entry["P"].AsText());
        entries[text.substr(0, text.find(": "))] = text.substr(text.find(": ") + 2);
    }
    return entries;
}

// The result points into the bundle, which must therefore outlive it. A missing node throws, so
// the test stops with its name.
const Json& NodeNamed(const Json& bundle, const std::string& name) {
    for (auto& node : bundle["_sparseNodes"].Items())
        if (EntriesOf(node)["NodeName"] == name) return node;
    throw Error("There is no node " + name);
}

TEST(SoundTreeTest, AnEventBuildsOnItsFamilyWhateverTheOrderOfTheFiles) {
    // The event stands in the first file, but its branch and families come in the second. The
    // volumes are multiplied, 0.8 * 0.5 = 0.4, and a pitch of -12 semitones is one octave down, a
    // factor of 0.5. For "most" the event's own 1 wins over the 3 of knock.
    auto assets = CompileTree({{"feature", "in Sfx\n  x: knock large volume 0.5 most 1\n  x_stop: stop x"},
                               {"trunk", "branch Sfx\nfamily knock: a/hit volume 0.8 most 3\nfamily large: pitch -12"}},
                              CLIPS);
    auto& node = NodeNamed(assets["Master"], "x");
    auto entries = EntriesOf(node);
    EXPECT_EQ(entries["Volume"], "0.4");
    EXPECT_EQ(entries["Pitch"], "0.5");
    EXPECT_EQ(entries["MaxActionInstances"], "1");
    // x_stop gets its effect as a second action on the node of x, the sound that it stops.
    EXPECT_EQ(node["NodeActions"].Write(),
              R"([{"EventName":"x","ExecutedAction":3},{"EventName":"x_stop","ExecutedAction":1}])");
    EXPECT_EQ(assets["Master"]["_audioContents"].Size(), 2u);
}

TEST(SoundTreeTest, AMixOfSoundsTakesTheLongestCooldownOfItsFamilies) {
    // Of 0.1 and 0.2..0.4 the longer one counts, in whichever order the families are named. A
    // cooldown of the event itself goes first, even when it is 0, and a single number fills both
    // ends of the range.
    auto assets =
        CompileTree({{"f",
                      "family short: a/pop cooldown 0.1\nfamily long: a/hit cooldown 0.2..0.4\n"
                      "branch S\n  mix: short+long+a/pop\n  choice: long,short\n  own: long+short cooldown 0"}},
                    CLIPS);
    auto cooldown = [&](const char* name) {
        return EntriesOf(NodeNamed(assets["Master"], name))["NodeActionCooldown"];
    };
    EXPECT_EQ(cooldown("mix"), "0.2|0.4");
    EXPECT_EQ(cooldown("choice"), "0.2|0.4");
    EXPECT_EQ(cooldown("own"), "0|0");
}

TEST(SoundTreeTest, ABundleFindsItsParentInAnotherReleaseAndOwnsItsClipKeys) {
    // This separate compilation has just the branch Sfx. Below, Music stands before it and more is
    // added, yet the guid of Sfx must stay the same, because a bundle finds its parent by it.
    auto old = CompileTree({{"f", "branch Sfx"}}, CLIPS);
    auto assets = CompileTree(
        {{"f",
          "branch Music\nbranch Sfx\n  y: a/pop\nbundle Kites Sfx/Kites: remote\n  x: a/pop\nbundle Meta Sfx/Meta"}},
        CLIPS);
    EXPECT_EQ(assets["Kites"]["_parentGUID"].AsText(), EntriesOf(NodeNamed(old["Master"], "Sfx"))["_nodeGUID"]);
    // Both bundles play a/pop, but each needs a key of its own for the clip.
    EXPECT_NE(assets["Kites"]["_audioContents"][0]["_audioClipKey"],
              assets["Master"]["_audioContents"][0]["_audioClipKey"]);
    // Kites is marked as remote and so is not among the dependencies; Meta is.
    EXPECT_EQ(assets["Local"]["RuntimeBundleDependencies"].Write(), R"(["sounds/bundles/Meta"])");
}

TEST(SoundTreeTest, AMistakeNamesItsFileAndLine) {
    // Each text has one mistake. A family that uses itself has to be noticed, or resolving a and b
    // would never end.
    const std::pair<const char*, const char*> cases[] = {
        {"  x: a/pop", "f:1: an event needs a branch"},
        {"in Nowhere\n  x: a/pop", "f:2: there is no branch Nowhere"},
        {"branch S\n  x: a/nothing", "f:2: there is no sound a/nothing"},
        {"branch S\n  x: a/pop volme 2", "f:2: \"volme\" is no setting"},
        {"branch S\n  x: a/pop volume", "f:2: volume needs a value"},
        {"branch S\n  x: a/pop volume nan", "f:2: \"nan\" is no number"},
        {"branch S\n  x: volume 1", "f:2: x has settings but no sound"},
        {"branch S\n  x: a/pop\nbranch T\n  x: a/pop", "f:4: x is defined twice"},
        {"branch S\n  x: stop y", "f:2: there is no event y"},
        {"family a: b\nfamily b: a\nbranch S\n  x: a", "uses itself"},
    };
    for (auto [text, message] : cases) {
        try {
            CompileTree({{"f", text}}, CLIPS);
            ADD_FAILURE() << "This was accepted: " << text;
        } catch (const Error& e) { EXPECT_NE(std::string(e.what()).find(message), std::string::npos) << e.what(); }
    }
}

}  // namespace
}  // namespace game
