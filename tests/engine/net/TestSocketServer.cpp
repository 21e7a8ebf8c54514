/*
 * Runs a WebSocket server on the loopback address with libwebsockets, on a thread of its own.
 * Library events come in through a static callback, are matched to a peer by their socket, and
 * then call a handler or write one queued message. Code on other threads reaches the peers through
 * orders, which the loop runs between two rounds of service, so the map of peers needs no lock.
 * Start begins the thread, and the destructor ends it before it frees the library's context.
 */
#include "TestSocketServer.h"

#include <libwebsockets.h>

#include <algorithm>
#include <chrono>

#include "engine/core/Text.h"

namespace game {

void TestPeer::Send(SocketMessage message) {
    m_sending.push_back(std::move(message));
    lws_callback_on_writable(m_socket);
}

void TestPeer::Close(int code, const std::string& reason) {
    m_closeCode = code;
    m_closeReason = reason;
    lws_callback_on_writable(m_socket);
}

// The library wants the name in lower case with its colon, so "X-Channel" is looked up as
// "x-channel:". A missing header gives no positive length, and so "".
std::string TestPeer::Header(std::string name) const {
    name = ToLower(name) + ":";
    char value[256];
    int length = lws_hdr_custom_copy(m_socket, value, sizeof value, name.c_str(), static_cast<int>(name.size()));
    return length > 0 ? std::string(value, static_cast<std::size_t>(length)) : "";
}

// Sends one message for each writable event, as the library allows one write at a time. The close
// waits until the queue is empty, and the -1 then makes the library close with the reason set
// here.
int TestPeer::Write() {
    if (m_sending.empty()) {
        if (!m_closeCode) return 0;
        lws_close_reason(m_socket, static_cast<lws_close_status>(m_closeCode),
                         reinterpret_cast<unsigned char*>(m_closeReason.data()), m_closeReason.size());
        return -1;
    }
    auto message = m_sending.front();
    m_sending.pop_front();
    // lws_write puts the frame's header into the LWS_PRE bytes before the text, so that room must
    // belong to the buffer.
    message.bytes.insert(0, LWS_PRE, '\0');
    lws_write(m_socket, reinterpret_cast<unsigned char*>(message.bytes.data()) + LWS_PRE,
              message.bytes.size() - LWS_PRE, message.isText ? LWS_WRITE_TEXT : LWS_WRITE_BINARY);
    // This is asked even after the last message: the next call finds the queue empty and can then
    // do a waiting close.
    lws_callback_on_writable(m_socket);
    return 0;
}

void TestSocketServer::Start() {
    static const lws_protocols PROTOCOLS[] = {
        {"test", reinterpret_cast<lws_callback_function*>(&OnLibraryEvent), 0, 0, 0, nullptr, 0}, {}};
    lws_set_log_level(0, nullptr);
    lws_context_creation_info info{};
    info.iface = "127.0.0.1";
    // With port 0 the system picks a free one. The real number is read below, before the thread
    // begins, so Url is right once Start returns.
    info.port = 0;
    info.protocols = PROTOCOLS;
    info.gid = info.uid = -1;
    info.user = this;
    info.options = LWS_SERVER_OPTION_EXPLICIT_VHOSTS;
    m_context = lws_create_context(&info);
    m_port = lws_get_vhost_listen_port(lws_create_vhost(m_context, &info));
    m_thread = std::thread([this] {
        while (!m_end) {
            m_orders.Run();
            lws_service(m_context, 0);
        }
    });
}

TestSocketServer::~TestSocketServer() {
    if (!m_context) return;
    // The order matters: the flag is set, the loop is woken to see it, and the context goes when
    // no thread uses it any longer.
    m_end = true;
    lws_cancel_service(m_context);
    m_thread.join();
    lws_context_destroy(m_context);
}

std::string TestSocketServer::Url() const { return "ws://127.0.0.1:" + std::to_string(m_port) + "/"; }

void TestSocketServer::ForEach(std::function<void(TestPeer&)> order) {
    m_orders.Add([this, order = std::move(order)] {
        for (auto& [socket, peer] : m_peers) order(*peer);
    });
    lws_cancel_service(m_context);
}

void TestSocketServer::Freeze() {
    // This order does not return before the server ends, so the loop never gets back to the
    // library. The sockets stay open, but nothing answers on them.
    m_orders.Add([this] {
        while (!m_end) std::this_thread::sleep_for(std::chrono::milliseconds(5));
    });
    lws_cancel_service(m_context);
}

int TestSocketServer::OnLibraryEvent(lws* socket, int event, void*, void* in, std::size_t length) {
    auto* server = static_cast<TestSocketServer*>(lws_context_user(lws_get_context(socket)));
    return server->OnEvent(socket, event, in, length);
}

int TestSocketServer::OnEvent(lws* socket, int event, void* in, std::size_t length) {
    // This comes during the handshake, while the headers can still be read. The peer exists before
    // the handler runs, so the handler may already queue messages.
    if (event == LWS_CALLBACK_FILTER_PROTOCOL_CONNECTION) {
        auto& peer = m_peers[socket] = std::make_unique<TestPeer>();
        peer->m_socket = socket;
        ++m_peerCount;
        return onConnect(*peer) ? 0 : -1;
    }
    auto it = m_peers.find(socket);
    if (it == m_peers.end()) return 0;
    auto& peer = *it->second;
    std::string_view bytes(static_cast<const char*>(in), in ? length : 0);
    switch (event) {
        case LWS_CALLBACK_RECEIVE:
            peer.m_receiving.bytes += bytes;
            // A message can come in several pieces. They are gathered until the last fragment has
            // no bytes left to come.
            if (!lws_is_final_fragment(socket) || lws_remaining_packet_payload(socket) > 0) break;
            peer.m_receiving.isText = !lws_frame_is_binary(socket);
            onMessage(peer, std::exchange(peer.m_receiving, {}));
            break;
        // What onConnect queued could not go out during the handshake, so a writable event is
        // asked for again.
        case LWS_CALLBACK_ESTABLISHED: lws_callback_on_writable(socket); break;
        case LWS_CALLBACK_SERVER_WRITEABLE: return peer.Write();
        case LWS_CALLBACK_WS_PEER_INITIATED_CLOSE:
            // A close begins with its code in two bytes, the high one first: 3 and 240 give 3 *
            // 256 + 240 = 1008. A close without a code is not told.
            if (bytes.size() >= 2) onClose(uint8_t(bytes[0]) << 8 | uint8_t(bytes[1]), std::string(bytes.substr(2)));
            break;
        case LWS_CALLBACK_WSI_DESTROY:
            m_peers.erase(it);
            --m_peerCount;
            break;
    }
    return 0;
}

}  // namespace game
