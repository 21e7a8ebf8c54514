/*
 * Sends requests from the main thread and lets one worker thread carry them out with libcurl's
 * multi interface. Send notes the caller's task under a new id and hands the request over as an
 * order; the worker posts progress and the answer back to the main thread with that id. The main
 * thread owns s_waiting, and the worker owns m_transfers until it is joined, so neither has a
 * lock. SendAndWait does without the worker and runs the exchange on the calling thread.
 */
#include "engine/net/Http.h"

#include <signal.h>

#include <thread>

#include "engine/core/Game.h"
#include "engine/net/HttpTransfer.h"
#include "engine/net/Orders.h"

namespace game {
namespace {

void Finish(int id, HttpAnswer answer);
void Tell(int id, HttpProgress progress);

// The thread that all exchanges share, with the connections that stay open between them.
class HttpThread {
public:
    HttpThread() {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        m_multi = curl_multi_init();
        m_thread = std::thread([this] { Run(); });
    }

    // The join comes before the removal: after it no other thread uses m_transfers, and the
    // handles can leave m_multi before that is cleaned up.
    ~HttpThread() {
        Order([this] { m_end = true; });
        m_thread.join();
        while (!m_transfers.empty()) Remove(m_transfers.begin()->first);
        curl_multi_cleanup(m_multi);
    }

    void Start(int id, HttpRequest request, bool tellsProgress) {
        Order([this, id, request = std::move(request), tellsProgress]() mutable {
            HttpTransfer::Tell tell;
            if (tellsProgress) tell = [id](HttpProgress p) { PostToMain([id, p] { Tell(id, p); }); };
            auto& transfer = m_transfers[id] = std::make_unique<HttpTransfer>(std::move(request), std::move(tell));
            curl_multi_add_handle(m_multi, transfer->Handle());
        });
    }

    void Abort(int id) {
        Order([this, id] { Remove(id); });
    }

private:
    // curl_multi_wakeup may be called from another thread. If no poll is running, it ends the next
    // one at once, so an order added just before the poll does not wait out the second.
    void Order(std::function<void()> order) {
        m_orders.Add(std::move(order));
        curl_multi_wakeup(m_multi);
    }

    void Run() {
        sigset_t broken;  // Writing to a closed connection must fail the call, not end the game.
        sigemptyset(&broken);
        sigaddset(&broken, SIGPIPE);
        pthread_sigmask(SIG_BLOCK, &broken, nullptr);
        for (;;) {
            m_orders.Run();
            if (m_end) return;
            int count = 0;
            curl_multi_perform(m_multi, &count);
            while (auto* message = curl_multi_info_read(m_multi, &count))
                if (message->msg == CURLMSG_DONE) End(message->easy_handle, message->data.result);
            curl_multi_poll(m_multi, nullptr, 0, 1000, nullptr);  // A new order also ends the wait.
        }
    }

    void End(CURL* handle, CURLcode result) {
        auto it =
            std::find_if(m_transfers.begin(), m_transfers.end(), [&](auto& t) { return t.second->Handle() == handle; });
        // A handle must leave m_multi before it can start again. The id stays the same, so the
        // main thread does not notice a redirect.
        curl_multi_remove_handle(m_multi, handle);
        if (it->second->Redirected(result)) {
            curl_multi_add_handle(m_multi, handle);
            return;
        }
        PostToMain([id = it->first, answer = it->second->Finish(result)]() mutable { Finish(id, std::move(answer)); });
        m_transfers.erase(it);
    }

    void Remove(int id) {
        auto it = m_transfers.find(id);
        // The request may have finished before the order to abort it ran.
        if (it == m_transfers.end()) return;
        curl_multi_remove_handle(m_multi, it->second->Handle());
        m_transfers.erase(it);
    }

    CURLM* m_multi;
    std::map<int, std::unique_ptr<HttpTransfer>> m_transfers;  // The keys are the ids of the requests.
    // Only an order sets it, so the worker alone touches it and it needs no lock.
    bool m_end = false;
    Orders m_orders;
    std::thread m_thread;
};

std::unique_ptr<HttpThread>& Thread() {  // It is made at the first request and ends before its listeners.
    static std::unique_ptr<HttpThread> s_thread;
    return s_thread;
}

// The main thread's side: what is not here any more was cancelled, and its answer is ignored.
struct Waiting {
    CompletionSource<HttpAnswer> done;
    Action<HttpProgress> onProgress;
    Token cancellation;
};

std::map<int, Waiting> s_waiting;
int s_lastId = 0;

void Finish(int id, HttpAnswer answer) {
    // Taking the entry out first means that a request is settled once, by Finish or by Abort,
    // whichever comes first.
    auto waiting = s_waiting.extract(id);
    if (!waiting) return;
    waiting.mapped().cancellation.Dispose();
    waiting.mapped().done.TrySetResult(std::move(answer));
}

void Tell(int id, HttpProgress progress) {
    auto it = s_waiting.find(id);
    if (it == s_waiting.end()) return;
    auto onProgress = it->second.onProgress;  // It may cancel the request.
    onProgress(progress);
}

void Abort(int id) {
    auto waiting = s_waiting.extract(id);
    if (!waiting) return;
    waiting.mapped().cancellation.Dispose();
    // The thread exists here, because EndRequests empties s_waiting before it ends the thread.
    Thread()->Abort(id);
    waiting.mapped().done.TrySetCancelled();
}

}  // namespace

// s_lastId goes on counting, so an answer that was posted before the reset cannot reach a new
// request.
STATIC_RESET(EndRequests) {
    while (!s_waiting.empty()) Abort(s_waiting.begin()->first);
    Thread().reset();
}

// The case of the name does not matter. If a header occurs twice, the first one counts.
std::string HttpAnswer::Header(std::string_view name) const {
    for (auto& h : headers)
        if (EqualsIgnoreCase(h.name, name)) return h.value;
    return "";
}

Task<HttpAnswer> Http::Send(HttpRequest request, CancelToken ct, Action<HttpProgress> onProgress) {
    CompletionSource<HttpAnswer> done;
    if (ct.IsCancelled()) {
        done.TrySetCancelled();
        return done.Task();
    }
    if (!Thread()) Thread() = std::make_unique<HttpThread>();
    int id = ++s_lastId;
    s_waiting[id] = {done, onProgress, ct.OnCancel([id] { Abort(id); })};
    Thread()->Start(id, std::move(request), bool(onProgress));
    return done.Task();
}

HttpAnswer Http::SendAndWait(HttpRequest request, std::function<void(HttpProgress)> onProgress) {
    curl_global_init(CURL_GLOBAL_DEFAULT);
    HttpTransfer transfer(std::move(request), std::move(onProgress));
    CURLcode result;
    do result = curl_easy_perform(transfer.Handle());
    while (transfer.Redirected(result));
    return transfer.Finish(result);
}

}  // namespace game
