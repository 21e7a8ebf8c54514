// What other players write is only ever text, on every screen that shows it, even if the server lets anything through.
#include "Kinds.h"
#include "engine/net/Socket.h"
#include "engine/net/Transport.h"
#include "engine/text/RichText.h"
#include "journeys/ChatJourney.h"

namespace game {
namespace {

constexpr const char* MARK = "Zq";  // It begins every planted text.

struct Attack {
    std::string title;
    std::string name, text;  // They are written as in JSON. The server limits a name to 24 letters and a text to 150.
    std::string shown{};     // If it is given, it must be readable wherever the name or the text is.
    bool isAllowed = false;  // Whether the real server lets it through. The screen check must pass then.
};

void PrintTo(const Attack& attack, std::ostream* out) { *out << attack.title; }

std::string Repeated(const std::string& part, int count) { return count == 0 ? "" : part + Repeated(part, count - 1); }

// Replaces the names and texts in a JSON text.
std::string Plant(std::string json, const Attack& attack) {
    for (std::string member : {"name", "nick", "senderName", "teamName", "description", "message"}) {
        std::string start = "\"" + member + "\":\"";
        auto& planted = member == "description" || member == "message" ? attack.text : attack.name;
        for (auto at = json.find(start); at != json.npos; at = json.find(start, at)) {
            at += start.size();
            json.replace(at, json.find('"', at) - at, MARK + planted);
        }
    }
    return json;
}

class PlantingSocket : public ISocket {
public:
    PlantingSocket(Ref<ISocket> socket, Attack attack) : m_socket(std::move(socket)), m_attack(std::move(attack)) {}

    Task<bool> Connect(std::string url, std::vector<HttpHeader> headers, CancelToken ct) override {
        return m_socket->Connect(url, headers, ct);
    }

    Task<bool> Send(std::string message, bool isText) override { return m_socket->Send(message, isText); }

    Task<std::optional<SocketMessage>> Receive(CancelToken ct) override {
        auto message = co_await m_socket->Receive(ct);
        if (message) message->bytes = Plant(message->bytes, m_attack);
        co_return message;
    }

    Task<> Close(int code, std::string reason) override { return m_socket->Close(code, reason); }

    SocketState State() const override { return m_socket->State(); }

private:
    Ref<ISocket> m_socket;
    Attack m_attack;
};

Task<HttpAnswer> SendAndPlant(HttpRequest request, Attack attack, CancelToken ct) {
    auto answer = co_await Transport::SendUnfiltered(std::move(request), ct);
    answer.body = Plant(answer.body, attack);
    co_return answer;
}

class ForeignText : public WithChat<Journey>, public testing::WithParamInterface<Attack> {
protected:
    void SetUp() override { Settings().checkScreens = GetParam().isAllowed; }

    void StartPlanting() {
        Transport::SetFilter([](HttpRequest request, CancelToken ct) { return SendAndPlant(request, GetParam(), ct); });
        Sockets::SetFilter([](Ref<ISocket> socket, auto&) { return New<PlantingSocket>(socket, GetParam()); });
    }

    void Look(const std::string& screen) {
        Wait(0.8);
        int seen = 0;
        for (auto& label : View::Labels()) {
            if (label->Text().find(MARK) == std::string::npos) continue;
            ++seen;
            auto where = screen + ": " + View::NameOf(*label->Owner());
            auto shown = View::TextOf(*label);
            if (auto joiner = shown.find("\u2060"); joiner != shown.npos) shown.erase(joiner, 3);  // Nobody sees it.
            EXPECT_NE(shown.find(GetParam().shown), std::string::npos) << where;
            Vec2 excess = label->TextBounds().Size() - label->Owner()->Rect().Size();
            EXPECT_LT(std::max(excess.x, excess.y), label->ShownSize() / 2) << where;
        }
        EXPECT_GT(seen, 0) << screen << "\n" << View::Describe();
    }

    void LookAtPopup(const std::string& control, const std::string& popup) {
        Tap(control);
        WaitForPopup(popup);
        Look(popup);
        PressBack();
        WaitForNoPopup();
    }
};

TEST_P(ForeignText, BreaksNoScreen) {
    NeedKinds("teamchest");
    Settings().events = "teamchest";
    ComeHome();
    StartPlanting();

    Tap("LeaderboardTab");
    Look("the best players");
    Tap("TeamsTab");
    Look("the best teams");
    Tap("Navigation/TeamTab");
    Tap("FindTeam");
    Look("the recommended teams");
    LookAtPopup("TeamBlock/Info", "TeamInfoPopup");
    JoinMadeUpTeam();
    Look("the own team");
    LookAtPopup("Members/MemberRow", "PlayerProfilePopup");
    Tap("Members/MemberRow");
    LookAtPopup("PlayerProfilePopup/Report", "ReportPlayerPopup");

    Tap("ChatTab");
    Command({"fill-chat", Teams()->OwnTeam->members.at(0)->playerTag, "1"});
    Look("the chat");
    Tap("OtherText/Bubble");
    LookAtPopup("TeamMiniPopup/Report", "ConfirmationPopup");
    Tap("OtherText/Bubble");
    Tap("TeamMiniPopup/Block");
    Look("the notice of a blocked player");

    Command({"send-life", PlayerTag(), "Ada"});
    Tap("Navigation/HomeTab");
    Sync();
    Tap("TeamEventStartPopup/Confirm");
    LookAtPopup("FtueTapCatcher", "ReceivedLivesPopup");
}

TEST_P(ForeignText, BreaksNoScreenOfALeaderOrOfAnEvent) {
    NeedKinds("teamchest,arena");
    Settings().events = "teamchest,arena";
    Begin({.level = 24, .items = {{"HardCoin", 500}}, .atHome = true});
    Command({"schedule", "arena", R"({"record":{"requiredSagaLevel":4}})"});
    GoHome();
    Teams()->CreateTeam(FromJson<records::Team>(R"({"name":"Wrens","type":"request"})"), {});
    WaitUntil("the team is founded", [this] { return Teams()->HasTeam(); });
    Command({"send-applicant", PlayerTag(), "Ada"});
    StartPlanting();
    Sync();
    GoHome();

    OpenChat();
    Tap("Requests");
    WaitForPopup("JoinRequestPopup");
    Look("the requests to join");
    Tap("JoinRequestPopup/Accept");
    WaitForText("Welcome to the team!");
    PressBack();
    Tap("Navigation/HomeTab");

    WinAndGoHome();
    Tap("ZodidozUvovo_EventBadge/Badge");
    WaitForPopup("ArenaPopup");
    Look("the arena");
    GoHome();
    LookAtPopup("TeamLevel_EventBadge/Badge", "EventLeaderboardPopup");
}

INSTANTIATE_TEST_SUITE_P(
    Attacks, ForeignText,
    testing::Values(Attack{"Markup", "<b>{0}<size=99>", "<b>{0}<size=99>{name}<sprite=x>", "<b>{0}"},
                    Attack{"Controls", Repeated("\\n", 18) + "\\t\\u202Ea\\uFFFD",
                           Repeated("a\\n\\u0000\\r\\u001B", 29)},
                    Attack{"Width", Repeated("Ǆ", 22), Repeated("Ǆ", 148), "", /*isAllowed=*/true}),
    testing::PrintToStringParamName());

}  // namespace
}  // namespace game
