#include <list>

#include "backend/BackendTest.h"
#include "backend/local/LocalBackend.h"
#include "engine/net/Socket.h"
#include "serving/SocketServer.h"

namespace game::backend {
namespace {

using Texts = std::vector<std::string>;

std::string Text(const Json& json) { return std::string(json.AsText()); }

std::string StartRequest(const std::string& token) {
    return R"({"type":"StartChat","requestId":1,"messageCount":10,"chatToken":")" + token + "\"}";
}

class BackendChat : public BackendTest {
protected:
    struct Peer {
        int64_t socket = 0;
        std::vector<Json> heard;
        int closeCode = 0;

        // Returns the type of each message since the last call, or its status if it has one.
        Texts Take() {
            Texts kinds;
            for (auto& message : std::exchange(heard, {}))
                kinds.push_back(Text(message[message["status"] ? "status" : "type"]));
            return kinds;
        }
    };

    BackendChat() {
        team = Text(Post(leader, "teams", R"({"name":"Tweeters"})")["team"]["teamId"]);
        Post(member, "teams/" + team + "/join");
    }

    std::string TokenOf(const Client& client) { return Text(Get(client, "teams/my")["team"]["chatToken"]); }

    Peer& Open(const std::string& channel) {
        auto& peer = m_peers.emplace_back();
        Request handshake{.target = "/chat", .headers = {{"CORVANE-XNDL-CHANNEL-ID", channel}}, .now = m_now};
        peer.socket = m_backend->OpenSocket(handshake, [&peer](SocketOutput output) {
            if (!(peer.closeCode = output.closeCode)) peer.heard.push_back(Json::Parse(output.text));
        });
        return peer;
    }

    Peer& Start(const Client& client) {
        auto& peer = Open(team);
        Ask(peer, StartRequest(TokenOf(client)));
        return peer;
    }

    void Ask(Peer& peer, const std::string& request) { m_backend->Receive(peer.socket, request, m_now); }

    std::string Say(Peer& peer, const std::string& text) {
        Ask(peer, R"({"type":"SendMessage","requestId":7,"nick":"Forged","message":")" + text + "\"}");
        return peer.closeCode ? "closed" : Text(peer.heard.back()["status"]);
    }

    Client leader = Register(), member = Register();
    std::string team;

private:
    std::list<Peer> m_peers;
};

TEST_F(BackendChat, NobodyGetsInWhereTheyDoNotBelong) {
    auto stranger = Register(), kicked = Register(), banned = Register();
    std::string expired = TokenOf(member);
    m_now += 2 * DAY;
    Post(stranger, "teams", R"({"name":"Others"})");
    for (auto* client : {&kicked, &banned}) Post(*client, "teams/" + team + "/join");
    std::string ofKicked = TokenOf(kicked), ofBanned = TokenOf(banned);
    Post(leader, "teams/" + team + "/players/" + kicked.tag + "/kick");
    Command({"ban", banned.tag, "Goodbye."});
    auto& witness = Start(leader);
    witness.Take();

    const std::pair<std::string, Texts> requests[] = {
        {R"({"type":"SendMessage","message":"Hello"})", {"ChatMessage", "Ok"}},
        {R"({"type":"ListMessages","beginId":0,"endId":9})", {"ListMessages"}},
        {R"({"type":"ReportMessage","messageId":1})", {"Ok"}},
        {R"({"type":"ReportMessage","messageId":99})", {"GeneralError"}},
        {R"({"type":"Dance"})", {"UnknownType"}}};
    const std::string firstRequests[] = {StartRequest(TokenOf(stranger)),
                                         StartRequest(ofKicked),
                                         StartRequest(ofBanned),
                                         StartRequest(expired),
                                         StartRequest(member.token),
                                         StartRequest(""),
                                         "[",
                                         ""};
    for (auto& [request, answers] : requests) {
        for (auto& first : firstRequests) {
            auto& peer = Open(team);
            if (!first.empty()) Ask(peer, first);
            Ask(peer, request);
            EXPECT_EQ(peer.closeCode, 1008) << first << request;
            EXPECT_EQ(peer.Take(), Texts()) << first << request;
        }
    }
    EXPECT_EQ(witness.Take(), Texts());
    EXPECT_EQ(Command({"reports"}), "There are no reports.");

    auto &peer = Start(member), &silent = Open(team);
    EXPECT_EQ(peer.Take(), (Texts{"ChatUserList", "ListMessages"}));
    for (auto& [request, answers] : requests) {
        Ask(peer, request);
        EXPECT_EQ(peer.Take(), answers) << request;
    }
    m_backend->Tick(m_now + MINUTE);
    EXPECT_EQ(silent.Take(), Texts());
    EXPECT_EQ(silent.closeCode, 1008);
}

