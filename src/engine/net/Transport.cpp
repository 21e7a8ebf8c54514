#include "engine/net/Transport.h"

#include "engine/core/Game.h"
#include "engine/net/UrlText.h"

namespace game {
namespace {

std::string s_serverUrl = Transport::LOCAL;
IHttpTransport* s_local = nullptr;
Transport::Filter s_filter;

bool IsLocal(std::string_view url) { return url.starts_with(Transport::LOCAL); }

bool IsLoopback(std::string_view url) {
    constexpr std::string_view SCHEME = "http://";
    if (!url.starts_with(SCHEME)) return false;
    url.remove_prefix(SCHEME.size());
    auto authority = url.substr(0, url.find_first_of("/?#"));
    auto colon = authority.find_last_not_of("0123456789");
    auto host = colon != std::string_view::npos && authority[colon] == ':' ? authority.substr(0, colon) : authority;
    return host == "localhost" || host == "127.0.0.1" || host == "[::1]";
}

Task<HttpAnswer> Unreachable(std::string problem, CancelToken ct) {
    co_await NextFrame(ct);
    co_return HttpAnswer{.problem = std::move(problem)};
}

Task<> CancelAt(double deadline, CancelSource attempt) {
    // The end of the game cancels the wait, and the request must then end too.
    co_await Settled(WaitUntil([deadline] { return Time::Real() >= deadline; }, attempt.Token()));
    attempt.Cancel();
}

}  // namespace

STATIC_RESET(ForgetServers) {
    s_serverUrl = Transport::LOCAL;
    s_filter = nullptr;
}

const std::string& Transport::ServerUrl() { return s_serverUrl; }

void Transport::SetServerUrl(std::string_view url) { s_serverUrl = url.substr(0, url.find_last_not_of('/') + 1); }

bool Transport::Accepts(std::string_view url) { return IsLocal(url) || url.starts_with("https://") || IsLoopback(url); }

Reachability Transport::Reach() {
    if (Network::IsPretended() || !(IsLocal(s_serverUrl) || IsLoopback(s_serverUrl))) return Network::Reach();
    return Reachability::Local;
}

void Transport::SetLocal(IHttpTransport* server) { s_local = server; }

void Transport::SetFilter(Filter filter) { s_filter = std::move(filter); }

Task<HttpAnswer> Transport::SendUnfiltered(HttpRequest request, CancelToken ct) {
    if (!Accepts(request.url)) return Unreachable("The address " + PublicUrl(request.url) + " is not secure.", ct);
    if (!IsLocal(request.url)) return Http::Send(std::move(request), ct);
    if (!s_local) return Unreachable("No server runs inside the game.", ct);
    return s_local->Send(std::move(request), ct);
}

Task<HttpAnswer> Transport::Send(HttpRequest request, CancelToken ct) {
    auto attempt = CancelSource::Linked({ct});
    if (request.timeout > 0) CancelAt(Time::Real() + request.timeout, attempt).Forget();
    request.timeout = 0;  // One clock measures every kind of transport.
    auto send = s_filter ? s_filter : Filter(&SendUnfiltered);
    auto sending = send(std::move(request), attempt.Token());
    co_await Settled(sending);
    bool timedOut = attempt.IsCancelled();
    attempt.Cancel();
    ct.ThrowIfCancelled();
    if (timedOut) co_return HttpAnswer{.problem = "The server did not answer in time."};
    co_return sending.TakeResult();
}

}  // namespace game
