// The banner of a Nimbra pass on the home screen, from the invitation to the challenge.
#include "engine/text/RichText.h"
#include "events/hub/EventManager.h"
#include "events/kinds/nimbrapass/NimbraPassBanner.h"
#include "events/kinds/nimbrapass/NimbraPassContracts.h"
#include "events/kinds/nimbrapass/NimbraPassDataProvider.h"
#include "events/kinds/nimbrapass/NimbraPassRewardClaimer.h"
#include "framework/ui/popups/PopupHost.h"
#include "journeys/Journey.h"
#include "shared/contracts/signals/EventBannerSignals.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/inventory/InventoryBase.h"

namespace game::events::nimbrapass {
namespace {

class NimbraPassBannerJourney : public Journey {
protected:
    void BeginPass(int level, const std::string& record) {
        Settings().events = "nimbrapass";
        Settings().mixesSound = false;
        Begin({.level = level, .atHome = true});
        Command({"schedule", "nimbrapass",
                 R"({"stories":[{"orb":"Star","assetBundle":"event-nimbrapass-star"}],"record":)" + record + "}"});
        Command({"event", "nimbrapass", "100"});
        Restart();
    }

    Ref<NimbraPassDataProvider> Data() { return Service<NimbraPassDataProvider>(); }

    static bool Shows(const std::string& name) {
        return std::ranges::any_of(View::Named(name), [](auto& object) { return object->IsActive(); });
    }

    static std::string Rank() { return View::Named("Place/Rank").at(0)->Find<RichText>()->Text(); }

    static constexpr const char* SHORT_TRACK = R"({"backgroundUnlockTiers":[0,1,3],"rewards":[
        {"price":2,"items":[{"type":"Currency","id":"HardCoin","amount":1}]},
        {"price":4,"items":[{"type":"Currency","id":"HardCoin","amount":2}]},
        {"price":6,"items":[{"type":"Currency","id":"HardCoin","amount":4}]},
        {"price":8,"items":[{"type":"Currency","id":"HardCoin","amount":8}]}]})";
};

TEST_F(NimbraPassBannerJourney, APassIntroducesItselfOnceAndThenCountsTheTokens) {
    BeginPass(/*level=*/25, R"({"backgroundUnlockTiers":[0,1],"rewards":[
        {"price":100,"items":[{"type":"Currency","id":"HardCoin","amount":1}]},
        {"price":200,"items":[{"type":"Currency","id":"HardCoin","amount":1}]}]})");
    WaitForPopup("JoinPopup");
    EXPECT_FALSE(Shows("Plate/Title"));
    Tap("JoinPopup/Join");
    GoHome();
    WaitForText("0/100");
    WinAndGoHome();
    int score = Data()->CurrentPass()->score;
    ASSERT_GT(score, 0);
    WaitForText(std::to_string(score) + "/100");
    Restart();
    Wait(4);
    EXPECT_FALSE(IsOpen("JoinPopup"));
    WaitForText(std::to_string(score) + "/100");
    EXPECT_EQ(Data()->Container.LastShownBannerScore(), score);
}

TEST_F(NimbraPassBannerJourney, TheStoryAndTheOrbComeBeforeTheChallenge) {
    BeginPass(/*level=*/25, SHORT_TRACK);
    Tap("JoinPopup/Join");
    GoHome();
    WinAndGoHome();
    WaitForText("The story goes on!");
    auto pass = Data()->CurrentPass();
    Service<NimbraPassEventManager>()->MarkStoryBeatsViewed(*pass, {1, 3});
    Signals::Send<RefreshEventBadgesEvent>();
    EXPECT_FALSE(Shows("Plate/Challenge"));

    contracts::OrbRevealSignal reveal(pass, pass->orb, pass->StoryBeatsBundleName());
    Signals::Send(reveal);
    Service<NimbraPassRewardClaimer>()->ClaimOrbBundle(pass);
    Tap("OrbRevealPopup/Anywhere");
    Finish(reveal.WaitForCompletionAsync());
    Wait(1);
    EXPECT_TRUE(Shows("Plate/Challenge"));
    EXPECT_FALSE(Shows("Plate/Offline"));
    EXPECT_NE(Rank(), "-");

    SetOnline(false);
    WinAndGoHome();
    EXPECT_TRUE(Shows("Plate/Offline"));
    EXPECT_EQ(Rank(), "-");
    SetOnline(true);
    Sync();
    EXPECT_NE(Rank(), "-");
}

TEST_F(NimbraPassBannerJourney, TheDoublerIsExplainedOnce) {
    BeginPass(/*level=*/25, SHORT_TRACK);
    Tap("JoinPopup/Join");
    GoHome();
    Service<inventory::InventoryBase>()->InventoryItems()->AddItem("Timed", "SeasonPassMultiplier2x", /*count=*/9,
                                                                   int64_t(Time::Utc() * 1000));
    Signals::Send<contracts::NimbraPassDoublerReceived>();
    WaitForText("counts twice");
    TapAt({270, 400});
    Wait(0.5);
    Signals::Send<contracts::NimbraPassDoublerReceived>();
    EXPECT_FALSE(Shows("DoublerHint"));
    EXPECT_TRUE(Shows("Doubler/Timer"));
}

TEST_F(NimbraPassBannerJourney, BelowItsLevelAPassIsLocked) {
    BeginPass(/*level=*/16, SHORT_TRACK);
    WaitForText("A new story begins at level 21");
}

TEST(NimbraPassBannerProgressBarTest, AScoreBelongsToTheTierThatItIsFilling) {
    using Bar = NimbraPassBannerProgressBar;

    struct Case {
        float score;
        Bar::Segment segment;
    };

    for (auto& [score, segment] : {Case{0, {0, 0, 100, 0}}, Case{100, {1, 0, 150, 0}}, Case{175, {1, 75, 150, 0.5f}},
                                   Case{500, {2, 250, 250, 1}}, Case{900, {2, 250, 250, 1}}})
        EXPECT_EQ(Bar::GetSegment({100, 250, 500}, score), segment) << score;
    EXPECT_EQ(Bar::GetSegment({0}, 0).fill, 1);
}

}  // namespace
}  // namespace game::events::nimbrapass
