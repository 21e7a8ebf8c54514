// Requests to servers. They run on a thread of their own, several at once; the frame never waits for them.
//   auto answer = co_await Http::Send({.method = HttpMethod::Post, .url = url, .body = json}, DestroyToken());
//   if (answer) Take(answer.body); else LogWarning(answer.problem);
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Enum.h"
#include "engine/core/Task.h"

namespace game {

ENUM(HttpMethod, Get, Post, Put, Delete);
ENUM(HttpOutcome, Success, NoConnection, HttpError, BadData);

struct HttpHeader {
    std::string name, value;
};

struct HttpAnswer {
    HttpOutcome outcome = HttpOutcome::NoConnection;
    int status = 0;  // 0 while the outcome is NoConnection: the server was not reached, was too slow or broke off
    std::vector<HttpHeader> headers{};
    std::string body{};     // that of an HTTP error, too
    std::string problem{};  // for the log

    explicit operator bool() const { return outcome == HttpOutcome::Success; }

    std::string Header(std::string_view name) const;  // "" when it is missing
};

// Takes the body of a successful answer piece by piece, on the client's thread. A problem ends the request as bad data.
struct IHttpSink {
    virtual ~IHttpSink() = default;
    virtual std::string Begin(const HttpAnswer& head) = 0;  // the problem, or ""
    virtual std::string Write(std::string_view bytes) = 0;
};

struct HttpRequest {
    HttpMethod method = HttpMethod::Get;
    std::string url{};
    std::vector<HttpHeader> headers{};
    std::string body{};   // without a Content-Type among the headers it goes as plain bytes
    double timeout = 30;  // seconds for the whole exchange; with a sink, for any standstill; 0: no end
    std::shared_ptr<IHttpSink> sink{};
};

struct HttpProgress {
    double sent = 0, received = 0;  // 0 to 1; an answer of untold length stays at 0
};

class Http {
public:
    // Cancelling aborts the request.
    static Task<HttpAnswer> Send(HttpRequest request, CancelToken ct = {}, Action<HttpProgress> onProgress = {});

    // Holds up the thread that calls it until the answer is there: for tools.
    static HttpAnswer SendAndWait(HttpRequest request, std::function<void(HttpProgress)> onProgress = {});

    // Into a file, which is there only when it is whole. What arrived before a failure or a cancellation is kept beside
    // it, and the next call for the same file goes on from there if the server still has the same version.
    static Task<HttpAnswer> Download(HttpRequest request, std::string path, CancelToken ct = {},
                                     Action<HttpProgress> onProgress = {});
};

}  // namespace game
