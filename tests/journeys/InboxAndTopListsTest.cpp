// The player collects the lives that team mates have sent, and looks at the top lists.
#include "backend/local/LocalBackend.h"
#include "engine/net/Transport.h"
#include "foundation/records/ChatMessages.h"
#include "framework/ui/popups/PopupHost.h"
#include "journeys/Journey.h"
#include "meta/rankings/TopPlayersLeaderboard.h"
#include "meta/rewards/inbox/FreeLivesIntro.h"
#include "meta/rewards/inbox/InboxManager.h"
#include "meta/teams/TeamManager.h"
#include "shared/bases/LifeManagerBase.h"
#include "shared/contracts/signals/ChatSignals.h"
#include "shared/contracts/signals/MetaSignals.h"

namespace game {
namespace {

class TeamMateJourney : public Journey {
protected:
    void BeginAtHome() {
        Begin({.level = 6, .atHome = true});
        WaitForScene("DezeroRava");
        Wait(3);
    }

    static void Command(const std::vector<std::string>& words) { backend::LocalBackend::Current()->Command(words); }

    void JoinTeam() {
        auto manager = Service<teams::TeamManager>();
        manager->SearchTeam("Federbande", {},
                            [manager](const teams::TeamList& found) { manager->JoinTeam(*found.value().at(0), {}); });
        WaitUntil("the player is in the team", [&] { return manager->HasTeam(); });
        Wait(1);  // A new team starts a sync of its own.
    }
};

class InboxJourney : public TeamMateJourney {
protected:
    static constexpr const char* INTRO = "FreeLivesLocationIntroPopup";

    void SendLives(int count) {
        for (int i = 0; i < count; ++i) Command({"send-life", PlayerTag(), "Mate " + std::to_string(i)});
    }

    int Lives() { return Service<bases::LifeManagerBase>()->GetLives(/*updateLives=*/true); }

