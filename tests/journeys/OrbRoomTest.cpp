// An orb is won, flies to its room and tells its story. The test brings a pass and a story of its own.
#include "engine/core/Json.h"
#include "engine/render/Sprite.h"
#include "events/MadeUpEvents.h"
#include "events/hub/EventManager.h"
#include "framework/bundles/BundleRecords.h"
#include "journeys/Journey.h"
#include "meta/orbroom/OrbRoomData.h"
#include "shared/contracts/IAssetBundleLocalRepository.h"
#include "shared/contracts/INimbraPass.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/contracts/signals/UserSignals.h"
#include "shared/skins/EventSkin.h"
#include "shared/skins/NimbraPassContent.h"
#include "shared/skins/StoryBeatConfiguration.h"

namespace game::orbroom {
namespace {

constexpr const char* STORY = "event-nimbrapass-star-storybeats";

struct PassSkin : events::EventTemplates {
    AnyRef Resolve(Fields& f, const Json& name, const RefType& type) override {
        if (name.AsText() != "skin") return EventTemplates::Resolve(f, name, type);
        auto skin = New<skins::EventSkin>();
        skin->NimbraPassContent = New<skins::NimbraPassContent>();
        skin->NimbraPassContent->BookRevealControl = Assets::Get<Entity>("ui/story/Book");
        Assets::Put("test/PassContent", skin->NimbraPassContent);
        Assets::Put("test/PassSkin", skin);
        return skin;
    }
};

class OrbRoomTest : public Journey {
protected:
    void SetUp() override {
        Begin({.level = 25, .atHome = true});
        GoHome();
        Service<IOrbRoomDataContainer>()->SetOrbRoomWasSeen(true);
        Signals::Send<events::RefreshEventBadgesEvent>();
        PublishStory();
        events::AddConfiguration<PassSkin>(R"({"Name": "TestPass", "Skin": "skin"})");
    }

    // Puts a bundle with three pictures on the device.
    void PublishStory() {
        const std::string folder = std::string("bundles/") + STORY + "/";
        Assets::Put(folder + "Bundle", New<bundles::BundleContents>());
        auto story = New<skins::StoryBeatConfiguration>();
        Json names = Json::Parse(R"({"m_storyBeatsUIData": {"StoryBeatImageNames": ["one", "two", "three"]}})");
        Fields fields(names);
        story->Describe(fields);
        Assets::Put(folder + "StoryBeatsConfiguration", story);
        for (auto [name, sprite] : {std::pair("one", "beach"), {"two", "forest"}, {"three", "magic"}})
            Assets::Put(folder + name,
                        New<Sprite>(*Assets::Get<Sprite>(std::string("art/worlds/") + sprite + "_land")));
        auto bundle = New<bundles::LoadedAssetBundle>(bundles::ContentBundle::OpenBuiltIn(STORY), folder, true);
        bundle->State = bundles::BundleState::Initialized;
        Service<contracts::IAssetBundleLocalRepository>()->LoadedAssetBundlesByName().Set(STORY, bundle);
    }

    void WinOrb(bool purchased) { Signals::Send(contracts::OrbUnlockSignal{{"Star", 1'800'000'000, purchased}}); }
};

TEST_F(OrbRoomTest, AnOrbRisesFromTheBookFliesToItsRoomAndTellsItsStory) {
    Finish(Service<contracts::IStoryBeatAssetBundleHandler>()->PrepareBundleAsync(STORY));
    auto pass = New<events::Event>();
    pass->configuration = "TestPass";
    contracts::OrbRevealSignal reveal(pass, "Star", STORY);
    Signals::Send(reveal);
    WinOrb(/*purchased=*/true);  // The pass claims its orb right after the signal.
    WaitForPopup("OrbRevealPopup");
    if (getenv("ORB_PICTURES"))
        for (int i = 0; i < 12; ++i) {
            TakePicture("/tmp/reveal" + std::to_string(i) + ".png");
            Wait(0.35);
        }
    WaitForText("Tap to continue");
    Tap("Anywhere");
    bool hasEnded = false;
    game::Run([&](Async) -> Task<> {
        co_await reveal.WaitForCompletionAsync();
        hasEnded = true;
    }).Forget();
    WaitUntil("the end of the reveal", [&] { return hasEnded; });
    Wait(1);
    if (getenv("ORB_PICTURES")) TakePicture("/tmp/home.png");
    Tap("OpenOrbRoom");
    WaitForPopup("OrbsRoomPopup");
    WaitForText("Orb of the Star");
    Wait(1);
    if (getenv("ORB_PICTURES")) TakePicture("/tmp/room.png");
    Tap("Ball");
    WaitForPopup("StoryBeatRevealPopup");
    Wait(1);
    if (getenv("ORB_PICTURES")) TakePicture("/tmp/story.png");
    Tap("StoryBeatRevealPopup/Close");
    Wait(1);
    Tap("OrbsRoomPopup/Close");
    Wait(1);
    EXPECT_FALSE(IsOpen("OrbsRoomPopup"));
    EXPECT_FALSE(Service<IOrbRoomDataContainer>()->GetOrbRoomNotificationActive());
}

TEST_F(OrbRoomTest, ThreeOrbsGoRoundAndTwoDoNot) {
    auto unlock = [&](const char* orb, bool purchased) {
        Signals::Send(contracts::OrbUnlockSignal{{orb, 1'800'000'000, purchased}});
    };
    auto openWith = [&](const std::string& name) {
        Tap("OpenOrbRoom");
        WaitForPopup("OrbsRoomPopup");
        Wait(1);
        if (getenv("ORB_PICTURES")) TakePicture("/tmp/" + name + ".png");
    };
    openWith("room0");
    EXPECT_TRUE(Shows("Your first orb"));
    EXPECT_FALSE(CanTap("OrbsRoomPopup/Left"));
    Tap("OrbsRoomPopup/Close");

    unlock("Star", false);
    unlock("Moon", true);
    openWith("room2");
    EXPECT_EQ(TextOf("Position"), "2/2");
    EXPECT_FALSE(CanTap("OrbsRoomPopup/Right"));
    Drag(Vec2(200, 500), Vec2(400, 500));
    Wait(1);
    EXPECT_EQ(TextOf("OrbTitle"), "Orb of the Star");
    EXPECT_FALSE(CanTap("OrbsRoomPopup/Left"));
    Tap("OrbsRoomPopup/Close");

    unlock("Sun", false);
    openWith("room3");
    for (auto expected : {"1/3", "2/3", "3/3", "1/3"}) {
        Tap("OrbsRoomPopup/Right");
        EXPECT_EQ(TextOf("Position"), expected);
    }
    EXPECT_EQ(TextOf("OrbTitle"), "Orb of the Star");
    Tap("OrbsRoomPopup/Close");
}

}  // namespace
}  // namespace game::orbroom
