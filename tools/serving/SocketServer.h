// SocketServer offers a backend's sockets as WebSockets, to this machine only.
#pragma once
#include <atomic>
#include <map>

#include "engine/net/Orders.h"
#include "serving/HttpServer.h"

struct lws;
struct lws_context;

namespace game::serving {

class SocketServer {
public:
    // Serves on a thread of its own until it is destroyed. Port 0 takes a free one; a port that is in use throws.
    SocketServer(backend::Backend& backend, int port, HttpServer::Clock clock = &HttpServer::SystemClock);
    ~SocketServer();

    std::string Url() const { return "ws://127.0.0.1:" + std::to_string(m_port); }

private:
    struct Peer;

    static int OnLibraryEvent(lws* socket, int event, void* user, void* in, std::size_t length);
    void Open(lws* socket);
    int Take(Peer& peer, std::string_view bytes);
    int Write(Peer& peer);

    backend::Backend& m_backend;
    const HttpServer::Clock m_clock;
    std::map<lws*, std::shared_ptr<Peer>> m_peers;
    Orders m_orders;
    lws_context* m_context = nullptr;
    int m_port = 0;
    std::jthread m_thread, m_ticker;
};

}  // namespace game::serving
