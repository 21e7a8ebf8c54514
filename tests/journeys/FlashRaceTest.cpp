// The flash race: rounds that the player starts, a prize for each, and a gift for a video.
#include "events/kinds/flashrace/FlashRaceEvent.h"
#include "journeys/Journey.h"
#include "shared/contracts/IUserPrefs.h"

namespace game {
namespace {

using events::flashrace::FlashRaceEvent;
using events::flashrace::FlashRaceEventManager;

class FlashRace : public Journey {
protected:
    void BeginRace(int target, const std::string& hours = "24") {
        Settings().events = "flashrace";
        Settings().mixesSound = false;
        Begin({.level = 33, .atHome = true});
        Command({"schedule", "flashrace", R"({"record":{"targetScore":)" + std::to_string(target) + "}}"});
        Command({"event", "flashrace", hours});
        Restart();
        GoHome();
        Tap("FlashRace_EventBadge/Badge");
        WaitForPopup("FlashRaceInfoPopup");
    }

    Json OnServer() { return StateOnServer()["flashRaceEvents"][0]; }

    Ref<FlashRaceEvent> Race() {
        auto races = Service<FlashRaceEventManager>()->GetAllEvents();
        return races.empty() ? nullptr : races.front().As<FlashRaceEvent>();
    }
};

TEST_F(FlashRace, TheBackKeyPaysThePrizeOnceAndTheNextRoundHasNewRivals) {
    BeginRace(1);
    Tap("FlashRaceInfoPopup/Confirm");
    WaitForPopup("PlayLevelPopup");
    Win();
    Meet("FlashRacePodiumPopup");
    int coins = ItemCount("HardCoin"), position = Race()->position;
    int prize = Race()->roundRewards[0].contents.at(position - 1)[0].count;
    auto firstRivals = OnServer()["leaderboard"]["players"].Write();
    PressBack();
    PressBack();
    WaitForPopup("FlashRaceInfoPopup");
    EXPECT_EQ(ItemCount("HardCoin"), coins + prize);
    Tap("FlashRaceInfoPopup/Rerun");
    Wait(1);
    EXPECT_FALSE(IsOpen("FlashRaceInfoPopup"));

    Kill();
    Win();
    Meet("FlashRacePodiumPopup");
    Sync();
    EXPECT_EQ(OnServer()["roundsComplete"].AsInt(), 1);
    EXPECT_NE(OnServer()["leaderboard"]["players"].Write(), firstRivals);
    coins = ItemCount("HardCoin");
    prize = Race()->roundRewards[1].contents.at(Race()->position - 1)[0].count;
    PressBack();
    WaitForPopup("FlashRaceInfoPopup");
    EXPECT_EQ(ItemCount("HardCoin"), coins + prize) << "The server must pay the tier that the game shows.";
    Audit();
}

TEST_F(FlashRace, TheGiftForAVideoArrivesOnceEvenIfTheGameEndsBeforeTheClaim) {
    BeginRace(1);
    Tap("FlashRaceInfoPopup/Confirm");
    Win();
    Meet("FlashRacePodiumPopup");
    PressBack();
    WaitForPopup("FlashRaceInfoPopup");
    int hammers = ItemCount("Hammer");
    Network().SetFault(driver::Fault::Gone);
    Tap("FlashRaceInfoPopup/Video");
    WaitForPopup("VideoAdRewardPopup");
    Kill();
    Network().SetFault(driver::Fault::None);
    GoHome();
    Sync();
    EXPECT_EQ(ItemCount("Hammer"), hammers + 1);
    Restart();
    GoHome();
    EXPECT_EQ(ItemCount("Hammer"), hammers + 1);
    Audit();
}

TEST_F(FlashRace, ARaceThatWasNotWonEndsWithItsOwnPopup) {
    BeginRace(3);
    Tap("FlashRaceInfoPopup/Confirm");
    Win();
    GoHome();
    Command({"event", "flashrace", "0"});
    Sync();
    Meet("FlashRaceEndRacePopup");
    EXPECT_TRUE(Shows("1/3"));
    Tap("FlashRaceEndRacePopup/Confirm");
    GoHome();
    EXPECT_FALSE(CanTap("FlashRace_EventBadge/Badge"));
}

TEST_F(FlashRace, ARoundThatWasStartedOnAnotherPhoneGoesOn) {
    BeginRace(2);
    Tap("FlashRaceInfoPopup/Confirm");
    WinAndGoHome();
    Service<contracts::IUserPrefs>()->DeleteKey(Race()->Id() + "_flashRaceStartedRoundNumber");
    Win();
    Meet("FlashRacePodiumPopup");
}

TEST_F(FlashRace, NoRoundStartsShortlyBeforeTheEnd) {
    BeginRace(3, "1.02");
    Wait(75);
    Tap("FlashRaceInfoPopup/Confirm");
    WaitForPopup("MessagePopup");
    Tap("MessagePopup/Confirm");
    EXPECT_TRUE(Service<FlashRaceEventManager>()->ShouldSkipLevelRewards(*Race()));
}

}  // namespace
}  // namespace game
