#include "foundation/records/Teams.h"

#include <set>

#include "Support.h"
#include "engine/scene/Assets.h"
#include "foundation/records/ChatMessages.h"
#include "shared/parameters/LossAversionPriority.h"

namespace game::records {
namespace {

class TeamsTest : public GameTest {
protected:
    static Ref<Message> Read(const std::string& json) { return FromJson<CompositeMessage>(json).Convert(); }
};

TEST_F(TeamsTest, ChatMessagesAreReadByTheirType) {
    auto list = Read(R"({"type": "ListMessages", "id": 7, "Messages": [
        {"type": 1, "id": 2, "tag": "T", "nick": "Zoe", "avatar": 3, "badge": "b", "message": "Hi!"},
        {"type": "Sticker", "id": 3}, {"type": 12}, {"type": "RequestStatus"}, {}, "?",
        {"type": "ChatStatusMessage", "id": 4, "tag": "T", "nick": "Zoe", "status": "Promote"}]})");
    EXPECT_EQ(list->Text(), "ChatMessageList (2): 2:T:Zoe:3::Hi!4:T:Zoe:0::Promote");
    EXPECT_EQ(list.As<ChatMessageList>()->Messages[0].As<ChatMessage>()->Emblem, "b");
    auto users = Read(R"({"type": "ChatUserList", "time": 5, "users": [{"Tag": "a", "avatar": 2}]})");
    EXPECT_EQ(users->Timestamp, 5);
    EXPECT_EQ(users.As<ChatUserList>()->Users.at(0).Avatar, 2);
    auto pause = Read(R"({"type": "ChatControlMessage", "controlType": "Maintenance", "endTime": 9})");
    EXPECT_EQ(pause.As<ChatControlMessage>()->EndTime, 9);
    EXPECT_EQ(FromJson<RequestStatus>(R"({"type": 6, "requestId": 8, "status": "Filtered"})").Status, Status::Filtered);
    for (auto* text : {R"({"type": "RequestStatus"})", "{}", R"({"type": 12})"}) EXPECT_THROW(Read(text), Error);
}

TEST_F(TeamsTest, EachMemberHelpsARequestOnce) {
    const char* text = R"({"type": "%", "tag": "#", "nick": "Zoe", "badge": "b", "livesRequestId": "r", "created": 4})";
    auto message = [&](const std::string& type, const std::string& tag) {
        std::string json = text;
        json.replace(json.find('%'), 1, type).replace(json.find('#'), 1, tag);
        return Read(json);
    };
    LifeRequest request(*message("LivesRequested", "asks").As<LifeRequestMessage>());
    EXPECT_EQ(request.playerTag + request.badge + request.requestId, "asksbr");
    for (auto* tag : {"a", "b", "a"}) request.AddDonate(*message("LivesDonated", tag).As<LifeDonateMessage>());
    EXPECT_EQ(request.senderTags.size(), 2u);
    EXPECT_TRUE(request.HasHelped("b"));
    EXPECT_FALSE(request.HasHelped("asks"));
}

TEST_F(TeamsTest, ATeamKnowsItsMembers) {
    auto team = FromJson<Team>(R"({"name": " The\nBirds ", "playerIndex": 1, "teamRequests": null, "members": [
        {"playerTag": "a", "role": "member", "sagaLevel": 50, "livesSent": 3},
        {"playerTag": "b", "role": "leader", "sagaLevel": 20, "nimbraPeakScore": 10, "spExpiry": 5999},
        {"playerTag": "c", "role": "leader", "sagaLevel": 50, "livesSent": 7, "medals": {"gold": 2}}]})");
    team.Validate();
    EXPECT_EQ(team.name, "The Birds");
    EXPECT_EQ(team.FindLeader()->playerTag, "b");
    EXPECT_TRUE(team.LocalPlayerIsLeader());
    for (int index : {-1, 3}) {
        team.playerIndex = index;
        EXPECT_FALSE(team.LocalPlayer());
        EXPECT_FALSE(team.LocalPlayerIsLeader());
    }
    EXPECT_EQ(team.GetWeeklyHelpsSum(), 10);
    EXPECT_FALSE(team.FindMember("d"));
    EXPECT_FALSE(team.GetMemberNimbraPeakData("a"));
    EXPECT_TRUE(team.members[1]->HasGoldenName(4));
    EXPECT_FALSE(team.members[1]->HasGoldenName(5));
    EXPECT_EQ(team.FindMember("c")->Convert2Player().score, 50);
    EXPECT_EQ(team.FindMember("c")->Convert2Player(0).medals.at("gold"), 2);
    std::stable_sort(team.members.begin(), team.members.end(), &Member::TeamMemberComparer);
    std::string order;
    for (auto& member : team.Members()) order += member->PlayerTag();
    EXPECT_EQ(order, "bca");
    auto again = FromJson<Team>(ToJson(team));
    EXPECT_EQ(again.members.at(0)->role, Role::leader);
    EXPECT_EQ(ToJson(again), ToJson(team));

    PlayerMedalContainer medals{{{"gold", 2}}};
    medals.AddMedal(MedalTypes::gold, 1);
    medals.AddMedal("wooden", 4);
    EXPECT_EQ(medals.GoldMedals(), 3);
    EXPECT_EQ(medals.GetMedalCount("tin"), 0);
    EXPECT_EQ(medals.GetTotalMedalCount(), 7);
}

TEST_F(TeamsTest, EventsComeInTheirConfiguredOrder) {
    LossAversionPriorityConfig config;
    EXPECT_EQ(config.GetPriorityForEvent(EventType::Wager), 0);
    config.SetData(FromJson<LossAversionPriorityConfigData>(
        R"({"LossAversionPriorityData": [{"stateName": "Slam"}, {"stateName": "Wager"}, {"stateName": "Slam"}]})"));
    EXPECT_EQ(config.GetPriorityForEvent(EventType::Slam), 0);
    EXPECT_EQ(config.GetPriorityForEvent(EventType::Wager), 1);
    EXPECT_EQ(config.GetPriorityForEvent(EventType::Baking), -1);
    EXPECT_EQ(config.GetEventPriorityList().size(), 3u);
    // It also names the editions of events, whose tokens it orders.
    std::set<std::string> editions{"NimbraCastle", "Heist", "TreasureDive", "Balloon", "MusicBoxes"};
    for (auto& name : Assets::Get<LossAversionPriorityConfig>("config/LossAversionPriority")->GetEventPriorityList()) {
        LossAversionState state;
        EXPECT_TRUE(TryParseEnum(name, state) || editions.contains(name)) << name;
    }
}

}  // namespace
}  // namespace game::records
