#include "serving/HttpServer.h"

#include <httplib.h>

#include "backend/core/Backend.h"

namespace game::serving {

constexpr const char* LOOPBACK = "127.0.0.1";

int64_t HttpServer::SystemClock() {
    auto now = std::chrono::system_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
}

static httplib::Server::Handler Forward(backend::Backend& backend, HttpMethod method, HttpServer::Clock clock) {
    return [&backend, method, clock](const httplib::Request& in, httplib::Response& out) {
        backend::Request request{.method = method, .target = in.target, .body = in.body, .now = clock()};
        for (auto& [name, value] : in.headers) request.headers.push_back({name, value});
        auto answer = backend.Handle(request);
        out.status = answer.status;
        for (auto& [name, value] : answer.headers) out.set_header(name, value);
        out.set_content(answer.body, "application/json");
    };
}

HttpServer::HttpServer(backend::Backend& backend, int port, Clock clock)
    : m_server(std::make_unique<httplib::Server>()), m_port(port) {
    m_server->Get(".*", Forward(backend, HttpMethod::Get, clock));
    m_server->Post(".*", Forward(backend, HttpMethod::Post, clock));
    m_server->Put(".*", Forward(backend, HttpMethod::Put, clock));
    m_server->Delete(".*", Forward(backend, HttpMethod::Delete, clock));
    m_server->set_payload_max_length(backend::Backend::MOST_BODY_BYTES);
    m_server->set_keep_alive_max_count(1);  // An idle connection would hold one of the few threads, and delay the end.
    m_server->set_tcp_nodelay(true);
    // The library's own options would let a second server share the port.
    m_server->set_socket_options([](int socket) {
        int yes = 1;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof(yes));
    });
    if (port == 0) m_port = m_server->bind_to_any_port(LOOPBACK);
    if (m_port < 0 || (port != 0 && !m_server->bind_to_port(LOOPBACK, port)))
        throw Error("The port " + std::to_string(port) + " is not free.");
    m_thread = std::thread([this] { m_server->listen_after_bind(); });
    while (!m_server->is_running()) std::this_thread::yield();  // Before that, a stop would be ignored.
}

HttpServer::~HttpServer() {
    m_server->stop();
    m_thread.join();
}

}  // namespace game::serving
