#include "engine/net/Http.h"

#include <fstream>

#include "Support.h"
#include "TestServer.h"
#include "engine/net/Network.h"
#include "engine/net/UrlText.h"

namespace game {
namespace {

class HttpTest : public GameTest {
protected:
    // A busy machine may take long, so only a test of the limit itself sets a short one.
    HttpAnswer Get(const std::string& url, double timeout = HttpRequest().timeout) {
        return WaitFor(Http::Send({.url = url, .timeout = timeout}));
    }

    TestServer m_server, m_other;
};

TEST_F(HttpTest, SendsWhatWasAskedAndReadsTheAnswer) {
    m_server.On("/echo", [](const TestRequest& r) {
        return TestAnswer{.status = 201,
                          .body = r.method + " " + r.query + " " + r.Header("X-Token") + " " +
                                  r.Header("Content-Type") + " " + r.body,
                          .headers = {{"X-Answer", "yes"}}};
    });

    struct Case {
        HttpRequest request;
        std::string body;
    };

    std::string large(3 << 20, 'x');
    for (auto& [request, body] :
         {Case{{.headers = {{"X-Token", "7"}}}, "GET a=1 7  "},
          {{.method = HttpMethod::Post, .headers = {{"Content-Type", "application/json"}}, .body = "{}"},
           "POST a=1  application/json {}"},
          {{.method = HttpMethod::Post}, "POST a=1  application/octet-stream "},
          {{.method = HttpMethod::Put, .body = large}, "PUT a=1  application/octet-stream " + large},
          {{.method = HttpMethod::Delete, .headers = {{"X-Token", "7\r\nX-Other: 8"}}}, "DELETE a=1 7X-Other: 8  "}}) {
        auto sent = request;
        sent.url = m_server.Url("/echo?a=1");
        auto answer = WaitFor(Http::Send(sent));
        EXPECT_TRUE(answer) << answer.problem;
        EXPECT_EQ(answer.status, 201);
        EXPECT_EQ(answer.Header("x-answer"), "yes");
        EXPECT_TRUE(answer.body == body) << answer.body.substr(0, 100);
    }
}

TEST_F(HttpTest, EveryFailureHasAClearOutcome) {
    m_server.On("/slow", [](auto&) { return TestAnswer{.body = "late", .delay = 20}; });
    m_server.On("/cut", [](auto&) { return TestAnswer{.body = std::string(1000, 'x'), .cutAfter = 500}; });
    m_server.On("/down", [](auto&) { return TestAnswer{.status = 503, .body = "later"}; });
    m_server.On("/packed",
                [](auto&) { return TestAnswer{.body = "no gzip", .headers = {{"Content-Encoding", "gzip"}}}; });
    m_server.On("/round", [](auto&) { return TestAnswer{.status = 302, .headers = {{"Location", "/round"}}}; });
    TestServer secure(TestServer::SelfSigned), gone;
    secure.On("/", [](auto&) { return TestAnswer{.body = "secret"}; });
    gone.Stop();
    RawServer garbage("\x01\x02 what?\r\n\r\n"), silent("");

    struct Case {
        std::string url;
        HttpOutcome outcome;
        int status;
        std::string problem;
        double timeout = HttpRequest().timeout;
    };

    for (auto& [url, outcome, status, problem, timeout] :
         {Case{m_server.Url("/slow?token=7"), HttpOutcome::NoConnection, 0, "/slow: Operation timed out", 0.5},
          {m_server.Url("/cut"), HttpOutcome::NoConnection, 0, "500 bytes remaining"},
          {m_server.Url("/down"), HttpOutcome::HttpError, 503, "status 503"},
          {m_server.Url("/none"), HttpOutcome::HttpError, 404, "status 404"},
          {m_server.Url("/packed"), HttpOutcome::BadData, 200, "/packed: "},
          {m_server.Url("/round"), HttpOutcome::HttpError, 302, "status 302"},
          {secure.Url(), HttpOutcome::NoConnection, 0, "certificate"},
          {gone.Url(), HttpOutcome::NoConnection, 0, "onnect"},
          {garbage.Url(), HttpOutcome::BadData, 0, "HTTP"},
          {silent.Url(), HttpOutcome::NoConnection, 0, "mpty reply"},
          {"http://nowhere.invalid/", HttpOutcome::NoConnection, 0, "esolv"},
          {"file:///etc/passwd", HttpOutcome::BadData, 0, "rotocol"}}) {
        auto answer = Get(url, timeout);
        EXPECT_EQ(ToString(answer.outcome), ToString(outcome)) << url;
        EXPECT_EQ(answer.status, status) << url;
        EXPECT_NE(answer.problem.find(problem), std::string::npos) << answer.problem;
    }
    EXPECT_EQ(Get(m_server.Url("/down")).body, "later");
}

TEST_F(HttpTest, SeveralRunAtOnceOverKeptConnections) {
    m_server.On("/port", [](auto& r) { return TestAnswer{.body = std::to_string(r.connection)}; });
    auto first = Get(m_server.Url("/port")).body;
    EXPECT_EQ(Get(m_server.Url("/port")).body, first);

    m_other.On("/", [](auto&) { return TestAnswer{.delay = 20}; });
    auto waiting = Http::Send({.url = m_other.Url()});
    std::vector<Task<HttpAnswer>> all;
    for (int i = 0; i < 20; ++i) all.push_back(Http::Send({.url = m_server.Url("/port")}));
    for (auto& answer : WaitFor(WhenAll(all))) EXPECT_TRUE(answer) << answer.problem;
    EXPECT_FALSE(waiting.IsDone());
}

TEST_F(HttpTest, CancellingAbortsTheRequest) {
    m_server.On("/slow", [](auto&) { return TestAnswer{.delay = 20}; });
    CancelSource source;
    auto task = Http::Send({.url = m_server.Url("/slow")}, source.Token());
    RunFrames(2);
    source.Cancel();
    EXPECT_EQ(task.Status(), TaskStatus::Cancelled);
    EXPECT_EQ(Http::Send({.url = m_server.Url("/slow")}, source.Token()).Status(), TaskStatus::Cancelled);
}

TEST_F(HttpTest, RedirectsKeepTheTokenFromOtherHosts) {
    auto tell = [](const TestRequest& r) {
        return TestAnswer{.body = r.method + " " + r.Header("X-Token") + " " + r.Header("Accept")};
    };
    m_other.On("/there", tell);
    m_server.On("/there", tell);
    m_server.On("/away",
                [&](auto&) { return TestAnswer{.status = 307, .headers = {{"Location", m_other.Url("/there")}}}; });
    m_server.On("/home", [&](auto&) { return TestAnswer{.status = 302, .headers = {{"Location", "/there"}}}; });
    HttpRequest request{
        .method = HttpMethod::Post, .headers = {{"X-Token", "7"}, {"Accept", "text/plain"}}, .body = "b"};
    request.url = m_server.Url("/away");
    EXPECT_EQ(WaitFor(Http::Send(request)).body, "POST  text/plain");
    request.url = m_server.Url("/home");
    EXPECT_EQ(WaitFor(Http::Send(request)).body, "GET 7 text/plain");
}

TEST_F(HttpTest, ADownloadGoesOnWhereItBrokeOff) {
    std::string file, version = "\"1\"", path = Files::CacheFolder() + "/bundles/world";
    for (int i = 0; i < 50000; ++i) file += std::to_string(i);
    int64_t cutAfter = 100000;
    std::vector<std::string> ranges;
    m_server.On("/world", [&](const TestRequest& r) {
        ranges.push_back(r.Header("Range"));
        auto answer = FileAnswer(r, file, version);
        answer.cutAfter = std::exchange(cutAfter, -1);
        return answer;
    });
    auto download = [&] { return WaitFor(Http::Download({.url = m_server.Url("/world")}, path)); };
    EXPECT_EQ(download().outcome, HttpOutcome::NoConnection);
    EXPECT_FALSE(Files::Exists(path));
    EXPECT_TRUE(download());
    EXPECT_EQ(ranges, (std::vector<std::string>{"", "bytes=100000-"}));
    EXPECT_TRUE(Files::Read(path).text == file);

    cutAfter = 100000;  // The version has changed, so nothing of the old one may stay.
    EXPECT_FALSE(download());
    file[0] = 'X';
    version = "\"2\"";
    EXPECT_TRUE(download());
    EXPECT_TRUE(Files::Read(path).text == file);

    file += '!';  // The last byte never comes, and afterwards nothing is left to send.
    cutAfter = static_cast<int64_t>(file.size()) - 1;
    EXPECT_FALSE(download());
    file.pop_back();
    EXPECT_TRUE(download());
    EXPECT_TRUE(Files::Read(path).text == file);
    EXPECT_EQ(Files::List(Files::CacheFolder() + "/bundles").files.size(), 1u);
}

TEST_F(HttpTest, ProgressIsTold) {
    m_server.On("/", [](auto&) { return TestAnswer{.body = std::string(20 << 20, 'x')}; });
    std::vector<double> told;
    WaitFor(Http::Send({.url = m_server.Url()}, {}, [&](HttpProgress p) { told.push_back(p.received); }));
    ASSERT_FALSE(told.empty());
    EXPECT_TRUE(std::is_sorted(told.begin(), told.end()));
    EXPECT_LE(told.back(), 1);
}

TEST_F(HttpTest, TheRoutesTellHowTheDeviceIsConnected) {
    const std::string head = "Iface\tDestination\tGateway \tFlags\n", zero(32, '0');

    struct Case {
        std::string routes, routes6;
        Reachability reach;
    };

    for (auto& [routes, routes6, reach] :
         {Case{head + "wlan0\t00000000\t010200C0\t0003\n", "", Reachability::Local},
          {head + "wwan0\t00000000\t010200C0\t0003\n", "", Reachability::Carrier},
          {head + "docker0\t000011AC\t00000000\t0001\n", "", Reachability::None},
          {head, zero + " 00 " + zero + " 00 " + zero + " 00000400 00000001 00000000 00000003     eth0\n",
           Reachability::Local},
          {head, zero + " 00 " + zero + " 00 " + zero + " ffffffff 00000001 00000000 00200200       lo\n",
           Reachability::None},
          {"", "", Reachability::None}})
        EXPECT_EQ(ToString(Network::ReachOf(routes, routes6)), ToString(reach)) << routes << routes6;
    Network::Pretend(Reachability::Carrier);
    EXPECT_EQ(Network::Reach(), Reachability::Carrier);
}

TEST_F(HttpTest, AnEchoComesBack) {
    EXPECT_FALSE(WaitFor(Network::Ping("no address")));
    auto echo = Network::Ping("127.0.0.1");
    if (echo.IsDone() && !echo.Result()) GTEST_SKIP() << "this machine lets nobody ping";
    EXPECT_TRUE(WaitFor(echo));
}

TEST_F(HttpTest, TextsOfAddresses) {
    EXPECT_EQ(EscapeUrl("c d+\xC3\xA9~/"), "c%20d%2B%C3%A9~%2F");
    EXPECT_EQ(EncodeForm("c d+=%20"), "c+d%2B%3D%2520");
    auto form = DecodeForm("campaign=spring+sale&x=&a=1&a=%32%zz&&promo42");
    EXPECT_EQ(form.Size(), 4u);
    EXPECT_EQ(form.Get("campaign"), "spring sale");
    EXPECT_EQ(form.Get("a"), "1,2%zz");
    EXPECT_EQ(form.Get(""), "promo42");
    EXPECT_EQ(PublicUrl("https://me:secret@host/a@b?token=7#x"), "https://host/a@b");
    EXPECT_EQ(PublicUrl("/local/file"), "/local/file");
}

}  // namespace
}  // namespace game
