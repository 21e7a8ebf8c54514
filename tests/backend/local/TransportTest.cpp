#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include "Support.h"
#include "backend/local/LocalBackend.h"
#include "serving/HttpServer.h"

namespace game::backend {
namespace {

using TransportTest = GameTest;

TEST_F(TransportTest, BothWaysInGiveTheSameAnswers) {
    LocalBackend local("");
    serving::HttpServer server(local.Get(), /*port=*/0);
    for (auto& base : {std::string(Transport::LOCAL), server.Url()}) {
        EXPECT_EQ(WaitFor(Transport::Send({.url = base + "/ping"})).body, "ok");
        auto session =
            WaitFor(Transport::Send({.method = HttpMethod::Post, .url = base + "/identity/register", .body = "{}"}));
        HttpRequest login{.method = HttpMethod::Post, .url = base + "/login", .body = "{}"};
        auto refused = WaitFor(Transport::Send(login));
        EXPECT_EQ(refused.outcome, HttpOutcome::HttpError);
        EXPECT_EQ(refused.status, 401);
        login.headers = {{"corvane-access-token", std::string(Json::Parse(session.body)["accessToken"].AsText())}};
        EXPECT_TRUE(Json::Parse(WaitFor(Transport::Send(login)).body)["inventory"]);
    }
}

// Opens connections that send the start of a request and nothing more.
class StalledConnections {
public:
    StalledConnections(int port, int count) {
        sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(static_cast<uint16_t>(port))};
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        for (int i = 0; i < count; ++i) {
            int socket = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
            m_sockets.push_back(socket);
            EXPECT_EQ(::connect(socket, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
            EXPECT_GT(::send(socket, "GET /", 5, 0), 0);
        }
    }

    ~StalledConnections() {
        for (int socket : m_sockets) ::close(socket);
    }

private:
    std::vector<int> m_sockets;
};

#if !__has_feature(thread_sanitizer)  // It starts threads so slowly that 400 of them take longer than the limit below.
TEST_F(TransportTest, NobodyElseWaitsForSlowConnections) {
    StaticReset::RunAll();
    LocalBackend local("");
    serving::HttpServer server(local.Get(), /*port=*/0);
    auto url = server.Url();
    for (int count : {50, 450, 900}) {
        StalledConnections stalled(std::stoi(url.substr(url.rfind(':') + 1)), count);
        EXPECT_EQ(WaitFor(Transport::Send({.url = url + "/ping", .timeout = 5})).body, "ok") << count;
    }
}
#endif

TEST_F(TransportTest, ABodyThatCouldGrowWithoutLimitIsRefused) {
    LocalBackend local("");
    serving::HttpServer server(local.Get(), /*port=*/0);
    for (HttpHeader header : {HttpHeader{"Content-Encoding", "gzip"}, {"Transfer-Encoding", "chunked"}}) {
        HttpRequest request{.method = HttpMethod::Post, .url = server.Url() + "/identity/register", .body = "{}"};
        request.headers = {header};
        EXPECT_EQ(WaitFor(Transport::Send(request)).status, 415) << header.name;
    }
}

TEST_F(TransportTest, WhoAsksForManyPartsOfAnAnswerGetsItOnce) {
    LocalBackend local("");
    serving::HttpServer server(local.Get(), /*port=*/0);
    std::string ranges = "bytes=0-";
    while (ranges.size() < 8000) ranges += ",0-";
    auto answer = WaitFor(Transport::Send({.url = server.Url() + "/ping", .headers = {{"Range", ranges}}}));
    EXPECT_EQ(answer.body, "ok");
}

TEST_F(TransportTest, WithTheRealClockTheBackendAnswersFromAnotherThread) {
    StaticReset::RunAll();
    LocalBackend local(Files::UserFolder() + "/server");
    EXPECT_EQ(WaitFor(Transport::Send({.url = Transport::ServerUrl() + "/ping"})).body, "ok");
    auto framesUntilTheAnswer = WaitFor(game::Run([](Async) -> Task<int64_t> {
        co_await NextFrame();  // Tasks go on before the frame takes what other threads have posted.
        auto frame = Time::Frame();
        auto sending = Transport::Send({.url = Transport::ServerUrl() + "/ping"});
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        co_await Settled(sending);
        co_return Time::Frame() - frame;
    }));
    EXPECT_GT(framesUntilTheAnswer, 0);
}

TEST_F(TransportTest, ARequestEndsWithItsCancellationOrWithTheGame) {
    StaticReset::RunAll();
    LocalBackend local("");
    CancelSource impatient;
    HttpRequest ping{.url = Transport::ServerUrl() + "/ping", .timeout = 0};
    auto cancelled = Transport::Send(ping, impatient.Token()), left = Transport::Send(ping);
    impatient.Cancel();
    EXPECT_EQ(cancelled.Status(), TaskStatus::Cancelled);
    StaticReset::RunAll();
    EXPECT_EQ(left.Status(), TaskStatus::Cancelled);
}

TEST_F(TransportTest, AServerThatCannotStartMeansNoConnection) {
    StaticReset::RunAll();
    ASSERT_TRUE(Files::Write(Files::UserFolder() + "/server", "This is no folder."));
    LocalBackend local(Files::UserFolder() + "/server");
    EXPECT_EQ(WaitFor(Transport::Send({.url = Transport::ServerUrl() + "/ping"})).outcome, HttpOutcome::NoConnection);
    ExpectError("the game stays offline");
}

TEST_F(TransportTest, ASlowAnswerTimesOutByTheGamesClock) {
    LocalBackend local("");
    Transport::SetFilter([](HttpRequest request, CancelToken ct) {
        return game::Run([=](Async) -> Task<HttpAnswer> {
            co_await DelayReal(2, ct);
            co_return co_await Transport::SendUnfiltered(request, ct);
        });
    });
    CancelSource impatient;
    auto url = Transport::ServerUrl() + "/ping";
    auto late = Transport::Send({.url = url, .timeout = 1}), patient = Transport::Send({.url = url, .timeout = 3});
    auto cancelled = Transport::Send({.url = url}, impatient.Token());
    RunFrames(45);
    EXPECT_FALSE(late.IsDone());
    impatient.Cancel();
    RunFrames(70);
    EXPECT_EQ(late.Result().outcome, HttpOutcome::NoConnection);
    EXPECT_EQ(patient.Result().body, "ok");
    EXPECT_EQ(cancelled.Status(), TaskStatus::Cancelled);
}

TEST_F(TransportTest, PlainHttpGoesOnlyToThisMachine) {
    for (auto url : {"http://127.0.0.1:8460/a", "http://localhost", "http://[::1]:80?a", "https://example.org"})
        EXPECT_TRUE(Transport::Accepts(url)) << url;
    for (auto url :
         {"http://example.org", "http://localhost.example.org", "http://localhost:80@example.org", "file:///a", ""})
        EXPECT_FALSE(Transport::Accepts(url)) << url;
}

}  // namespace
}  // namespace game::backend
