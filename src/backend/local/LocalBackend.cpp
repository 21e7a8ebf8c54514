#include "backend/local/LocalBackend.h"

#include "backend/local/LocalSocket.h"
#include "engine/app/Machine.h"
#include "engine/core/Game.h"
#include "engine/core/GivenClock.h"
#include "engine/net/UrlText.h"

namespace game::backend {
namespace {

using Opening = std::shared_future<std::shared_ptr<Backend>>;

LocalBackend* s_current = nullptr;

int64_t Now() { return std::llround(Time::Utc() * 1000); }

std::shared_ptr<Backend> Open(const std::string& folder) {
    try {
        auto backend = std::make_shared<Backend>(folder);
        backend->SetSocketUrl(Transport::LOCAL);
        return backend;
    } catch (const std::exception& failure) {
        LogError(std::string("The server inside the game cannot start, so the game stays offline: ") + failure.what());
        throw;
    }
}

// The player owns this server, so its letters open in the desktop's viewer, as if they had arrived by e-mail.
void ShowLetter(const std::string& path) {
    std::string url = "file://";
    for (char c : path) url += c == '/' ? "/" : EscapeUrl({&c, 1});
    PostToMain([url] { Machine::OpenUrl(url); });
}

HttpAnswer Ask(const Opening& backend, const Request& request) {
    try {
        auto answer = backend.get()->Handle(request);
        if (answer.letter && !answer.letter->path.empty()) ShowLetter(answer.letter->path);
        bool refused = answer.status >= 400;
        return {.outcome = refused ? HttpOutcome::HttpError : HttpOutcome::Success,
                .status = answer.status,
                .headers = std::move(answer.headers),
                .body = std::move(answer.body),
                .problem = refused ? "The server answered with status " + std::to_string(answer.status) + "." : ""};
    } catch (const std::exception& failure) { return {.problem = failure.what()}; }
}

// The end of the game cancels the work, and the exchange must then end too.
Task<> Deliver(Task<HttpAnswer> asking, CompletionSource<HttpAnswer> done) {
    co_await Settled(asking);
    asking.Status() == TaskStatus::Succeeded ? done.TrySetResult(asking.TakeResult())
                                             : done.TrySetError(asking.State()->error);
}

Task<HttpAnswer> Exchange(Opening backend, Request request, CancelToken ct) {
    ct.ThrowIfCancelled();
    if (GivenClock::IsOn()) {  // The answer then always comes one frame later, so that a run repeats exactly.
        auto answer = Ask(std::exchange(backend, {}), request);
        co_await NextFrame(ct);
        co_return answer;
    }
    auto askedIn = Time::Frame();
    CompletionSource<HttpAnswer> done;
    auto cancellation = ct.OnCancel([done] { done.TrySetCancelled(); });
    Deliver(InBackground([backend = std::move(backend), request] { return Ask(backend, request); }), done).Forget();
    co_await Settled(done.Task());
    cancellation.Dispose();
    if (Time::Frame() == askedIn) co_await NextFrame(ct);  // The caller is never answered in the frame of its request.
    co_return done.Task().TakeResult();
}

}  // namespace

LocalBackend::LocalBackend(std::string folder)
    : m_backend(std::async(GivenClock::IsOn() ? std::launch::deferred : std::launch::async, &Open, std::move(folder))) {
    s_current = this;
    Transport::SetLocal(this);
    Sockets::SetLocal([this] { return New<LocalSocket>(m_backend); });
}

LocalBackend::~LocalBackend() {
    if (s_current != this) return;
    s_current = nullptr;
    Transport::SetLocal(nullptr);
    Sockets::SetLocal(nullptr);
}

LocalBackend* LocalBackend::Current() { return s_current; }

Task<HttpAnswer> LocalBackend::Send(HttpRequest request, CancelToken ct) {
    auto target = request.url.substr(std::string_view(Transport::LOCAL).size());
    return Exchange(m_backend,
                    {.method = request.method,
                     .target = target,
                     .headers = std::move(request.headers),
                     .body = std::move(request.body),
                     .now = Now(),
                     .isFromOwner = true},
                    ct);
}

std::string LocalBackend::Command(const std::vector<std::string>& words) {
    return Get().Command(words, Now(), /*isFromOwner=*/true);
}

}  // namespace game::backend
