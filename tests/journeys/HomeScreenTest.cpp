#include "Kinds.h"
#include "backend/local/LocalBackend.h"
#include "framework/ui/popups/PopupHost.h"
#include "journeys/Journey.h"
#include "meta/shell/bars/ProfileBar.h"
#include "meta/shell/bars/ResourceBar.h"
#include "meta/shell/screen/LandingScreen.h"
#include "meta/shell/screen/PlayButton.h"
#include "shared/bases/LifeManagerBase.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/ILevelPopups.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/ui/controls/MetaNavigationState.h"
#include "shared/ui/floaters/RewardObjectFloater.h"

namespace game {
namespace {

using records::ItemType;
using ui::MetaNavigationState;
using ui::PopupHost;

class HomeJourney : public Journey {
protected:
    void BeginAtHome(driver::Player player = {.level = 3}) {
        player.atHome = true;
        Begin(player);
        WaitForScene("DezeroRava");
        Wait(3);
        WaitForNoPopup();
    }

    static int Page() { return MetaNavigationState::CurrentScreenIndex(); }

    static Ref<shell::ResourceBar> Bar() { return PopupHost::GetOpenedBanner<shell::ResourceBar>(); }

    static int Fliers() { return static_cast<int>(Scenes::FindAll<ui::RewardObjectFloater>().size()); }

    void Swipe(float pixels) {
        Drag(Vec2(270 - pixels / 2, 520), Vec2(270 + pixels / 2, 520));
        Wait(0.5);
    }

