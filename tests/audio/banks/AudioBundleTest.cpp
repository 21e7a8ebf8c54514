/*
 * Loads, refuses, replaces and unloads audio bundles, and judges the result by the sound, the
 * active nodes and the log. Bundles come either from JSON text, which can be spoiled at one spot,
 * or from nodes that the fixture collects. The master bundle is loaded first, since the others
 * hang below its node Root/Sfx. Errors and warnings that a test does not claim make it fail at the
 * end.
 */
#include "audio/AudioTreeTest.h"
#include "audio/banks/SoundBankManager.h"

namespace game::audio {
namespace {

class AudioBundleTest : public AudioTreeTest {
protected:
    // A bundle with one event, in the stored form. The child is listed before its parent.
    std::string Stored(const std::string& entryOfLeaf = "Volume: 0.5", const std::string& fieldOfAction = "") {
        // Bell is node 1, and its parent ride comes last and has no name. The first argument
        // becomes the first entry of Bell. The second is pasted into its action right behind the
        // event name, so it must begin with a comma or close the object itself.
        return R"({ "asset": "AudioBundle", "_parentGUID": "Root/Sfx", "_sparseNodes": [
            { "_serializedParameters": [ { "P": "NodeName: Fair" }, { "P": "_nodeGUID: fair" },
                                         { "P": "_parentGUID: Root/Sfx" } ],
              "_audioMixerGroup": "Half" },
            { "_serializedParameters": [ { "P": ")" +
               entryOfLeaf + R"(" }, { "P": "NodeName: Bell" }, { "P": "_audioClipEnabled: 1" },
                                         { "P": "_audioClipKey: fair/bell" }, { "P": "_nodeGUID: bell" },
                                         { "P": "_parentGUID: ride" } ],
              "NodeActions": [ { "EventName": "fair_bell" )" +
               fieldOfAction + R"( } ] },
            { "_serializedParameters": [ { "P": "_nodeGUID: ride" }, { "P": "_parentGUID: fair" } ] } ],
            "_audioContents": [ { "_leafNodeKey": "fair/bell", "_clip": ")" +
               ToneFile(B, 0.2) + R"(" } ] })";
    }
};

TEST_F(AudioBundleTest, AStoredBundlePlaysThroughItsBusAndSavesToTheSameSound) {
    Load();
    auto stored = Read<AudioBundle>("bundles/Fair", Stored());
    // The second bundle is read from what the first one saves, and both must pass the same checks.
    for (auto& bundle : {stored, Read<AudioBundle>("bundles/Saved", stored->Save().Write())}) {
        EXPECT_TRUE(AudioManager::AudioBundleParentExistsFor(bundle));
        AudioManager::LoadAudioBundle(bundle);
        Play("fair_bell");
        // The node's volume of 0.5 times the bus Half at 0.5 gives 0.25.
        EXPECT_NEAR(Level(B), 0.25, 0.01);
        EXPECT_EQ(Core::GetSoundBankNamesForEvent("fair_bell"), std::vector<std::string>{"AudioBundle_Fair_fair"});
        AudioManager::UnloadAudioBundle(bundle);
        // The tone lasts 0.2 s and this measurement ends about 0.16 s after its start, so silence
        // means that unloading stopped it.
        EXPECT_EQ(Tones(), "");
    }
}

TEST_F(AudioBundleTest, ABrokenBundleIsRefusedWithItsFileAndNode) {
    auto master = Load();
    // Each case holds the entry for Bell, the text pasted into its action and the expected
    // complaint. The last one closes the action early and so puts a null between two actions.
    const std::tuple<std::string, std::string, std::string> cases[] = {
        {"Volume: loud", "", "\"loud\" is not a valid number"},
        {"Volume: NaN", "", "NaN is not a finite number"},
        {"Delay: 0|1E+39", "", "Infinity is not a finite number"},
        {"Volume:1", "", "An entry needs \": \""},
        {"Loudness: 1", "", "field name not recognized: Loudness"},
        {"Category: 9", "", "9 is not a known AudioCategory"},
        {"ControlType: 7", "", "7 is not a known ControlType"},
        {"RolloffMode: {", "", "RolloffMode"},
        {"Volume: 1", R"(, "ExecutedAction": 8)", "8 is not a known ActionType"},
        {"Volume: 1", R"(, "FadeDuration": "long")", "NodeActions[0].FadeDuration"},
        {"Volume: 1", R"(}, null, {)", "NodeAction is null"},
    };
    for (auto& [entry, field, complaint] : cases) {
        auto bundle = Read<AudioBundle>("bundles/Fair", Stored(entry, field));
        auto errors = TakeErrors();
        // The error comes when the bundle is read, before anyone loads it. Loading it afterwards
        // finds no root node and must leave it unloaded.
        ASSERT_EQ(errors.size(), 1u) << complaint;
        EXPECT_TRUE(errors[0].starts_with("bundles/Fair: node 1 \"Bell\": ")) << errors[0];
        EXPECT_NE(errors[0].find(complaint), std::string::npos) << errors[0];
        AudioManager::LoadAudioBundle(bundle);
        ExpectError("Bundle root node not found in AudioBundle bundles/Fair");
        EXPECT_FALSE(AudioManager::IsAudioBundleLoaded(bundle));
    }
    AudioManager::LoadAudioBundle(Read<AudioBundle>("bundles/Empty", "{}"));
    ExpectError("bundles/Empty");
    EXPECT_TRUE(AudioManager::IsAudioBundleLoaded(master));
}

TEST_F(AudioBundleTest, ABundleNeedsItsParentAndTakesTheBundlesBelowItAlong) {
    auto master = Load();
    // Load has emptied the list of nodes, so Event becomes the root of the outer bundle, and the
    // inner one starts below it.
    Add("Event");
    auto outer = Bundle("bundles/Outer");
    Event(Tone("Event/inner", A, 1, {"FadeOut: 0.3"}));
    auto inner = Bundle("bundles/Inner");
    AudioManager::LoadAudioBundle(inner);
    // Refused because the parent node exists only once the outer bundle is loaded.
    ExpectError("target AudioNode GUID: Root/Sfx/Event missing");

    AudioManager::LoadAudioBundle(outer);
    AudioManager::LoadAudioBundle(inner);
    Play("inner");
    Listen(0.05);
    AudioManager::UnloadAudioBundle(outer);
    EXPECT_FALSE(AudioManager::IsAudioBundleLoaded(inner));
    // Only Root and Root/Sfx of the master are left.
    EXPECT_EQ(Core::ActiveNodes().size(), 2u);
    // The sound fades out although its assets are gone.
    Assets::Unload("bundles/Outer");
    Assets::Unload("bundles/Inner");
    // Heard between 0.03 and 0.08 s after the unloading, early in the fade of 0.3 s. The wait
    // below then passes its end, and no playback may remain under the root.
    EXPECT_EQ(Tones(), "A");
    Listen(0.3);
    EXPECT_TRUE(master->Nodes()[0]->GetBranchPlaybackInstances().empty());
}

TEST_F(AudioBundleTest, ANewPlayerKeepsNothingOfTheBundlesThatTheOldOneHadLoaded) {
    // The last waiting node is Root/Sfx, so the event belongs to the master bundle itself.
    Event(m_nodes.back(), Type::Play, "everything");
    auto master = Load();
    AudioManager::LoadAudioBundle(Read<AudioBundle>("bundles/Fair", Stored()));
    AudioManager::ResetMasterHierarchy(master);
    EXPECT_FALSE(Play("everything"));
}

TEST_F(AudioBundleTest, LoadingAndUnloadingAThousandTimesChangesNothing) {
    Load();
    auto bundle = Read<AudioBundle>("bundles/Fair", Stored());
    auto references = [&] { return bundle->Nodes()[1].GetCell()->refs + bundle->AudioContents[0].GetCell()->refs; };
    uint32_t referencesAtFirst = 0;
    for (int i = 0; i < 1000; ++i) {
        AudioManager::LoadAudioBundle(bundle);
        ASSERT_TRUE(Play("fair_bell")) << i;
        if (i % 111 == 0) EXPECT_NEAR(Level(B), 0.25, 0.01) << i;
        AudioManager::UnloadAudioBundle(bundle);
        // A frame of zero seconds lets work that waits for a frame happen without moving the
        // clock.
        RunFrames(1, 0);
        // The count is taken after the first round, so references that one load leaves for good
        // are allowed, but not any that add up.
        if (i == 0) referencesAtFirst = references();
    }
    EXPECT_EQ(references(), referencesAtFirst);
    EXPECT_EQ(Core::ActiveNodes().size(), 2u);
    EXPECT_TRUE(SoundBankManager::Instance()->GetAudioHandles().empty());
}

// Both bundles bring their own content under the key "shared". Each leaves in turn while the other
// must still play, and is loaded again before the next round.
TEST_F(AudioBundleTest, AClipKeyThatTwoBundlesShareOutlivesTheFirstToLeave) {
    Load();
    std::vector<Ref<AudioBundle>> bundles;
    for (auto name : {"one", "two"}) {
        Event(Add(name, {"_audioClipEnabled: 1", "_audioClipKey: shared"}));
        m_contents.push_back(New<AudioContent>(ToneFile(A, 0.01), "", "shared"));
        bundles.push_back(Load(std::string("bundles/") + name));
        EXPECT_TRUE(Play(name));
    }
    for (int leaving : {0, 1}) {
        AudioManager::UnloadAudioBundle(bundles[leaving]);
        EXPECT_TRUE(Play(leaving == 0 ? "two" : "one"));
        AudioManager::LoadAudioBundle(bundles[leaving]);
    }
}

TEST_F(AudioBundleTest, ADownloadedNodeFindsItsBusByGuidOrPathAndKeepsIt) {
    auto settings = AudioManager::GetAudioCoreSettings();
    // The settings list the bus Half with its path and its GUID, ab12. "Renamed/ab12" fits by the
    // GUID, "Master/Half/unknown" by the path, and "Nowhere/unknown" by neither.
    auto json =
        Json::Parse(R"({ "_audioMixerGroups": [ "Half" ], "_audioMixerGroupPathsAndGuids": [ "Master/Half/ab12" ] })");
    Fields fields(json);
    settings->Describe(fields);
    Load();
    for (auto stored : {"Renamed/ab12", "Master/Half/unknown", "Nowhere/unknown"}) {
        auto bundle = Read<AudioBundle>("bundles/Fair", Stored(std::string("AudioMixerGroupPathAndGuid: ") + stored));
        // The root of the bundle names the bus Half as well. That is emptied so that only the
        // entry of Bell decides.
        bundle->Nodes()[0]->AudioMixerGroupName = "";
        AudioManager::LoadAudioBundle(bundle);
        RunFrames(2);
        Play("fair_bell");
        // The entry replaces the one for the volume, so Bell plays at 1. Half brings that to 0.5,
        // and the node without a bus stays at 1.
        EXPECT_NEAR(Level(B), stored[0] == 'N' ? 1 : 0.5, 0.01) << stored;
        AudioManager::UnloadAudioBundle(bundle);
    }
    ExpectWarning("did not find AudioMixerGroup Nowhere with Guid unknown from MainAudioMixer sounds/Mixer");
}

}  // namespace
}  // namespace game::audio