TEST_F(BackendChat, MembersHearOfEachOtherUntilOneIsKicked) {
    auto &first = Start(leader), &second = Start(member);
    EXPECT_EQ(second.heard[0]["users"].Size(), 2u);
    EXPECT_EQ(first.Take(), (Texts{"ChatUserList", "ListMessages", "Join"}));
    Post(member, "player/profile", R"({"nickname":"Robin"})");
    EXPECT_EQ(Say(second, "Hello"), "Ok");
    EXPECT_EQ(Text(first.heard[0]["nick"]), "Robin");

    Post(member, "teams/" + team + "/lives");
    Post(leader, "teams/" + team + "/lives/" + Text(first.heard[1]["livesRequestId"]));
    Post(leader, "teams/" + team + "/players/" + member.tag + "/kick");
    EXPECT_EQ(first.Take(), (Texts{"ChatMessage", "LivesRequested", "LivesDonated", "LeaveTeam", "Leave"}));
    EXPECT_EQ(second.closeCode, 1008);
    second.Take();
    Say(second, "I am still here.");
    Say(first, "That is better.");
    EXPECT_EQ(first.Take(), (Texts{"ChatMessage", "Ok"}));
    EXPECT_EQ(second.Take(), Texts());
}

TEST_F(BackendChat, OnlyFitTextsAreTaken) {
    auto& peer = Start(member);
    std::string widest;
    for (int i = 0; i < 150; ++i) widest += "﷽";
    const std::pair<std::string, const char*> cases[] = {
        {widest, "Ok"},        {"<size=300>{name}", "Ok"}, {widest + "!", "Filtered"}, {"You idiot!", "Filtered"},
        {"a\\nb", "Filtered"}, {"a\\u202Eb", "Filtered"},  {"  ", "GeneralError"}};
    for (auto& [text, status] : cases) EXPECT_EQ(Say(peer, text), status) << text;
    EXPECT_EQ(Say(Start(member), std::string(5000, 'a')), "closed");

    m_now += MINUTE;
    for (int i = 0; i < 10; ++i) EXPECT_EQ(Say(peer, "Again"), "Ok");
    EXPECT_EQ(Say(peer, "Again"), "GeneralError");
}

TEST_F(BackendChat, BrokenUtf8NeverReachesAnotherPlayer) {
    auto& witness = Start(member);
    witness.Take();
    Json before = Get(member, "teams/" + team);
    for (std::string broken : {"ab\xC3(", "ab\xED\xA0\x80", "ab\\uD800", "ab\xC0\xBC"}) {
        Send(leader, HttpMethod::Post, "player/profile", R"({"avatar":1,"nickname":")" + broken + "\"}");
        Send(leader, HttpMethod::Post, "teams/" + team, R"({"name":")" + broken + "\"}");
        Send(leader, HttpMethod::Post, "teams/" + team, R"({"name":"Fine","description":")" + broken + "\"}");
        EXPECT_NE(Say(Start(leader), broken), "Ok");
    }
    EXPECT_EQ(Get(member, "teams/" + team), before);
    EXPECT_EQ(std::ranges::count(witness.Take(), "ChatMessage"), 0);
}

TEST_F(BackendChat, TheHistoryComesInPagesWithoutGaps) {
    Command({"fill-chat", leader.tag, "50"});
    auto& peer = Start(member);
    auto range = [&] {
        auto page = peer.heard.back()["messages"].Items();
        return page.empty() ? "" : page.front()["id"].Write() + "-" + page.back()["id"].Write();
    };
    EXPECT_EQ(range(), "43-52");
    const std::pair<std::string, const char*> cases[] = {{R"(13,"endId":42)", "13-42"},
                                                         {R"(0,"endId":12)", "1-12"},
                                                         {R"(-5,"endId":9223372036854775807)", "23-52"},
                                                         {R"(0,"endId":0)", ""},
                                                         {R"(9223372036854775777,"endId":9223372036854775806)", ""}};
    for (auto& [bounds, ids] : cases) {
        Ask(peer, R"({"type":"ListMessages","beginId":)" + bounds + "}");
        EXPECT_EQ(range(), ids) << bounds;
    }
    Command({"fill-chat", leader.tag, "1000"});
    Ask(peer, R"({"type":"ListMessages","beginId":0,"endId":60})");
    EXPECT_EQ(range(), "53-60") << "The oldest messages are gone.";
}

