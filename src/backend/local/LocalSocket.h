// LocalSocket connects the game to the backend inside it, without a real socket.
#pragma once
#include <future>

#include "engine/net/Socket.h"

namespace game::backend {

class Backend;

class LocalSocket : public ISocket {
public:
    explicit LocalSocket(std::shared_future<std::shared_ptr<Backend>> backend);
    ~LocalSocket() override;

    Task<bool> Connect(std::string url, std::vector<HttpHeader> headers, CancelToken ct) override;
    Task<bool> Send(std::string message, bool isText) override;
    Task<std::optional<SocketMessage>> Receive(CancelToken ct) override;
    Task<> Close(int code, std::string reason) override;
    SocketState State() const override;

    struct Line;  // It lasts until the backend has been told of the end.

private:
    Ref<Line> m_line;
};

}  // namespace game::backend
