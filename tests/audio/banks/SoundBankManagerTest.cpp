/*
 * Checks how sound banks are loaded on demand, counted, unloaded when idle and preloaded. SetUp
 * stores one bank for Farm and one for City as assets and builds the active hierarchy by hand, so
 * the tests start before either bank has been loaded. They then drive the banks through Play and
 * Core, and run frames where a load or an idle period has to finish.
 */
#include "audio/banks/SoundBankManager.h"

#include "audio/AudioTreeTest.h"

namespace game::audio {
namespace {

class SoundBankManagerTest : public AudioTreeTest {
protected:
    void SetUp() override {
        AudioTreeTest::SetUp();
        for (std::string name : {"Farm", "City"}) {
            Event(Tone(name, A, 0.1, {"SoundBankName: " + name, "PreloadableSoundBanks: 1"}));
            auto bank = New<SoundBank>();
            // Moving the clips out leaves m_contents empty for the next name, so the bank of City
            // does not also hold the clip of Farm.
            bank->AudioContents = std::exchange(m_contents, {});
            Assets::Put("Audio/Soundbanks/" + name, bank);
        }
        auto hierarchy = AudioManager::ActiveHierarchy();
        hierarchy->AddNode(m_nodes[0], nullptr);
        hierarchy->AddNode(m_nodes[1], m_nodes[0]);
        for (int leaf : {2, 3}) hierarchy->AddNode(m_nodes[leaf], m_nodes[1]);
    }

    static void Wait(int seconds) { RunFrames(10 * seconds, 0.1); }
};

TEST_F(SoundBankManagerTest, APostLoadsItsBankAlsoAfterAnUnload) {
    // The second pass depends on the first: its LocalUnloaded state comes from the unload that
    // ends the loop body.
    for (auto before : {SoundBankState::Unknown, SoundBankState::LocalUnloaded}) {
        EXPECT_EQ(Core::GetBankState("Farm"), before);
        EXPECT_TRUE(Play("Farm") && Play("Farm"));
        EXPECT_EQ(SoundBankManager::Instance()->GetBankReferenceCount("Farm"), 1);
        EXPECT_FALSE(Core::IsSoundBankLoaded("City"));
        Core::UnloadSoundBank("Farm");
    }
}

TEST_F(SoundBankManagerTest, AnIdleBankIsUnloadedUnlessAContextHoldsIt) {
    Instantiate(Assets::Template("Scene", Json::Parse(R"({
        "SoundBankManagerInitializer": { "_autoUnload": true, "LocalBankAutoUnloadingSeconds": 3,
                                         "AudiohandleInactiveLifetime": 1 },
        "AudioContext": { "UsedAudioEvents": [ "City", "Moon" ] } })")));
    ExpectWarning("NoSoundBanksForAudioEvent, Audio Event: Moon");
    Play("Farm");
    // The tone's 0.1 s, the handle's 1 s and the bank's 3 s add up to 4.1 s, so Farm must still be
    // there after 4 s and be gone after 6 s.
    Wait(4);
    EXPECT_TRUE(Core::IsSoundBankLoaded("Farm"));
    Wait(2);
    EXPECT_EQ(Core::GetBankState("Farm"), SoundBankState::LocalUnloaded);
    EXPECT_TRUE(Core::IsSoundBankLoaded("City"));
}

TEST_F(SoundBankManagerTest, PreloadingLoadsEveryBankThatExistsAndReportsTheRest) {
    auto loading = Core::LoadSoundBankAsync("Farm");
    EXPECT_EQ(Core::GetBankState("Farm"), SoundBankState::LocalLoading);
    EXPECT_EQ(WaitFor(loading), SoundBankState::LocalLoaded);
    EXPECT_TRUE(WaitFor(Core::PreloadSoundBanks()));
    EXPECT_TRUE(Core::IsSoundBankLoaded("City"));

    Core::UnloadSoundBank("City");
    Assets::Unload("Audio/Soundbanks/City");
    EXPECT_FALSE(WaitFor(Core::PreloadSoundBanks()));
    ExpectError("SoundBankNotFound, City");
    EXPECT_FALSE(Play("City"));
    EXPECT_EQ(TakeErrors().size(), 3u);  // The bank, the clip's bank and the handle are each reported.
    RunFrames(1);
    // Farm is still loaded from before, so it counts neither as loaded nor as failed.
    EXPECT_NE(Core::GetAudioLogAsText().find("Done. Loaded: 0, failed: 1"), std::string::npos);
}

}  // namespace
}  // namespace game::audio
