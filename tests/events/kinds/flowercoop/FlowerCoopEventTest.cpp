// The garden for two in the real game, with the wheel on the home screen instead of its own popup.
#include "events/kinds/flowercoop/FlowerCoopEvent.h"

#include "engine/scene/Assets.h"
#include "engine/scene/Entity.h"
#include "events/badges/MetaEventBadgeListener.h"
#include "events/hub/EventManager.h"
#include "events/kinds/flowercoop/FlowerCoopInvites.h"
#include "events/kinds/flowercoop/FlowerCoopScreens.h"
#include "events/kinds/flowercoop/FlowerCoopSpinButtons.h"
#include "events/kinds/flowercoop/FlowerCoopTapAnimator.h"
#include "events/kinds/flowercoop/FlowerCoopWheel.h"
#include "framework/ui/popups/PopupHost.h"
#include "journeys/Journey.h"

namespace game::events::flowercoop {
namespace {

class PlayAreaOfATest : public Component, public IFlowerCoopPlayArea {
public:
    Ref<FlowerCoopEvent> Event;
    bool CanClose = true;
    int Reactions = 0;

    Ref<FlowerCoopEvent> EventReference() const override { return Event; }

    int SlotIndex() const override { return 0; }

    void SetCloseButtonState(bool enabled) override { CanClose = enabled; }

    void UpdateEventReference() override {}

    void UpdateUI() override {}

    Task<> AnimateFlowerReactionAsync() override {
        ++Reactions;
        return CompletedTask();
    }

    Ref<FlowerCoopTapAnimatorController> FlowerTapAnimator() const override { return nullptr; }
};

COMPONENT(PlayAreaOfATest);

class GardenForTwoJourney : public Journey {
protected:
    void SetUp() override {
        Settings().events = "none";
        Begin({.level = 30, .atHome = true});
        GoHome();
        Command({"events", "flowercoop"});
        Command({"event", "flowercoop", "120"});
        Refresh();
    }

    void Refresh() {
        Service<EventManager>()->RefreshData({});
        Wait(1);
    }

    Ref<FlowerCoopEventManager> Garden() { return Service<FlowerCoopEventManager>(); }

    Ref<FlowerCoopEvent> Current() { return Service<EventManager>()->GetFirstEventOfType<FlowerCoopEvent>(); }

    void AcceptTheRival() {
        auto invites = Service<FlowerCoopInviteManager>();
        auto list = Finish(invites->RefreshInvites(Current()->Id()));
        ASSERT_TRUE(list);
        auto rival = std::ranges::find_if(*list, &FlowerCoopInvite::Bot);
        ASSERT_NE(rival, list->end());
        EXPECT_FALSE(rival->PlayerDetails.Nickname.empty());
        EXPECT_EQ(Finish(invites->AcceptInviteFromPlayer(Current()->Id(), rival->PlayerTag)), true);
        Refresh();
        Garden()->SetPlayerInviteAccepted(*Current(), rival->PlayerTag, /*flowerIndex=*/2).Forget();
        EXPECT_EQ(Garden()->GetSlotForFlower(*Current(), 2), 0);
        EXPECT_EQ(Garden()->GetFlowerForSlot(*Current(), 0), 2);
    }

    void OpenTheWheel() {
        auto wheel =
            Instantiate(Assets::Get<Entity>("events/flowercoop/Wheel"), Scenes::Find<ui::PopupHost>()->Owner());
        m_wheel = wheel->Find<FlowerCoopEventWheel>();
        m_playArea = wheel->Add<PlayAreaOfATest>();
        m_playArea->Event = Current();
        m_wheel->Setup(m_playArea);
        Wait(0.5f);
    }

    int Tokens() { return Garden()->GetTokenCount(*Current()); }