    void LoseLives(int count) {
        for (int i = 0; i < count; ++i) Service<bases::LifeManagerBase>()->ConsumeLife();
    }
};

TEST_F(HomeJourney, TabsSwipesAndTheBackKeyTurnThePages) {
    BeginAtHome();
    EXPECT_EQ(TextOf("Play"), "Level 3");

    Tap("AlbumTab");
    WaitForText("Coming soon!");
    Wait(0.5);
    EXPECT_FALSE(CanTap("Coins") || CanTap("Profile") || CanTap("Play"));

    struct Step {
        float pixels;
        int page;
    };

    for (auto [pixels, page] :
         {Step{40, 1}, {200, 0}, {200, 0}, {-200, 1}, {-200, 2}, {-200, 3}, {-200, 4}, {-200, 4}}) {
        Swipe(pixels);
        EXPECT_EQ(Page(), page) << "After a swipe of " << pixels << " pixels.";
    }

    PressBack();
    Wait(0.5);
    EXPECT_TRUE(CanTap("Coins") && CanTap("Profile") && CanTap("Play"));
    EXPECT_FALSE(IsOpen("ExitGamePopup"));
    PressBack();
    WaitForPopup("ExitGamePopup");
    PressBack();
    WaitForNoPopup();

    Tap("Coins");
    EXPECT_TRUE(MetaNavigationState::IsOnShopScreen());

    // The shop's list keeps a drag along itself, and hands one across itself to the pager.
    Wait(1);
    Drag(Vec2(300, 350), Vec2(130, 750));
    Wait(0.5);
    EXPECT_EQ(Page(), 0);
    Swipe(-200);
    EXPECT_EQ(Page(), 1);
}

TEST_F(HomeJourney, ThePlayPopupBringsThePlayPageBackEvenDuringASlide) {
    BeginAtHome();
    Tap("TeamTab");
    Wait(0.1);
    PopupHost::Show<contracts::IGenericPlayPopup>();
    Tap("PlayLevelPopup/Close");
    WaitForNoPopup();
    EXPECT_TRUE(CanTap("Play") && CanTap("Profile"));
    Swipe(200);
    EXPECT_EQ(Page(), 1);
}

TEST_F(HomeJourney, ItFitsTallAndWideScreens) {
    for (Vec2 size : {Vec2(432, 1000), Vec2(720, 960)}) {
        Settings().size = size;
        BeginAtHome();
        for (auto* tab : {"ShopTab", "LeaderboardTab", "HomeTab"}) {
            Tap(tab);
            Wait(1);
        }
        EXPECT_TRUE(CanTap("Play"));
    }
}

TEST_F(HomeJourney, APopupThatCoversTheScreenHidesItAndItsBar) {
    BeginAtHome();
    Signals::Send(shell::LandingScreen::LandingScreenVisibilityEvent{.Visible = false});
    Wait(0.1);
    EXPECT_FALSE(CanTap("Play") || CanTap("Coins"));
    Signals::Send(shell::LandingScreen::LandingScreenVisibilityEvent{.Visible = true});
    Wait(0.1);
    EXPECT_TRUE(CanTap("Play") && CanTap("Coins"));
}

TEST_F(HomeJourney, RewardCoinsFlyBeforeTheyAreCountedAndAHiddenBarStillEndsItsStep) {
    BeginAtHome({.level = 3, .items = {{"HardCoin", 100}}});
    auto earn = [&](int coins, int nextLevel) {
        PopupHost::CloseBanner<shell::ResourceBar>();
        Service<contracts::ICoreProgress>()->SetCurrentLevelNumber(nextLevel);
        Service<contracts::IPlayerStatistics>()->IncreaseStat(records::StatType::RewardCoins, coins,
                                                              /*isTotalStat=*/true);
        Service<contracts::IInventory>()->ApplyInventoryOperation(ItemType::Currency, coins, "HardCoin", {});
        return PopupHost::OpenBanner<shell::ResourceBar>();
    };
    std::optional<bool> answer;
    earn(50, 4)->ShowRewardLevelCoins([&](bool popup) { answer = popup; });
    Wait(0.8);
    EXPECT_TRUE(Shows("+50"));
    EXPECT_EQ(TextOf("Coins/Amount"), "100");
    EXPECT_GT(Fliers(), 10);
    WaitUntil("the coins have landed", [&] { return answer.has_value(); });
    EXPECT_EQ(TextOf("Coins/Amount"), "150");

    answer.reset();
    auto bar = earn(30, 5);
    bar->Owner()->SetActive(false);
    bar->ShowRewardLevelCoins([&](bool popup) { answer = popup; });
    EXPECT_EQ(answer, false);
    bar->Owner()->SetActive(true);
    Wait(0.5);
    EXPECT_EQ(TextOf("Coins/Amount"), "180");

    // Turning the page removes the fliers, which must not leave the count frozen.
    answer.reset();
    earn(20, 6)->ShowRewardLevelCoins([&](bool popup) { answer = popup; });
    Wait(0.4);
    TapOver("TeamTab");
    WaitUntil("the step has ended", [&] { return answer.has_value(); });
    EXPECT_EQ(TextOf("Coins/Amount"), "200");
}

TEST_F(HomeJourney, TheBarCountsDownToTheNextLifeAndToTheEndOfUnlimitedLives) {
    BeginAtHome();
    Tap("Lives");
    Wait(0.5);
    EXPECT_FALSE(PopupHost::AnyPopupVisible()) << "The lives are full.";
    LoseLives(2);
    Wait(0.1);
    EXPECT_EQ(TextOf("LivesCount"), "3");
    auto prefs = Service<contracts::IUserPrefs>();
    prefs->SetLong("LastRefillTime", prefs->GetLong("LastRefillTime") - 1195);
    Bar()->OnApplicationPause(/*paused=*/false);
    WaitForText("00:0");
    WaitUntil("a life is back", [&] { return TextOf("LivesCount") == "4"; }, 6);
    EXPECT_TRUE(Shows("19:5") || Shows("20:00"));

    auto end = static_cast<int>(Time::Utc()) + 4;
    Service<contracts::IInventory>()->SetItemCount(ItemType::Timed, "UnlimitedLivesTimed", end);
    Signals::Send<contracts::InventoryLivesChangedEvent>();
    auto unlimited = View::Named("Heart/Unlimited").front();
    EXPECT_TRUE(unlimited->IsActive());
    WaitUntil("the unlimited lives end", [&] { return !unlimited->IsActive(); }, 6);
    EXPECT_EQ(TextOf("LivesCount"), "4");
}

TEST_F(HomeJourney, ThePlayButtonNeedsALifeAndWaitsFourTapsForAChaptersChest) {
    BeginAtHome();
    auto button = Scenes::Find<shell::PlayButton>();
    auto rewards = Service<contracts::IRewardManager>();
    rewards->CreateItemBundle(records::InventoryItemBundleSourceType::SagaProgress, "chest", R"({"chapterId":1})", "",
                              {{"Currency", "HardCoin", 5}});
    for (int tap = 1; tap <= 5; ++tap) {
        button->OpenPlayPopup();
        EXPECT_EQ(IsOpen("PlayLevelPopup"), tap == 5);
    }
    PopupHost::CloseAll(/*closeImmediately=*/true);
    LoseLives(5);
    button->OpenPlayPopup();
    EXPECT_FALSE(IsOpen("PlayLevelPopup"));
}

TEST_F(HomeJourney, ThePlayButtonWithoutLivesOffersThemAndTwoTapsPayOnce) {
    BeginAtHome({.level = 3, .items = {{"HardCoin", 100}}});
    LoseLives(5);
    Tap("Play");
    WaitForPopup("OutOfLivesPopup");
    auto offer = PopupHost::GetOpenedPopup<contracts::IOutOfLivesPopup>();
    offer->Callback1()();
    offer->Callback1()();
    WaitForNoPopup();
    EXPECT_EQ(TextOf("Coins/Amount"), "88");
    EXPECT_EQ(TextOf("LivesCount"), "5");
    Tap("Lives");
    Wait(0.5);
    EXPECT_FALSE(PopupHost::AnyPopupVisible());
}

TEST_F(HomeJourney, ANewLoginAfterHoursInTheBackgroundKeepsTheWonLevelOnTheButton) {
    NeedKinds("rusk");
    Settings().events = "rusk";
    Begin({.level = 21, .atHome = true});
    Restart();
    GoHome();
    WinAndGoHome();
    WaitForText("Level 22");
    LetHoursPass(4);
    GoHome();
    Wait(1);
    WaitForText("Level 22");
}

TEST_F(HomeJourney, TheButtonDoesNotWaitForASlowServerToShowTheNextLevel) {
    Begin({.level = 41});
    EnterLevel();
    Network().SetFault(driver::Fault::Slow, driver::FaultScope::All);
    WinLevel();
    WaitForPopup("LevelCompletePopup");
    for (int tap = 0; IsOpen("LevelCompletePopup") && tap < 10; ++tap, Wait(1)) TapAt({270, 300});
    WaitForScene("DezeroRava");
    WaitUntil("the next level", [&] { return TextOf("LevelButton/Play") == "Level 42"; }, 6);
}

TEST_F(HomeJourney, OtherGamesAreAdvertisedByABadgeAndOnceByAPopup) {
    BeginAtHome();
    EXPECT_FALSE(CanTap("PortfolioPromoBadge/Badge") || CanTap("PlayerCommBadge/Badge"));
    backend::LocalBackend::Current()->Command(
        {"configure", "GameParameters",
         R"({"portfolioPromoMinSagaLevel": 3, "portfolioPromoNewPlayerFlowMinSagaLevel": 3})"});
    Restart();
    WaitForPopup("PortfolioPromoPopup");
    PressBack();
    Restart();
    WaitForText("Games");
    Wait(5);
    EXPECT_TRUE(CanTap("PortfolioPromoBadge/Badge"));
}

TEST_F(HomeJourney, XpFliesToTheRingUnlessAPopupCutsItShort) {
    BeginAtHome();
    auto profile = Bar()->ProfileBar();
    std::optional<bool> answer;
    auto gain = [&](int xp) {
        answer.reset();
        int before = Service<contracts::ICoreProgress>()->PlayerXp();
        Service<contracts::IInventory>()->SetItemCount(ItemType::Progress, "PlayerXP", before + xp);
        EXPECT_TRUE(profile->WouldShowXpChange());
        profile->ShowXpChange([&](bool popup) { answer = popup; });
        Wait(0.8);
    };
    gain(60);
    EXPECT_EQ(Fliers(), 6);
    WaitUntil("the XP has landed", [&] { return answer.has_value(); });
    EXPECT_EQ(answer, false);
    EXPECT_FALSE(profile->WouldShowXpChange());

    gain(30);
    Wait(0.4);
    PressBack();
    WaitForPopup("ExitGamePopup");
    EXPECT_EQ(answer, true);
    EXPECT_EQ(Fliers(), 0);
    EXPECT_FALSE(profile->WouldShowXpChange());
}

// Each badge takes about a second to count its tokens in, and more than fifteen of them have some.
TEST_F(HomeJourney, AllBadgesCountTheirTokensInHoweverManyThereAre) {
    Settings().events = "all";
    Begin({.level = 60, .atHome = true});
    GoHome();
    Command({"event", "all", "48"});
    Settle();
    WinAndGoHome(3);  // A tour that is cut off is a finding.
}

}  // namespace
}  // namespace game
