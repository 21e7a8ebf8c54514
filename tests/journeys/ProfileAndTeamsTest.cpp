// The profile and the team service against the real backend.
#include "backend/local/LocalBackend.h"
#include "framework/ui/popups/PopupHost.h"
#include "journeys/Journey.h"
#include "meta/player/PlayerProfile.h"
#include "meta/teams/ChatBlockHandler.h"
#include "meta/teams/TeamManager.h"
#include "meta/teams/ui/LeaderPopups.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/contracts/IUserPrefs.h"

namespace game {
namespace {

using records::TeamStatus;
using teams::TeamRequest;

class SocialJourney : public Journey {
protected:
    void ComeHome(int level = 6) {
        Begin({.level = level, .atHome = true});
        WaitForScene("DezeroRava");
        Wait(3);
    }

    // Calls start with a callback, and returns what the callback gets.
    template <class T, class F> T Await(F start) {
        std::optional<T> answer;
        start([&](const T& value) { answer = value; });
        WaitUntil("the server has answered", [&] { return answer.has_value(); });
        return *answer;
    }

    void Dismiss(const std::string& popup) {
        WaitForPopup(popup);
        PressBack();
        WaitUntil(popup + " has closed", [&] { return !IsOpen(popup); });
    }

    bool Rename(const std::string& name, int avatar) {
        return Await<bool>([&](auto done) { Profile()->UpdatePlayerProfile(name, avatar, 0, done); });
    }

    TeamStatus Join(const std::string& name) {
        auto found = Await<teams::TeamList>(
            [&](auto done) { Teams()->SearchTeam(name, teams::AdvancedSearchParameters(), done); });
        return Await<TeamRequest::Response>([&](auto done) { Teams()->JoinTeam(*found.value().at(0), done); }).result;
    }

    void FoundTeam() {
        auto team = FromJson<records::Team>(R"({"name":"Tweeters","type":"request","emblem":3,"country":"XD"})");
        ASSERT_TRUE(Await<TeamRequest::Response>([&](auto done) { Teams()->CreateTeam(team, done); }).Success());
    }

    // Another player, who talks to the backend directly, asks to join the own team.
    void ApplyAs(const std::string& name) {
        std::string token;
        auto post = [&](const std::string& path, const std::string& body) {
            auto now = static_cast<int64_t>(Time::Utc() * 1000);
            backend::Request request{HttpMethod::Post, path, {{"Corvane-Access-Token", token}}, body, now};
            return Json::Parse(backend::LocalBackend::Current()->Get().Handle(request).body);
        };
        token = post("identity/register", "")["accessToken"].AsText();
        post("login", R"({"nickname":")" + name + "\"}");
        post("teams/" + Teams()->OwnTeam->teamId + "/join", "");
    }

    Ref<player::PlayerProfile> Profile() { return Service<player::PlayerProfile>(); }

