// Transport is the one way from the game to its servers. The address decides whether a request stays in this process.
//   auto answer = co_await Transport::Send({.url = Transport::ServerUrl() + "/ping"}, DestroyToken());
#pragma once
#include "engine/net/Http.h"
#include "engine/net/Network.h"

namespace game {

struct IHttpTransport {
    virtual ~IHttpTransport() = default;
    virtual Task<HttpAnswer> Send(HttpRequest request, CancelToken ct) = 0;  // It answers in a later frame.
};

class Transport {
public:
    static constexpr const char* LOCAL = "local://backend";  // The address of the server inside this process.

    // The address of every server that has none in the configuration. It starts as LOCAL and has no final slash.
    static const std::string& ServerUrl();
    static void SetServerUrl(std::string_view url);

    // True for LOCAL, for https, and for plain http to this machine.
    static bool Accepts(std::string_view url);

    // The answer comes in a later frame. A time-out, measured by Time::Real, gives NoConnection.
    static Task<HttpAnswer> Send(HttpRequest request, CancelToken ct = {});

    // Like Network::Reach, except that a server on this machine can be reached without a network.
    static Reachability Reach();

    static void SetLocal(IHttpTransport* server);  // Its owner sets null before it ends.

    // A test's filter receives every request, and may delay, drop or change it. It passes it on by SendUnfiltered.
    using Filter = std::function<Task<HttpAnswer>(HttpRequest, CancelToken)>;
    static void SetFilter(Filter filter);
    static Task<HttpAnswer> SendUnfiltered(HttpRequest request, CancelToken ct = {});
};

}  // namespace game
