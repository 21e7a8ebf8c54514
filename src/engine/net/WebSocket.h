// A lasting connection over which both sides send messages.
// It runs on a thread of its own; the frame never waits for it.
//   auto socket = New<WebSocket>();
//   if (!co_await socket->Connect(url, {{"X-Channel", team}})) co_return LogWarning(socket->Problem());
//   socket->Send(json).Forget();
//   while (auto message = co_await socket->Receive()) Take(message->bytes);      // nothing: the connection has ended
// One object is one connection: to connect again, make another. Letting go of it drops the connection.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Enum.h"
#include "engine/core/Task.h"
#include "engine/net/Http.h"

namespace game {

ENUM(SocketState, None, Connecting, Open, Closing, Closed);

struct SocketMessage {
    std::string bytes{};
    bool isText = true;
};

class WebSocket : public Object {
public:
    // After pingAfter seconds of silence the connection is pinged. After as long again it is given up.
    explicit WebSocket(int pingAfter = 20);
    ~WebSocket() override;

    // Gives true if the connection is open.
    Task<bool> Connect(std::string url, std::vector<HttpHeader> headers = {}, CancelToken ct = {});
    Task<bool> Send(std::string message, bool isText = true);  // Gives true once the message has been sent.
    Task<std::optional<SocketMessage>> Receive(CancelToken ct = {});
    // Closes after the queued messages. The task ends with the connection.
    Task<> Close(int code = NORMAL, std::string reason = "");

    SocketState State() const;
    // Returns the code of the side that closed the connection, or LOST if there was none.
    int CloseCode() const;
    const std::string& CloseReason() const;
    const std::string& Problem() const;  // Describes a failure for the log.

    static constexpr int NORMAL = 1000, LOST = 1006;

    struct Line;  // The main thread's side of the connection. It lasts until the other thread's side has ended too.

private:
    Ref<Line> m_line;
};

}  // namespace game
