/*
 * Tests the WebSocket client against real servers on this machine. Most tests set handlers on
 * m_server, start it, connect, and wait for tasks on the test's thread while the handlers run on
 * the server's. What a handler writes is therefore read after something that must follow it, or
 * kept in an atomic.
 */
#include "engine/net/WebSocket.h"

#include "Support.h"
#include "TestServer.h"
#include "TestSocketServer.h"

namespace game {
namespace {

class WebSocketTest : public GameTest {
protected:
    // Needs a started server. A failed connection is noted, but the socket is still returned.
    Ref<WebSocket> Connected() {
        auto socket = New<WebSocket>();
        EXPECT_TRUE(WaitFor(socket->Connect(m_server.Url()))) << socket->Problem();
        return socket;
    }

    TestSocketServer m_server;
};

TEST_F(WebSocketTest, MessagesOfAnySizeGoBothWaysInOrder) {
    std::string channel;
    m_server.onConnect = [&](TestPeer& p) {
        channel = p.Header("X-Channel");
        // This is queued before the handshake is over, so it must come first, ahead of the echoes.
        p.Send({"hello"});
        return true;
    };
    m_server.onMessage = [](TestPeer& p, const SocketMessage& m) { p.Send(m); };
    m_server.Start();
    auto socket = New<WebSocket>();
    ASSERT_TRUE(WaitFor(socket->Connect(m_server.Url(), {{"X-Channel", "team 7"}}))) << socket->Problem();
    EXPECT_EQ(socket->State(), SocketState::Open);
    EXPECT_EQ(channel, "team 7");
    // The length 2 is given because the text would otherwise end at its zero byte. The byte FF is
    // not valid UTF-8, so this one goes as binary.
    std::string large(200000, 'x'), bytes("\0\xFF", 2);
    // Neither send is awaited, so both are under way together. The echoes show that their order
    // holds.
    auto first = socket->Send(large), second = socket->Send(bytes, false);
    EXPECT_EQ(WaitFor(socket->Receive())->bytes, "hello");
    EXPECT_TRUE(WaitFor(socket->Receive())->bytes == large);
    auto last = WaitFor(socket->Receive());
    EXPECT_TRUE(last->bytes == bytes && !last->isText);
    EXPECT_TRUE(first.Result() && second.Result());
}

TEST_F(WebSocketTest, EitherSideClosesWithItsReason) {
    std::atomic<int> heard = 0;
    m_server.onClose = [&](int code, std::string reason) { heard = reason == "not a user list" ? code : -1; };
    m_server.Start();
    auto socket = Connected();
    socket->Send("last words").Forget();
    WaitFor(socket->Close(1008, "not a user list"));
    EXPECT_EQ(socket->State(), SocketState::Closed);
    // The handler runs on the server's thread and may be later than the client's close. This waits
    // for at most 6000 * 10 ms, a minute.
    for (int i = 0; i < 6000 && heard == 0; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_EQ(heard, 1008);
    EXPECT_FALSE(WaitFor(socket->Send("too late")));

    socket = Connected();
    // This wait begins before there is a message. The text sent before the close must still reach
    // it, and the next wait ends empty.
    auto next = socket->Receive();
    m_server.ForEach([](TestPeer& p) {
        p.Send({"bye"});
        p.Close(4001, "maintenance");
    });
    EXPECT_EQ(WaitFor(next)->bytes, "bye");
    EXPECT_FALSE(WaitFor(socket->Receive()));
    EXPECT_EQ(socket->CloseCode(), 4001);
    EXPECT_EQ(socket->CloseReason(), "maintenance");
}

TEST_F(WebSocketTest, FailedConnectionsSayWhy) {
    m_server.onConnect = [](auto&) { return false; };
    m_server.Start();
    TestServer secure(TestServer::SelfSigned), gone;
    gone.Stop();
    auto web = [](std::string url) { return "ws" + url.substr(4); };
    // In order: a refused handshake, a certificate nobody vouches for, a port that refuses, a
    // wrong scheme and no address at all.
    for (auto url :
         {m_server.Url(), web(secure.Url()), web(gone.Url()), std::string("http://127.0.0.1"), std::string()}) {
        auto socket = New<WebSocket>();
        EXPECT_FALSE(WaitFor(socket->Connect(url))) << url;
        EXPECT_EQ(socket->State(), SocketState::Closed);
        EXPECT_EQ(socket->CloseCode(), WebSocket::LOST);
        EXPECT_TRUE(socket->Problem().starts_with(url + ": ")) << socket->Problem();
    }
}

TEST_F(WebSocketTest, ASilentConnectionIsGivenUp) {
    m_server.Start();
    // Both get the same setting, but the server of the first keeps running. So it is the freeze
    // that ends the second, and not the time alone.
    auto alive = New<WebSocket>(1), silent = New<WebSocket>(1);
    ASSERT_TRUE(WaitFor(alive->Connect(m_server.Url())));
    TestSocketServer other;
    other.Start();
    ASSERT_TRUE(WaitFor(silent->Connect(other.Url())));
    other.Freeze();
    EXPECT_FALSE(WaitFor(silent->Receive()));
    EXPECT_EQ(silent->CloseCode(), WebSocket::LOST);
    EXPECT_EQ(alive->State(), SocketState::Open);
}

TEST_F(WebSocketTest, WaitsCanBeCancelledAndLettingGoDropsTheConnection) {
    m_server.Start();
    CancelSource source;
    auto socket = Connected();
    auto cancelled = socket->Receive(source.Token());
    source.Cancel();
    EXPECT_EQ(cancelled.Status(), TaskStatus::Cancelled);
    // The cancelled wait must not swallow this message. The next one gets it.
    m_server.ForEach([](TestPeer& p) { p.Send({"for the next"}); });
    EXPECT_EQ(WaitFor(socket->Receive())->bytes, "for the next");
    EXPECT_EQ(m_server.PeerCount(), 1);
    // This drops the test's reference without a Close. The server must still notice that its
    // client is gone.
    socket = nullptr;
    WaitFor(WaitUntil([&] { return m_server.PeerCount() == 0; }));
}

}  // namespace
}  // namespace game
