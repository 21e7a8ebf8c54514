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
    // A connection that is silent for pingAfter seconds is asked for a sign of life, and given up after as long again.
    explicit WebSocket(int pingAfter = 20);
    ~WebSocket() override;

    Task<bool> Connect(std::string url, std::vector<HttpHeader> headers = {}, CancelToken ct = {});  // true: it is open
    Task<bool> Send(std::string message, bool isText = true);  // true once it is on its way
    Task<std::optional<SocketMessage>> Receive(CancelToken ct = {});
    Task<> Close(int code = NORMAL, std::string reason = "");  // after what was sent before; ends with the connection

    SocketState State() const;
    // Why it ended: what the side that closed it said, or LOST without a word.
    int CloseCode() const;
    const std::string& CloseReason() const;
    const std::string& Problem() const;  // for the log

    static constexpr int NORMAL = 1000, LOST = 1006;

    struct Line;  // the main thread's side of the connection, which lasts until the other side has ended, too

private:
    Ref<Line> m_line;
};

}  // namespace game