    int Waiting() { return Service<rewards::InboxManager>()->LivesCount(); }
};

TEST_F(InboxJourney, TwoOfThreeLivesFillThePlayerUpAndTheThirdStays) {
    BeginAtHome();
    JoinTeam();
    for (int i = 0; i < 2; ++i) Service<bases::LifeManagerBase>()->ConsumeLife();
    SendLives(3);
    Sync();
    WaitForPopup(INTRO);
    Tap("FtueTapCatcher");
    WaitForPopup("ReceivedLivesPopup");
    EXPECT_EQ(TextOf("Counter/Count"), "3/10");

    for (int i = 0; i < 2; ++i) Tap("ReceivedLivesPopup/Claim");
    Wait(2);
    EXPECT_EQ(TextOf("LivesCount"), "5");
    Tap("ReceivedLivesPopup/Claim");
    WaitForText("Your lives are full!");
    Sync();
    EXPECT_EQ(TextOf("Counter/Count"), "1/10");
    EXPECT_TRUE(Shows("Mate 2"));

    Tap("ReceivedLivesPopup/Close");
    WaitForNoPopup();
    Sync();
    Wait(2);
    Tap("ReceivedLives");  // The introduction is not shown again.
    WaitForPopup("ReceivedLivesPopup");
}

TEST_F(InboxJourney, TheIntroductionWaitsForTheHomeScreenAndPutsTheButtonBack) {
    BeginAtHome();
    JoinTeam();
    SendLives(1);
    Restart();
    WaitForPopup(INTRO);
    auto lives = View::Named("FtueTapCatcher").at(0)->Parent();
    Vec2 place = lives->Position();
    PressBack();
    WaitForNoPopup();
    EXPECT_EQ(lives->Parent()->Name(), "Bar");
    EXPECT_LT((lives->Position() - place).Length(), 0.01f);
    EXPECT_TRUE(CanTap("ReceivedLives"));
}

TEST_F(InboxJourney, AnIntroductionThatIsDestroyedPutsTheButtonBackToo) {
    BeginAtHome();
    JoinTeam();
    SendLives(1);
    Sync();
    WaitUntil("the button is lifted", [&] { return CanTap("FtueTapCatcher"); });
    Destroy(Scenes::Find<rewards::FreeLivesLocationIntroPopup>()->Owner());
    Tap("ReceivedLives");
    WaitForPopup("ReceivedLivesPopup");
}

TEST_F(InboxJourney, ALifeThatWasCollectedOfflineCountsOnceAfterAKill) {
    auto open = [&](Action<int> onClosed) {
        Signals::Send(contracts::OpenReceivedLivesPopupEvent{.OnClosed = onClosed});
        WaitForPopup("ReceivedLivesPopup");
    };
    BeginAtHome();
    open({});
    EXPECT_TRUE(Shows("Join a team"));
    for (int i = 0; i < 3; ++i) Service<bases::LifeManagerBase>()->ConsumeLife();
    SendLives(2);
    Sync();
    Tap("ReceivedLivesPopup/Close");
    WaitForNoPopup();

    int reported = 0;
    open([&](int count) { reported += count; });
    SetOnline(false);
    Tap("ReceivedLivesPopup/Claim");
    PressBack();
    WaitForNoPopup();
    Wait(0.1);
    EXPECT_EQ(reported, 1);
    EXPECT_EQ(TextOf("LivesCount"), "3") << "The popup has closed before the heart arrived.";
    SetOnline(true);
    Kill();
    WaitForScene("DezeroRava");
    Sync();
    EXPECT_EQ(Lives(), 3);
    EXPECT_EQ(Waiting(), 1);
}

TEST_F(InboxJourney, OnlyANewGiftForTheOwnRequestRefreshesTheInbox) {
    BeginAtHome();
    JoinTeam();
    auto& requests = Service<teams::TeamManager>()->OwnTeam->livesRequests;
    for (auto [id, tag] : {std::pair<std::string, std::string>{"own", PlayerTag()}, {"other", "somebody"}}) {
        auto& request = requests.emplace_back(New<records::LifeRequest>());
        request->requestId = id;
        request->playerTag = tag;
        request->senderTags = {"helper"};
    }
    SendLives(1);
    for (auto [id, donor, waiting] :
         {std::tuple{"other", "new", 0}, {"unknown", "new", 0}, {"own", "helper", 0}, {"own", "new", 1}}) {
        auto gift = New<records::LifeDonateMessage>(records::CompositeMessage());
        gift->RequestId = id;
        gift->Tag = donor;
        Signals::Send(contracts::NewMessage{gift});
        Wait(0.2);
        EXPECT_EQ(Waiting(), waiting) << "After a gift of " << donor << " for the request " << id << ".";
    }
}

class TopListJourney : public TeamMateJourney {
protected:
    void SetUp() override {
        BeginAtHome();
        Transport::SetFilter([this](HttpRequest request, CancelToken ct) {
            if (request.url.find("/top") != std::string::npos) m_requests.push_back(request.url);
            return Transport::SendUnfiltered(std::move(request), std::move(ct));
        });
    }

    void TearDown() override {
        Transport::SetFilter({});
        Journey::TearDown();
    }

    void Open(const std::string& tab = "LeaderboardTab") {
        Tap(tab);
        Wait(0.6);
    }

    static bool IsPinned(const std::string& list) { return View::Named(list + "/Pinned").at(0)->IsActive(); }

    void ScrollByRows(float rows) {
        for (float left = std::abs(rows); left > 0; left -= 1) {
            Drag(Vec2(270, 480), Vec2(270, 480 + std::copysign(74.0f, rows)), /*seconds=*/0.2);
            Scenes::Find<ui::DynamicScrollRect>()->StopMovement();
        }
    }

