// WebSocket is a socket over the network. It runs on a thread of its own; the frame never waits for it.
#pragma once
#include "engine/net/Socket.h"

namespace game {

class WebSocket : public ISocket {
public:
    // After pingAfter seconds of silence the connection is pinged. After as long again it is given up.
    explicit WebSocket(int pingAfter = 20);
    ~WebSocket() override;

    Task<bool> Connect(std::string url, std::vector<HttpHeader> headers = {}, CancelToken ct = {}) override;
    Task<bool> Send(std::string message, bool isText = true) override;
    Task<std::optional<SocketMessage>> Receive(CancelToken ct = {}) override;
    Task<> Close(int code = NORMAL, std::string reason = "") override;
    SocketState State() const override;

    // Returns the code of the side that closed the connection, or LOST if there was none.
    int CloseCode() const;
    const std::string& CloseReason() const;
    const std::string& Problem() const;  // Describes a failure for the log.

    struct Line;  // The main thread's side of the connection. It lasts until the other thread's side has ended too.

private:
    Ref<Line> m_line;
};

}  // namespace game