TEST_F(BackendChat, AnOperatorsDecisionsReachThoseWhoAreConnected) {
    auto& peer = Start(member);
    peer.Take();
    Command({"mute", member.tag, "5"});
    for (int i = 0; i < 2; ++i) m_backend->Tick(m_now);
    EXPECT_EQ(peer.Take(), Texts{"Banned"});
    EXPECT_EQ(Say(peer, "Hello"), "GeneralError");

    std::string token = TokenOf(leader);
    Command({"maintenance", "5"});
    m_backend->Tick(m_now);
    auto& late = Open(team);
    Ask(late, StartRequest(token));
    for (auto* closed : {&peer, &late}) {
        EXPECT_EQ(closed->heard.back()["endTime"].AsInt(), m_now + 5 * MINUTE);
        EXPECT_NE(closed->closeCode, 0);
    }
    EXPECT_EQ(late.Take(), Texts{"ChatControlMessage"});
}

TEST_F(BackendChat, MadeUpMatesAskForLivesAndGiveThem) {
    auto player = Register();
    team = Text(Get(player, "teams/search?keyword=Happy")["teams"][0]["teamId"]);
    Post(player, "teams/" + team + "/join");
    auto& peer = Start(player);
    m_backend->Tick(m_now);
    auto gift = Post(player, "teams/" + team + "/lives/" + Text(peer.heard.back()["livesRequestId"]));
    EXPECT_EQ(Text(gift["team"]["livesRequests"][0]["senderTags"][0]), player.tag);
    Post(player, "teams/" + team + "/lives");
    peer.Take();
    for (int i = 0; i < 2; ++i) m_backend->Tick(m_now + 5 * MINUTE);
    EXPECT_EQ(peer.Take(), (Texts{"LivesDonated", "LivesDonated"}));
}

using SocketsTest = GameTest;

TEST_F(SocketsTest, BothWaysInCarryTheSameChat) {
    StaticReset::RunAll();  // The real clock makes the backend inside the game work on other threads.
    LocalBackend local("");
    serving::SocketServer server(local.Get(), /*port=*/0);
    auto post = [&](const char* path, std::string token, const char* body) {
        Request request{
            HttpMethod::Post, path, {{"Corvane-Access-Token", token}}, body, serving::HttpServer::SystemClock()};
        return Json::Parse(local.Get().Handle(request).body);
    };
    for (std::string url : {Transport::LOCAL + std::string("/chat"), server.Url() + "/chat"}) {
        std::string token = Text(post("identity/register", "", "")["accessToken"]);
        Json team = post("teams", token, R"({"name":"Tweeters"})")["team"];
        auto socket = Sockets::For(url);
        ASSERT_TRUE(WaitFor(socket->Connect(url, {{"CORVANE-XNDL-CHANNEL-ID", Text(team["teamId"])}}))) << url;
        socket->Send(StartRequest(Text(team["chatToken"]))).Forget();
        auto next = [&] { return Text(Json::Parse(WaitFor(socket->Receive()).value().bytes)["type"]); };
        EXPECT_EQ(next(), "ChatUserList");
        EXPECT_EQ(next(), "ListMessages");
        post(("teams/" + Text(team["teamId"]) + "/leave").c_str(), token, "");
        EXPECT_EQ(next(), "ChatStatusMessage");
        EXPECT_FALSE(WaitFor(socket->Receive()));
    }
    for (auto url : {"ws://example.org/chat", "ws://localhost.example.org", "https://example.org", ""})
        EXPECT_FALSE(Sockets::For(url)) << url;
    EXPECT_TRUE(Sockets::For("wss://example.org/chat"));
}

}  // namespace
}  // namespace game::backend
