#include "engine/net/Socket.h"

#include "engine/core/Game.h"
#include "engine/net/Transport.h"
#include "engine/net/WebSocket.h"

namespace game {

static Sockets::Maker s_local;
static Sockets::Filter s_filter;

STATIC_RESET(ForgetSocketFilter) { s_filter = nullptr; }

Ref<ISocket> Sockets::For(const std::string& url) {
    Ref<ISocket> socket;
    if (url.starts_with(Transport::LOCAL) && s_local) socket = s_local();
    if (url.starts_with("ws") && Transport::Accepts("http" + url.substr(2))) socket = New<WebSocket>();
    return socket && s_filter ? s_filter(socket, url) : socket;
}

void Sockets::SetLocal(Maker maker) { s_local = std::move(maker); }

void Sockets::SetFilter(Filter filter) { s_filter = std::move(filter); }

}  // namespace game
