// SocketThread serves all sockets through libwebsockets. The game uses it through WebSocket.
#pragma once
#include <map>
#include <memory>
#include <thread>

#include "engine/net/Orders.h"
#include "engine/net/WebSocket.h"

struct lws;
struct lws_context;

namespace game {

struct SocketEnd {
    int code = WebSocket::LOST;
    std::string reason{}, problem{};
};

struct SocketNotices {  // These are called on the main thread with the id of the socket.
    void (*onOpened)(int id);
    void (*onSent)(int id);  // The oldest queued message has been sent.
    void (*onMessage)(int id, SocketMessage message);
    void (*onEnded)(int id, SocketEnd end);  // It is called once for every socket, as its last callback.
};

class SocketThread {
public:
    explicit SocketThread(SocketNotices notices);
    ~SocketThread();
    void Connect(int id, std::string url, std::vector<HttpHeader> headers, int pingAfter);
    void Send(int id, SocketMessage message);
    void Close(int id, int code, std::string reason);  // Closes after all queued messages have been sent.
    void Drop(int id);

private:
    struct Connection;
    void Order(std::function<void()> order);
    void Order(int id, std::function<void(Connection&)> order);  // Does nothing if the socket has ended.
    void Open(Connection& connection);
    int OnEvent(Connection& connection, int event, void* in, std::size_t length);
    int AddHeaders(Connection& connection, char** at, std::size_t room);
    int Take(Connection& connection, std::string_view bytes);
    int Write(Connection& connection);
    void End(Connection& connection, std::string problem);
    static int OnLibraryEvent(lws* socket, int event, void* user, void* in, std::size_t length);

    const SocketNotices m_notices;
    std::map<int, std::unique_ptr<Connection>> m_connections;
    bool m_end = false;
    Orders m_orders;
    lws_context* m_context;
    std::thread m_thread;
};

}  // namespace game
