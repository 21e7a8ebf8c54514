// The profile and the team service against the real backend.
#include "backend/local/LocalBackend.h"
#include "framework/ui/popups/PopupHost.h"
#include "journeys/Journey.h"
#include "meta/player/PlayerProfile.h"
#include "meta/teams/ChatBlockHandler.h"
#include "meta/teams/TeamManager.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/contracts/IUserPrefs.h"

namespace game {
namespace {

using records::TeamStatus;
using teams::TeamRequest;

class SocialJourney : public Journey {
protected:
    void ComeHome(int level = 5) {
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
    Dismiss("MessagePopup");

    Restart();
    WaitForScene("DezeroRava");
    Wait(3);
    backend::LocalBackend::Current()->Command({"ban", Profile()->GetPlayerTag(), "Banned."});
    EXPECT_FALSE(Rename("Zora", 4));
    EXPECT_EQ(Profile()->GetPlayerName(), "Zoë");
    EXPECT_EQ(Profile()->GetPlayerAvatar(), 3);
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

TEST_F(SocialJourney, APlayerCanBeReportedOnceADay) {
    ComeHome();
    Teams()->ChatBlockHandler()->SetReported("A");
    EXPECT_FALSE(Teams()->ChatBlockHandler()->IsReportAllowed("A"));
    EXPECT_TRUE(Teams()->ChatBlockHandler()->IsReportAllowed("B"));
    LetHoursPass(24);
    EXPECT_TRUE(Teams()->ChatBlockHandler()->IsReportAllowed("A"));
}

}  // namespace
}  // namespace game
