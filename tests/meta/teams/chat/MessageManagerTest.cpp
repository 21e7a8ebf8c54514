// The chat client against a server that does what no honest one would.
#include <fmt/format.h>

#include "engine/net/Socket.h"
#include "journeys/ChatJourney.h"

namespace game::teams {
namespace {

constexpr const char* USER_LIST = R"({"type":3,"users":[{"tag":"A"},{"tag":"B"}]})";

struct ScriptedSocket : ISocket {
    Task<bool> Connect(std::string, std::vector<HttpHeader>, CancelToken ct) override {
        co_await WaitUntil([this] { return accepts; }, ct);
        co_return true;
    }

    Task<bool> Send(std::string message, bool) override {
        sent.push_back(Json::Parse(message));
        return FromResult(true);
    }

    Task<std::optional<SocketMessage>> Receive(CancelToken ct) override {
        co_await WaitUntil([this] { return !pushed.empty() || closeCode; }, ct);
        if (pushed.empty()) co_return std::nullopt;
        SocketMessage message{pushed.front()};
        pushed.erase(pushed.begin());
        co_return message;
    }

    Task<> Close(int code, std::string) override {
        closeCode = code;
        return CompletedTask();
    }

    SocketState State() const override { return closeCode ? SocketState::Closed : SocketState::Open; }

    bool accepts = false;
    int closeCode = 0;
    std::vector<std::string> pushed;
    std::vector<Json> sent;
};

class ChatClient : public WithChat<Journey> {
protected:
    void SetUp() override {
        ComeHome();
        Sockets::SetFilter([this](auto, auto&) { return sockets.emplace_back(New<ScriptedSocket>()); });
        JoinMadeUpTeam();
    }

    void Push(std::vector<std::string> messages) {
        sockets.back()->accepts = true;
        sockets.back()->pushed = std::move(messages);
        Wait(0.3);
    }

    void Reconnect() {
        Chat()->CheckConnectionAsync().Forget();
        Push({USER_LIST});
    }

