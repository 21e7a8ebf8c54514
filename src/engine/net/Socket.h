// A socket is a lasting connection to a server. The address decides whether it stays in this process.
//   auto socket = Sockets::For(url);
//   if (!co_await socket->Connect(url, {{"X-Channel", team}})) co_return;
//   while (auto message = co_await socket->Receive()) Take(message->bytes);
// One object is one connection: to connect again, make another. Releasing it drops the connection.
#pragma once
#include <optional>

#include "engine/core/Enum.h"
#include "engine/net/Http.h"

namespace game {

ENUM(SocketState, None, Connecting, Open, Closing, Closed);

struct SocketMessage {
    std::string bytes{};
    bool isText = true;
};

class ISocket : public Object {
public:
    static constexpr int NORMAL = 1000, LOST = 1006, POLICY_VIOLATION = 1008;  // These are close codes.

    // Returns true if the connection is open.
    virtual Task<bool> Connect(std::string url, std::vector<HttpHeader> headers = {}, CancelToken ct = {}) = 0;
    virtual Task<bool> Send(std::string message, bool isText = true) = 0;  // Returns true once it has been sent.
    // Returns nothing once the connection has ended and all of its messages were taken.
    virtual Task<std::optional<SocketMessage>> Receive(CancelToken ct = {}) = 0;
    // Closes after the queued messages. The task ends with the connection.
    virtual Task<> Close(int code = NORMAL, std::string reason = "") = 0;
    virtual SocketState State() const = 0;
};

class Sockets {
public:
    using Maker = std::function<Ref<ISocket>()>;
    using Filter = std::function<Ref<ISocket>(Ref<ISocket>, const std::string& url)>;

    // Returns null for an address that is neither inside this process, nor wss, nor plain ws to this machine.
    static Ref<ISocket> For(const std::string& url);

    static void SetLocal(Maker maker);     // Its owner sets null before it ends.
    static void SetFilter(Filter filter);  // A test's filter receives every new socket, and may wrap or replace it.
};

}  // namespace game
