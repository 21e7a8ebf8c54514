// HttpServer offers a backend over HTTP, to this machine only.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <thread>

namespace game::backend {
class Backend;
}

namespace game::serving {

class HttpServer {
public:
    using Clock = std::function<int64_t()>;  // Milliseconds since 1970. Several threads call it.

    static int64_t SystemClock();

    // Serves on threads of its own until it is destroyed. Port 0 takes a free one; a port that is in use throws.
    HttpServer(backend::Backend& backend, int port, Clock clock = &SystemClock);
    ~HttpServer();

    std::string Url() const { return "http://127.0.0.1:" + std::to_string(m_port); }

private:
    class Server;

    std::unique_ptr<Server> m_server;
    int m_port;
    std::thread m_thread;
};

}  // namespace game::serving
