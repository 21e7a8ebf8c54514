// A server of lasting connections on this machine, for tests. Set the handlers first; they run on the server's thread.
//   TestSocketServer server;
//   server.onMessage = [](TestPeer& p, const SocketMessage& m) { p.Send(m); };       // says back what it hears
//   server.Start();
#pragma once
#include <atomic>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <thread>

#include "engine/net/Orders.h"
#include "engine/net/WebSocket.h"

struct lws;
struct lws_context;

namespace game {

class TestPeer {  // One client.
public:
    void Send(SocketMessage message);
    void Close(int code, const std::string& reason);  // It comes after what was sent before.
    std::string Header(std::string name) const;       // It can be called inside onConnect.

private:
    friend class TestSocketServer;
    int Write();
    lws* m_socket = nullptr;
    std::deque<SocketMessage> m_sending;
    SocketMessage m_receiving;
    int m_closeCode = 0;
    std::string m_closeReason;
};

class TestSocketServer {
public:
    ~TestSocketServer();
    std::function<bool(TestPeer&)> onConnect = [](auto&) { return true; };  // False refuses the handshake.
    std::function<void(TestPeer&, const SocketMessage&)> onMessage = [](auto&, auto&) {};
    std::function<void(int code, std::string reason)> onClose = [](int, auto) {};  // The client closes.
    void Start();
    std::string Url() const;

    int PeerCount() const { return m_peerCount; }

    void ForEach(std::function<void(TestPeer&)> order);  // The order runs soon, on its thread.
    void Freeze();                                       // It keeps its connections, but no longer reads or sends.

private:
    int OnEvent(lws* socket, int event, void* in, std::size_t length);
    static int OnLibraryEvent(lws* socket, int event, void* user, void* in, std::size_t length);
    lws_context* m_context = nullptr;
    std::map<lws*, std::unique_ptr<TestPeer>> m_peers;
    Orders m_orders;
    std::atomic<int> m_peerCount = 0;
    std::atomic<bool> m_end = false;
    int m_port = 0;
    std::thread m_thread;
};

}  // namespace game