    Ref<FlowerCoopEventWheel> m_wheel;
    Ref<PlayAreaOfATest> m_playArea;
};

TEST_F(GardenForTwoJourney, ASpinIsPaidOnceHoweverLateTheServerAnswers) {
    AcceptTheRival();
    Garden()->GiveInitialSpinsIfNotGiven(*Current()).Forget();
    Garden()->GiveInitialSpinsIfNotGiven(*Current()).Forget();
    EXPECT_EQ(Tokens(), 5);
    Current()->score = 6;  // The server counts none of these.
    Network().SetFault(driver::Fault::Gone);
    EXPECT_EQ(Garden()->SpinWheel(*Current(), 0, 20, /*skipSuperSpin=*/true), -1);
    ExpectFinding("Invalid multiplier");
    int sector = Garden()->SpinWheel(*Current(), 0, 10, /*skipSuperSpin=*/true);
    ASSERT_GE(sector, 0);
    EXPECT_EQ(Tokens(), 1);
    int points = Current()->slots[0].score;
    EXPECT_EQ(points, Current()->spinnerRewards[sector].value * 10);
    Network().SetFault(driver::Fault::None);
    Sync();
    EXPECT_EQ(Current()->slots[0].score, points);
    EXPECT_EQ(Tokens(), 0);
}

TEST_F(GardenForTwoJourney, InvitationsAreAskedForAtMostTwiceAMinuteUnlessTheRequestFails) {
    auto hasList = [&] {
        return Finish(Service<FlowerCoopInviteManager>()->RefreshInvites(Current()->Id())).has_value();
    };
    Network().SetFault(driver::Fault::Gone);
    EXPECT_FALSE(hasList());
    Network().SetFault(driver::Fault::None);
    EXPECT_TRUE(hasList());
    Network().SetFault(driver::Fault::Gone);
    EXPECT_TRUE(hasList());
    Wait(FlowerCoopInviteManager::UpdateCooldown + 1);
    EXPECT_FALSE(hasList());
}

TEST_F(GardenForTwoJourney, TheBadgeTellsThatAPartnerHasScoredAndThatAFlowerIsFree) {
    AcceptTheRival();
    EXPECT_TRUE(Garden()->CreateLastSeenFlowerSlot(*Current(), 0));
    EXPECT_FALSE(Garden()->HasFriendProgressedInSlot(*Current(), 0));
    LetHoursPass(20);
    GoHome();
    WaitForText("Your flower has grown!");
    Wait(4);
    for (int won = 0; won < FlowerCoopEvent::ShowBadgeInviteRate; ++won)
        Garden()->SetLevelComplete(*Current()).Forget();
    Signals::Send(RefreshActiveEventBadgesEvent{});
    WaitForText("A flower is free");
    EXPECT_EQ(Garden()->StateOf(*Current())->LastTimeBadgeInviteShown, FlowerCoopEvent::ShowBadgeInviteRate);
}

TEST_F(GardenForTwoJourney, LevelsEarnTokensOnlyWithATeamOrAPartnerAndALossWarnsOfThem) {
    EXPECT_EQ(Current()->GetPointsForDifficulty(0), 0);
    AcceptTheRival();
    EXPECT_EQ(Current()->GetPointsForDifficulty(0), 10);
    EnterLevel();
    WinLevel();
    GoHome();
    Sync();
    EXPECT_GE(Tokens(), 10);
    EnterLevel();
    LoseLevel();
    Tap("OutOfMovesPopup/Close");
    WaitForText("You'll lose these petals");
    Wait(2);
    GoHome();
}

TEST_F(GardenForTwoJourney, TheWheelSpinsOnAndOnAndWinsASuperSpin) {
    AcceptTheRival();
    Garden()->GiveInitialSpinsIfNotGiven(*Current()).Forget();
    Garden()->GiveFreeTutorialSuperSpin(*Current()).Forget();
    OpenTheWheel();
    Tap("Spin");
    EXPECT_FALSE(m_playArea->CanClose);
    WaitUntil("the end of the spin", [&] { return !m_wheel->IsSpinning(); });
    EXPECT_TRUE(Garden()->IsSuperSpinEnabled(*Current(), 0));
    EXPECT_EQ(Tokens(), 4);
    Wait(1.2f);
    constexpr Vec2 BUTTON{270, 455};
    Drag(BUTTON, BUTTON, /*seconds=*/1.2);
    EXPECT_TRUE(m_wheel->IsAutoSpinActivated);
    WaitUntil("the second spin", [&] { return m_wheel->Visit.SpinsUsed == 3; });
    TapAt(BUTTON);
    WaitUntil("the end of the spins", [&] { return m_playArea->CanClose; });
    EXPECT_EQ(Tokens(), 3);

    Drag(BUTTON, BUTTON, /*seconds=*/1.2);
    WaitUntil("the last token", [&] { return m_playArea->CanClose; }, /*seconds=*/120);
    EXPECT_EQ(Tokens(), 0);
    EXPECT_GE(m_wheel->Visit.SpinsUsed, 6);
    EXPECT_EQ(m_wheel->Visit.TokensUsed, 5);
    EXPECT_EQ(m_playArea->Reactions, m_wheel->Visit.SpinsUsed);
}

TEST(FlowerCoopSectors, AreDrawnByTheirWeight) {
    FlowerCoopEvent::Sectors sectors = {{10, 5}, {-1, 1}, {20, 4}};
    std::array<int, 3> drawn{};
    for (int i = 0; i < 9000; ++i)
        ++drawn[FlowerCoopEventManager::GetSectorIndex(sectors, /*skipSuperSpin=*/true, /*forceSuperSpin=*/false)];
    EXPECT_EQ(drawn[1], 0);
    EXPECT_NEAR(drawn[0], 5000, 300);
    EXPECT_EQ(FlowerCoopEventManager::GetSectorIndex(sectors, /*skipSuperSpin=*/true, /*forceSuperSpin=*/true), 1);
}

}  // namespace
}  // namespace game::events::flowercoop