    std::vector<Ref<ScriptedSocket>> sockets;
};

TEST_F(ChatClient, AnOpeningIsSharedAndEndsWhenTheServerIsSilentOrTheTeamIsLeft) {
    EXPECT_FALSE(Finish(Chat()->CheckConnectionAsync()));
    EXPECT_EQ(sockets.size(), 1u);

    auto unanswered = Chat()->CheckConnectionAsync();
    Push({});
    EXPECT_FALSE(Finish(unanswered));
    EXPECT_EQ(sockets.back()->closeCode, 1008);

    auto outdated = Chat()->CheckConnectionAsync();
    Teams()->LeaveTeam({});
    WaitUntil("the team is left", [this] { return !Teams()->HasTeam(); });
    Push({USER_LIST});
    EXPECT_FALSE(Finish(outdated));
    EXPECT_TRUE(sockets.back()->sent.empty());
}

TEST_F(ChatClient, AMaintenanceNoticeIsKeptUntilTheChatStartsAgain) {
    Push({R"({"type":"ChatControlMessage","controlType":"Maintenance","endTime":77})"});
    EXPECT_EQ(Chat()->GetMaintenanceEndTime(), 77);
    EXPECT_EQ(sockets.front()->closeCode, 1008);
    Reconnect();
    EXPECT_EQ(Chat()->GetMaintenanceEndTime(), 0);
    EXPECT_EQ(Chat()->MembersOnline().Count(), 2);
    EXPECT_EQ(sockets.back()->sent.at(0)["requestId"].AsInt(), 2);
}

TEST_F(ChatClient, AnUnreadableMessageDisconnectsButAFailingReceiverDoesNot) {
    Push({USER_LIST});
    for (auto* text : {"null", "{", "[]", "{\"type\":1,\"message\":\"\xC3(\"}", R"({"type":0})", R"({"type":99})",
                       R"({"type":1,"id":{}})"}) {
        ASSERT_TRUE(Chat()->IsConnectionOpen());
        Push({text});
        EXPECT_EQ(sockets.back()->closeCode, 1000) << text;
        EXPECT_EQ(Chat()->MembersOnline().Count(), 0);
        Reconnect();
    }
    Signals::Connect<contracts::NewMessage>([] { throw Error("The receiver is broken."); });
    Push({R"({"type":1,"id":9})", R"({"type":1,"id":8})"});
    EXPECT_EQ(Chat()->Messages().size(), 2u);
    EXPECT_EQ(Chat()->Messages().front()->Id, 8);
    ExpectFinding("The receiver is broken.");
}

TEST_F(ChatClient, AnAnswerCountsForThreeSeconds) {
    Push({USER_LIST});
    auto late = Chat()->SendChatMessage("One");
    Wait(3.2);
    auto timely = Chat()->SendChatMessage("Two");
    Push({R"({"type":6,"requestId":2,"status":"Ok"})", R"({"type":6,"requestId":3,"status":5})"});
    EXPECT_EQ(late.Result(), records::Status::Timeout);
    EXPECT_EQ(timely.Result(), records::Status::Filtered);
}

TEST_F(ChatClient, OnlyTextsMakeTheChatUnreadAndOnlyTheOwnBanCounts) {
    Push({USER_LIST, R"({"type":7,"time":9})", R"({"type":2,"status":"Banned","tag":"A","time":9})"});
    EXPECT_FALSE(Chat()->HasUnreadMessages() || Chat()->IsChatBanned());
    Push({R"({"type":1,"id":1,"time":5})", R"({"type":2,"status":"Banned","tag":")" + Teams()->OwnTag() + "\"}"});
    EXPECT_TRUE(Chat()->HasUnreadMessages() && Chat()->IsChatBanned());
    EXPECT_TRUE(View::IsVisible(*View::Named("TeamTab/Unread/Dot").at(0)));
    Sync();
    OpenChat();
    EXPECT_FALSE(Chat()->HasUnreadMessages() || Chat()->IsChatBanned());
}

TEST_F(ChatClient, TheListShowsEachMessageOnceAndStaysWhereThePlayerReads) {
    auto text = [](int id) {
        return fmt::format(R"({{"type":1,"id":{0},"time":{0},"tag":"A","message":"Text {0}."}})", id);
    };
    auto page = [&](int first, int last) {
        std::string messages = text(first);
        for (int id = first + 1; id <= last; ++id) messages += "," + text(id);
        return R"({"type":4,"messages":[)" + messages + "]}";
    };
    auto request = [](const std::string& tag, int id) {
        return fmt::format(R"({{"type":7,"id":40,"time":{1},"created":{1},"tag":"{0}","livesRequestId":"{1}"}})", tag,
                           id);
    };
    std::string mate = Teams()->OwnTeam->members.at(0)->playerTag;
    std::string gift = R"({"type":8,"id":40,"tag":"B","livesRequestId":"42"})";
    Push({USER_LIST, page(21, 40)});
    OpenChat();
    Push({page(11, 20), page(11, 20), request("stranger", 43), request(mate, 41), request(mate, 42), gift, gift});
    auto list = Scenes::Find<ChatTabMessages>();
    EXPECT_EQ(list->Messages().size(), 31u);
    EXPECT_EQ(TextOf("Bar/Count"), "1/5");
    list->Refresh();  // The request is known only from the chat.
    EXPECT_EQ(list->Messages().size(), 31u);
    EXPECT_EQ(TextOf("Bar/Count"), "1/5");

    PullDown();
    Wait(3);
    auto before = View::Texts();
    std::vector<std::string> newer;
    for (int id = 50; id <= 70; ++id) newer.push_back(text(id));
    Push(newer);
    EXPECT_EQ(View::Texts().size(), before.size() + 2);  // Only the dots for unread messages have appeared.
    Tap("ToBottom");
    WaitForText("Text 70.");
    EXPECT_FALSE(Chat()->HasUnreadMessages());
    Tap("ToRequest");
    WaitUntil("the request is in view", [this] { return CanTap("Help"); });
}

}  // namespace
}  // namespace game::teams
