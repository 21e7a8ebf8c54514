#include "engine/net/SocketThread.h"

#include <libwebsockets.h>

#include <deque>

#include "engine/core/Game.h"
#include "engine/net/UrlText.h"

namespace game {

constexpr std::size_t MOST_BYTES = std::size_t(64) << 20;  // A larger message would only fill the memory.
constexpr int NO_CODE = 1005;                              // The other side gave no code when it closed.
constexpr int REFUSE = -1;                                 // The library then closes the connection.

struct SocketThread::Connection {
    SocketThread& thread;
    int id;
    std::string url;
    std::vector<HttpHeader> headers;
    lws_retry_bo_t idle{};
    lws* socket = nullptr;
    std::deque<SocketMessage> sending{};
    SocketMessage receiving{};
    SocketEnd end{};
    bool closes = false;
};

SocketThread::SocketThread(SocketNotices notices) : m_notices(notices) {
    static const lws_protocols PROTOCOLS[] = {
        {"game", reinterpret_cast<lws_callback_function*>(&OnLibraryEvent), 0, 0, 0, nullptr, 0}, {}};
    lws_set_log_level(0, nullptr);  // Errors are reported by the callbacks, so the library logs nothing.
    lws_context_creation_info info{};
    info.port = CONTEXT_PORT_NO_LISTEN;
    info.protocols = PROTOCOLS;
    info.options = LWS_SERVER_OPTION_DO_SSL_GLOBAL_INIT;
    info.gid = info.uid = -1;
    m_context = lws_create_context(&info);
    if (!m_context) throw Error("the socket library does not start");
    m_thread = std::thread([this] {
        for (;;) {
            m_orders.Run();
            if (m_end) return;
            lws_service(m_context, 0);  // A new order also ends the wait.
        }
    });
}

SocketThread::~SocketThread() {
    Order([this] { m_end = true; });
    m_thread.join();
    lws_context_destroy(m_context);
}

void SocketThread::Order(std::function<void()> order) {
    m_orders.Add(std::move(order));
    lws_cancel_service(m_context);
}

void SocketThread::Order(int id, std::function<void(Connection&)> order) {
    Order([this, id, order = std::move(order)] {
        if (auto it = m_connections.find(id); it != m_connections.end()) order(*it->second);
    });
}

void SocketThread::Connect(int id, std::string url, std::vector<HttpHeader> headers, int pingAfter) {
    Order([=, this] {
        auto& connection = m_connections[id];
        connection.reset(new Connection{*this, id, url, headers});
        connection->idle.secs_since_valid_ping = static_cast<uint16_t>(pingAfter);
        connection->idle.secs_since_valid_hangup = static_cast<uint16_t>(2 * pingAfter);
        Open(*connection);
    });
}

void SocketThread::Send(int id, SocketMessage message) {
    Order(id, [message = std::move(message)](Connection& c) {
        c.sending.push_back(message);
        lws_callback_on_writable(c.socket);
    });
}

void SocketThread::Close(int id, int code, std::string reason) {
    Order(id, [code, reason](Connection& c) {
        c.closes = true;
        c.end = {code, reason, ""};
        lws_callback_on_writable(c.socket);
    });
}

void SocketThread::Drop(int id) {
    Order(id, [](Connection& c) { lws_set_timeout(c.socket, PENDING_TIMEOUT_USER_OK, LWS_TO_KILL_ASYNC); });
}

void SocketThread::Open(Connection& connection) {
    const char *scheme = "", *host = "", *path = "";
    int port = 0;
    auto url = connection.url;  // The library cuts this copy into its parts.
    if (lws_parse_uri(url.data(), &scheme, &host, &port, &path) != 0) scheme = "";
    bool secure = std::string_view(scheme) == "wss";
    if (!secure && std::string_view(scheme) != "ws") return End(connection, "no address of a socket");
    auto fullPath = *path == '/' ? path : std::string("/") + path;
    auto hostAndPort = std::string(host) + ":" + std::to_string(port);
    lws_client_connect_info info{};
    info.context = m_context;
    info.address = host;
    info.port = port;
    info.path = fullPath.c_str();
    info.host = port == (secure ? 443 : 80) ? host : hostAndPort.c_str();
    info.origin = host;
    info.ssl_connection = secure ? LCCSCF_USE_SSL : 0;  // The flag turns on all checks of the certificate.
    info.alpn = "http/1.1";
    info.local_protocol_name = "game";
    info.retry_and_idle_policy = &connection.idle;
    info.opaque_user_data = &connection;
    int id = connection.id;
    auto* socket = lws_client_connect_via_info(&info);
    if (!m_connections.count(id)) return;  // The connection failed at once, and the failure has been reported.
    connection.socket = socket;
    if (!socket) End(connection, "no connection");
}

int SocketThread::OnLibraryEvent(lws* socket, int event, void*, void* in, std::size_t length) {
    auto* connection = static_cast<Connection*>(lws_get_opaque_user_data(socket));
    if (!connection) return 0;
    connection->socket = socket;
    return connection->thread.OnEvent(*connection, event, in, length);
}

int SocketThread::OnEvent(Connection& c, int event, void* in, std::size_t length) {
    std::string_view bytes(static_cast<const char*>(in), in ? length : 0);
    switch (event) {
        case LWS_CALLBACK_CLIENT_APPEND_HANDSHAKE_HEADER: return AddHeaders(c, static_cast<char**>(in), length);
        case LWS_CALLBACK_CLIENT_ESTABLISHED:
            PostToMain([tell = m_notices.onOpened, id = c.id] { tell(id); });
            lws_callback_on_writable(c.socket);
            break;
        case LWS_CALLBACK_CLIENT_RECEIVE: return Take(c, bytes);
        case LWS_CALLBACK_CLIENT_WRITEABLE: return Write(c);
        case LWS_CALLBACK_WS_PEER_INITIATED_CLOSE:
            c.end.code = bytes.size() < 2 ? NO_CODE : uint8_t(bytes[0]) << 8 | uint8_t(bytes[1]);
            c.end.reason = bytes.substr(std::min<std::size_t>(2, bytes.size()));
            break;
        case LWS_CALLBACK_CLIENT_CONNECTION_ERROR: End(c, "no connection: " + std::string(bytes)); break;
        case LWS_CALLBACK_CLIENT_CLOSED: End(c, c.end.code == WebSocket::LOST ? "the connection was lost" : ""); break;
    }
    return 0;
}

int SocketThread::AddHeaders(Connection& c, char** at, std::size_t room) {
    std::string lines;
    for (auto& header : c.headers) {
        auto value = header.value;
        std::erase_if(value, [](char b) { return b == '\r' || b == '\n'; });  // They would begin another header.
        lines += header.name + ": " + value + "\r\n";
    }
    if (lines.size() > room) return REFUSE;
    *at = std::copy(lines.begin(), lines.end(), *at);
    return 0;
}

int SocketThread::Take(Connection& c, std::string_view bytes) {
    if (c.receiving.bytes.size() + bytes.size() > MOST_BYTES) return REFUSE;
    c.receiving.bytes += bytes;
    if (!lws_is_final_fragment(c.socket) || lws_remaining_packet_payload(c.socket) > 0) return 0;
    c.receiving.isText = !lws_frame_is_binary(c.socket);
    PostToMain([tell = m_notices.onMessage, id = c.id, message = std::exchange(c.receiving, {})]() mutable {
        tell(id, std::move(message));
    });
    return 0;
}

int SocketThread::Write(Connection& c) {
    if (c.sending.empty()) {
        if (!c.closes) return 0;
        auto* reason = reinterpret_cast<unsigned char*>(c.end.reason.data());
        lws_close_reason(c.socket, static_cast<lws_close_status>(c.end.code), reason, c.end.reason.size());
        return REFUSE;
    }
    auto message = std::move(c.sending.front());
    c.sending.pop_front();
    auto length = message.bytes.size();
    message.bytes.insert(0, LWS_PRE, '\0');  // The library writes its own header there.
    auto* start = reinterpret_cast<unsigned char*>(message.bytes.data()) + LWS_PRE;
    if (lws_write(c.socket, start, length, message.isText ? LWS_WRITE_TEXT : LWS_WRITE_BINARY) < 0) return REFUSE;
    PostToMain([tell = m_notices.onSent, id = c.id] { tell(id); });
    lws_callback_on_writable(c.socket);
    return 0;
}

void SocketThread::End(Connection& c, std::string problem) {
    if (!problem.empty()) c.end.problem = PublicUrl(c.url) + ": " + problem;
    PostToMain([tell = m_notices.onEnded, id = c.id, end = c.end] { tell(id, end); });
    if (c.socket) lws_set_opaque_user_data(c.socket, nullptr);  // Its later events then find nobody.
    m_connections.erase(c.id);
}

}  // namespace game