    std::vector<std::string> m_requests;
};

TEST_F(TopListJourney, TheOwnRowIsPinnedWhileItIsBelowTheViewAndAFreshListIsKept) {
    Command({"set", PlayerTag(), "Progress", "SagaLevel", "104"});
    Open();
    EXPECT_EQ(TextOf("Players/Rows/Position"), "1");
    EXPECT_EQ(TextOf("Players/Pinned/Position"), "20");
    ScrollByRows(20);
    EXPECT_FALSE(IsPinned("Players"));
    ScrollByRows(-12);
    EXPECT_TRUE(IsPinned("Players"));
    ScrollByRows(-7);

    Wait(11);
    ASSERT_EQ(m_requests.size(), 1u);
    auto list = Scenes::Find<ui::DynamicScrollRect>();
    auto rows = [&] { return list->Owner()->FindAllInChildren<rankings::LeaderboardCommonBlock>().size(); };
    std::size_t before = rows(), disposed = 0;
    list->DisposeCallback = [&, dispose = list->DisposeCallback](const Ref<Entity>& row) {
        ++disposed;
        dispose(row);
    };
    Open("HomeTab");
    Open();
    EXPECT_EQ(m_requests.size(), 2u);
    EXPECT_EQ(disposed + rows() - before, 16u);

    Open("HomeTab");
    Wait(4);
    Open();
    EXPECT_EQ(m_requests.size(), 2u);
    Drag(Vec2(270, 600), Vec2(270, 300));
    Wait(0.5);
    EXPECT_EQ(m_requests.size(), 3u) << "Pulling the list down refreshes it.";
}

TEST_F(TopListJourney, TheTeamsListKnowsTheOwnTeamAndSurvivesAFailure) {
    Open();
    Open("TeamsTab");
    EXPECT_EQ(m_requests.back().find("teamId"), std::string::npos);
    EXPECT_FALSE(IsPinned("Teams"));
    Tap("Teams/Rows/TeamRow");
    WaitForPopup("TeamInfoPopup");
    EXPECT_TRUE(Shows("Daily players only."));
    PressBack();
    WaitForNoPopup();

    JoinTeam();
    Wait(11);
    Open("PlayersTab");
    EXPECT_NE(m_requests.back().find("teamId=team"), std::string::npos);
    Network().Install();
    Network().SetFault(driver::Fault::Status500);
    Open("TeamsTab");
    EXPECT_TRUE(Shows("couldn't load") && Shows("Sky Poppers"));
}

TEST_F(TopListJourney, AListThatWasOpenedOfflineIsFetchedWhenItsPageIsOpenedAgain) {
    Network().Install();
    SetOnline(false);
    Open();
    WaitForText("couldn't load");
    SetOnline(true);
    Open("HomeTab");
    Open();
    WaitUntil("the list comes", [&] { return CanTap("Players/Rows/PlayerRow"); });
}

TEST_F(TopListJourney, TheSeasonsTimerIsRightAlsoIfTheDevicesClockIsNot) {
    constexpr double YEARS_IN_HOURS = 40 * 365 * 24;
    JumpClock(-YEARS_IN_HOURS);
    Open();
    EXPECT_EQ(TextOf("Players/Season").find("d "), 1u) << TextOf("Players/Season");
}

TEST_F(TopListJourney, ARowOpensTheProfileOfItsPlayer) {
    Open();
    auto name = TextOf("Players/Rows/Name");
    Tap("Players/Rows/PlayerRow");
    WaitForPopup("PlayerProfilePopup");
    Wait(1);
    EXPECT_EQ(TextOf("PlayerProfilePopup/Name"), name);
}

TEST_F(TopListJourney, ARowShowsItsPlaceAndItsChange) {
    Open();
    auto row = View::Named("Players/Pinned").at(0)->Find<rankings::LeaderboardCommonBlock>();

    struct Case {
        int last, now;
        std::string position, mark, change;
    };

    for (auto& [last, now, position, mark, change] : {Case{0, 10000, "9999+", "", ""},
                                                      {7, 7, "7", "Same", ""},
                                                      {101, 1, "1", "Up", "99+"},
                                                      {1, 100, "100", "Down", "99"}}) {
        row->SetPositionInfo(last, now);
        EXPECT_EQ(TextOf("Players/Pinned/Position"), position);
        for (auto* each : {"Up", "Down", "Same"}) EXPECT_EQ(row->Owner()->FindDeep(each)->IsActive(), each == mark);
        if (!change.empty()) EXPECT_EQ(TextOf("Players/Pinned/" + mark), change);
    }
}

}  // namespace
}  // namespace game