    Ref<teams::TeamManager> Teams() { return Service<teams::TeamManager>(); }
};

TEST_F(SocialJourney, ANameAndAnAvatarStayAndARefusedChangeKeepsThem) {
    ComeHome();
    EXPECT_EQ(Profile()->GetUnlockedAvatars(), (std::vector{1, 2, 3, 4}));
    EXPECT_EQ(Profile()->GetNextLevelToUnlockAvatar(), 3);
    EXPECT_TRUE(Rename("Zoë", 3));
    EXPECT_FALSE(Rename("<b>Zoe", 4));
    WaitForText("That name can't be used");
    Dismiss("TroubleMessagePopup");

    Restart();
    WaitForScene("DezeroRava");
    Wait(3);
    backend::LocalBackend::Current()->Command({"ban", Profile()->GetPlayerTag(), "Banned."});
    EXPECT_FALSE(Rename("Zora", 4));
    EXPECT_EQ(Profile()->GetPlayerName(), "Zoë");
    EXPECT_EQ(Profile()->GetPlayerAvatar(), 3);
}

TEST_F(SocialJourney, TwoNewAvatarsAreUnlockedTogetherAndShownOnce) {
    Begin({.level = 6, .items = {{"PlayerLevel", 5}}, .atHome = true});
    Tap("UnlockPopup/Confirm");
    WaitUntil("the later avatar is worn", [this] { return Profile()->GetPlayerAvatar() == 6; });
    EXPECT_EQ(Profile()->GetUnlockedAvatars(), (std::vector{1, 2, 3, 4, 5, 6}));
    Restart();
    WaitForScene("DezeroRava");
    Wait(4);
    EXPECT_FALSE(IsOpen("UnlockPopup"));
}

TEST_F(SocialJourney, ABlockThatIsMadeDuringARequestDropsNoEarlierOne) {
    ComeHome();
    ASSERT_EQ(Join("Tea and"), TeamStatus::Success);
    auto mates = Teams()->OwnTeam->members;
    auto blocks = Teams()->ChatBlockHandler();
    blocks->BlockMember(*mates.at(0));
    Sync();
    Network().SetFault(driver::Fault::Slow);
    bool isAnswered = false;
    Service<server::ClientOperationManager>()->Flush([&](bool) { isAnswered = true; });
    Wait(1);
    blocks->BlockMember(*mates.at(1));
    WaitUntil("the answer", [&] { return isAnswered; }, 60);
    Network().SetFault(driver::Fault::None);
    blocks->BlockMember(*mates.at(2));
    Sync();
    Restart();
    WaitForScene("DezeroRava");
    for (int i : {0, 1, 2}) EXPECT_TRUE(Teams()->ChatBlockHandler()->IsBlocked(*mates.at(i))) << i;
}

TEST_F(SocialJourney, ATeamIsJoinedAndIsStillKnownAfterARestartWithoutAConnection) {
    ComeHome();
    int changes = 0;
    Token token = Teams()->RaiseTeamChanged().Add([&] { ++changes; });
    EXPECT_EQ(Join("Sky Poppers"), TeamStatus::JoinFailedTeamFull);
    WaitForText("This team is full.");
    Dismiss("TeamErrorPopup");
    EXPECT_EQ(Join("Tea and"), TeamStatus::Success);
    EXPECT_EQ(Teams()->OwnTag(), Profile()->GetPlayerTag());

    auto mate = Teams()->OwnTeam->members[0];
    Teams()->ChatBlockHandler()->BlockMember(*mate);
    EXPECT_TRUE(Await<bool>([&](auto done) {
        Teams()->ReportMemberMessage(mate->playerTag, 1, {}, teams::TeamManager::ReportType::Message, done);
    }));
    EXPECT_FALSE(Await<TeamRequest::Response>([&](auto done) { Teams()->SendLives("../leave", done); }).Success());
    EXPECT_TRUE(Await<bool>([&](auto done) { Service<server::ClientOperationManager>()->Flush(done); }));
    EXPECT_EQ(changes, 1);
    token.Dispose();
    std::string chatToken = Teams()->OwnTeam->chatToken;
    Service<contracts::IUserPrefs>()->Save();
    EXPECT_EQ(Service<contracts::IUserPrefs>()->GetString("TeamData").find(chatToken), std::string::npos);

    SetOnline(false);
    Restart();
    WaitForScene("DezeroRava");
    EXPECT_EQ(Teams()->OwnTeam->name, "Tea and Tweets");
    EXPECT_TRUE(Teams()->ChatBlockHandler()->IsBlocked(*mate));
    EXPECT_FALSE(Await<teams::TeamList>([&](auto done) { Teams()->RecommendTeam(done); }));
    EXPECT_EQ(Await<TeamRequest::Response>([&](auto done) { Teams()->LeaveTeam(done); }).result, TeamStatus::Failed);
    WaitForPopup("NetworkErrorPopup");
    EXPECT_TRUE(Teams()->HasTeam());
}

TEST_F(SocialJourney, JoinsAreCountedOnlyForTheLatestRace) {
    ComeHome();
    for (auto race : {"old", "old", "old", "new", "", "new"}) Teams()->IncrementTeamRaceJoinCount(race);
    Sync();
    EXPECT_EQ(Teams()->GetTeamRaceJoinCount("new"), 2);
    EXPECT_EQ(Teams()->GetTeamRaceJoinCount("old"), 0);
}

TEST_F(SocialJourney, APlayerCanBeReportedOnceADay) {
    ComeHome();
    Teams()->ChatBlockHandler()->SetReported("A");
    EXPECT_FALSE(Teams()->ChatBlockHandler()->IsReportAllowed("A"));
    EXPECT_TRUE(Teams()->ChatBlockHandler()->IsReportAllowed("B"));
    LetHoursPass(24);
    EXPECT_TRUE(Teams()->ChatBlockHandler()->IsReportAllowed("A"));
}

TEST_F(SocialJourney, TheLeadersChangesCountOnlyOnceTheServerHasTakenThem) {
    ComeHome();
    FoundTeam();
    ui::PopupHost::Show<teams::EditTeamPopup>();
    Tap("Type/More");
    Tap("Level/More");
    Retype("NameInput", " é ");
    Tap("EditTeamPopup/Save");
    WaitForText("The name is too short.");
    Retype("NameInput", "Admin");
    Tap("EditTeamPopup/Save");
    Dismiss("TeamErrorPopup");
    EXPECT_EQ(Teams()->OwnTeam->name, "Tweeters");
    EXPECT_EQ(Teams()->OwnTeam->type, records::TeamType::request);

    Retype("NameInput", "Warblers");
    Tap("DescriptionInput");
    Type(std::string(150, 'W'));
    Tap("EditTeamPopup/Region");
    Dismiss("ChooseRegionPopup");
    Tap("EditTeamPopup/Emblem");
    Dismiss("ChooseImagePopup");
    Tap("EditTeamPopup/Save");
    WaitForNoPopup();
    auto& team = *Teams()->OwnTeam;
    EXPECT_EQ(std::tie(team.name, team.type, team.requiredPlayerLevel, team.emblem, team.country),
              std::tuple("Warblers", records::TeamType::open, 1, 3, "XD"));
}

TEST_F(SocialJourney, TheLeaderAnswersRequestsAndCanTryAgainAfterAFailure) {
    ComeHome();
    FoundTeam();
    ApplyAs("Ada");
    ApplyAs("Bruno");
    Wait(11);
    auto team = Await<TeamRequest::Response>([&](auto done) { Teams()->Refresh(done); }).team;
    team->teamRequests.at(0)->name = "<size=300>Ada";  // Our own server would refuse this name, but another may not.
    ui::PopupHost::Show<teams::JoinRequestPopup>()->Setup(team->teamRequests);
    WaitForText("<size=300>Ada wants to join.");

    SetOnline(false);
    Tap("JoinRequestPopup/Accept");
    WaitForText("Something went wrong.");
    SetOnline(true);
    Tap("JoinRequestPopup/Accept");
    WaitForText("Welcome to the team!");
    Tap("JoinRequestPopup/Deny");
    WaitForText("Request declined.");
    EXPECT_EQ(Teams()->OwnTeam->members.size(), 2u);
    EXPECT_TRUE(Teams()->OwnTeam->teamRequests.empty());
}

}  // namespace
}  // namespace game
