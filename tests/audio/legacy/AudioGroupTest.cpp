/*
 * Checks that nodes stored in the older form still play, and that groups of nodes are joined into
 * one tree. Group packs the nodes that a test has added into an audio group and their clips into
 * the bank Main; loading then starts at MASTER and follows the group names listed in the nodes.
 * The last test adds branch switches and the object hierarchy that is built from the active nodes.
 */
#include "audio/legacy/AudioGroup.h"

#include "audio/AudioTreeTest.h"
#include "audio/banks/SoundBankManager.h"
#include "audio/legacy/OldAudioNode.h"
#include "audio/scene/AudioNodeComponent.h"

namespace game::audio {
namespace {

class AudioGroupTest : public AudioTreeTest {
protected:
    // Puts the nodes and clips that were added so far into a group and the bank "Main".
    void Group(const std::string& name) {
        auto group = New<AudioGroup>();
        group->SetBranchNodes(std::exchange(m_nodes, {}));
        Assets::Put("Audio/AudioGroups/" + name, group);
        auto bank = New<SoundBank>();
        bank->AudioContents = m_contents;
        Assets::Put("Audio/Soundbanks/Main", bank);
    }
};

TEST_F(AudioGroupTest, LegacyNodesAreConvertedWithTheirBranchesAndTheirBus) {
    Event(Tone("Root/bell", A, 0.05));
    // Drops Root and Sfx, the two nodes at the front, so that Bells holds the bell alone and its
    // parent can only be the legacy node Top.
    m_nodes.erase(m_nodes.begin(), m_nodes.begin() + 2);
    Group("Bells");
    Read<AudioGroup>("Audio/AudioGroups/MASTER", R"({ "_branchNodes": [
        { "_nodeGUID": "top", "Category": 1, "_audioGroups": [ "Bells" ],
          "NodeName": { "_storedValue": "Top", "_storedEnabled": true },
          "SoundbankName": { "_storedValue": "Main", "_storedEnabled": true },
          "Loop": { "_storedValue": true, "_storedEnabled": true },
          "Volume": { "_storedValue": 0.5, "_storedEnabled": true },
          "Pitch": { "_storedValue": 2, "_storedEnabled": false },
          "Delay": { "_storedValue": { "LowerBound": 0.1, "UpperBound": 0.1 }, "_storedEnabled": true },
          "OutputAudioMixerGroup": { "_storedValue": "Half", "_storedEnabled": false } } ] })");
    AudioManager::ResetMasterAudioGroup("MASTER");
    EXPECT_FALSE(Play("bell"));
    // The wait outlasts the delay of 0.1 s, and the inherited loop keeps a tone of 0.05 s
    // sounding. The level 0.25 is the volume 0.5 halved again by the mixer group, which counts
    // although its _storedEnabled is false. The disabled pitch of 2 does not count, since the tone
    // is still heard at A.
    Listen(0.3);
    EXPECT_NEAR(Level(A), 0.25, 0.01);

    auto broken = Read<AudioBundle>("bundles/Old", R"({ "_nodes": [
        { "NodeName": { "_storedValue": "Top" }, "DefaultLimitMode": { "_storedValue": 5, "_storedEnabled": true } } ] })");
    ExpectError("bundles/Old: node 0 \"Top\": 5 is not a known LimitMode");
    EXPECT_TRUE(broken->IsBroken());
}

TEST_F(AudioGroupTest, ABundleAddsItsLegacyNodesWhileAGroupWithCurrentNodesDropsThem) {
    auto both = R"({ "_oldNodes": [ { "_nodeGUID": "old" } ], "_sparseNodes": [ {} ] })";
    auto bundle = Read<AudioBundle>("bundle", both);
    EXPECT_EQ(bundle->Save()["_sparseNodes"].Size(), 2u);
    EXPECT_EQ(bundle->Save()["_oldNodes"].Size(), 0u);
    EXPECT_EQ(Read<AudioGroup>("group", both)->Nodes().size(), 1u);
}

TEST_F(AudioGroupTest, ALegacyNodeClampsWhatItCombinesAndItsCopyIsItsOwn) {
    auto parent = New<OldAudioNode>(), child = New<OldAudioNode>();
    child->SetParent(parent);
    for (auto& node : {parent, child}) node->SetParameterValueAndEnable(FloatParameter::PanStereo, 0.75f, false);
    // 0.75 + 0.75 = 1.5 is limited to 1.
    EXPECT_EQ(child->GetCombinedValue(FloatParameter::PanStereo), 1);
    auto copy = child->GetCopy();
    child->ResetForRecycling();
    EXPECT_EQ(child->GetCombinedValue(FloatParameter::PanStereo), 0);
    EXPECT_TRUE(child->GetParameterEnabled(ParameterKind::PanStereo, /*getRuntimeValue=*/false));
    // The copy yields its own 0.75 and not 1, so it neither combines with the parent nor follows
    // the reset of its source.
    EXPECT_EQ(copy->GetCombinedValue(FloatParameter::PanStereo), 0.75f);
}

TEST_F(AudioGroupTest, MissingRepeatedAndCircularBranchesAreSkipped) {
    auto sfx = m_nodes.back();
    sfx->AudioGroups = {"MASTER", "Lost"};
    Add("x")->ParentGUID = "Root/Sfx/y";
    Add("y")->ParentGUID = "Root/Sfx/x";
    Group("MASTER");
    auto nodes = AudioGroup::LoadNodes("MASTER");
    ExpectError("parentage of subBranch MASTER includes itself");
    ExpectWarning("FailedToFindAudioGroup, Audio Group Name: Lost");
    // The entry that leads back to MASTER is removed from the node, whereas the name that was not
    // found stays. The nodes x and y, each the parent of the other, are still among the four that
    // are returned.
    EXPECT_EQ(sfx->AudioGroups, Entries{"Lost"});
    ASSERT_EQ(nodes.size(), 4u);
    EXPECT_EQ(nodes[0]->Name(), "Root");
}

TEST_F(AudioGroupTest, BranchSwitchesChooseBetweenVariants) {
    m_nodes[0]->SetParameterValueAndEnable(StringParameter::SoundBankName, "Main", /*runtimeOnly=*/false);
    auto day = Tone("day", A, 2), night = Tone("night", B, 2), rain = Tone("rain", C, 2);
    for (auto& node : {day, night, rain}) Event(node, Type::Play, "outside");
    day->SwitchGroup = night->SwitchGroup = "time";
    // The node day keeps an empty label, so it is the variant heard while nothing has been chosen
    // for "time".
    night->SwitchLabel = "night";
    rain->SwitchGroup = "rain";
    rain->SwitchIsTogglable = true;
    Group("MASTER");
    AudioManager::ResetMasterAudioGroup("MASTER");
    AudioGroup::CreateAudioNodeComponentHierarchy(Core::ActiveNodes());
    // A second build must not count as deleting inspectors: the counter is still 0 further down,
    // and rises to 1 only when rainObject is destroyed.
    auto top = AudioGroup::CreateAudioNodeComponentHierarchy(Core::ActiveNodes());
    auto rainObject = top->FindChild("Sfx/rain");
    rainObject->Add<BranchSwitchComponent>();
    EXPECT_FALSE(rainObject->IsActive());

    Play("outside");
    EXPECT_EQ(Tones(), "A");
    Core::ActivateBranchSwitches("time", "night");
    Core::ActivateBranchSwitches("rain", true);
    // Choosing night silences day at once, but a switch starts nothing by itself: night and rain
    // need the next post.
    EXPECT_EQ(Tones(), "");
    Play("outside");
    EXPECT_EQ(Tones(), "BC");
    EXPECT_TRUE(rainObject->IsActive());
    EXPECT_EQ(AudioManager::ActiveHierarchy()->InspectorsDeleted, 0);
    DestroyNow(rainObject);
    EXPECT_EQ(AudioManager::ActiveHierarchy()->InspectorsDeleted, 1);
}

}  // namespace
}  // namespace game::audio
