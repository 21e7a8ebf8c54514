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
    int status = 0;  // It is 0 for NoConnection: the server was not reached, was too slow or broke off.
    std::vector<HttpHeader> headers{};
    std::string body{};     // An HTTP error may have a body too.
    std::string problem{};  // Describes a failure for the log.

    explicit operator bool() const { return outcome == HttpOutcome::Success; }

    std::string Header(std::string_view name) const;  // Returns "" if the header is missing.
};

// Takes the body of a successful answer piece by piece, on the client's thread. A problem ends the request as bad data.
struct IHttpSink {
    virtual ~IHttpSink() = default;
    virtual std::string Begin(const HttpAnswer& head) = 0;  // Both return a problem, or "" on success.
    virtual std::string Write(std::string_view bytes) = 0;
};

struct HttpRequest {
    HttpMethod method = HttpMethod::Get;
    std::string url{};
    std::vector<HttpHeader> headers{};
    std::string body{};   // Without a Content-Type header, it is sent as plain bytes.
    double timeout = 30;  // Seconds for the whole exchange, or for any stall if there is a sink. 0 means no limit.
    std::shared_ptr<IHttpSink> sink{};
};

struct HttpProgress {
    double sent = 0, received = 0;  // Both run from 0 to 1. An answer of unknown length stays at 0.
};

class Http {
public:
    // Cancelling aborts the request.
    static Task<HttpAnswer> Send(HttpRequest request, CancelToken ct = {}, Action<HttpProgress> onProgress = {});

    // Blocks the calling thread until the answer arrives. It is meant for tools.
    static HttpAnswer SendAndWait(HttpRequest request, std::function<void(HttpProgress)> onProgress = {});

    // Downloads into a file, which appears only when it is complete. After a failure or a cancellation, the next call
    // for the same file resumes the download if the server still has the same version.
    static Task<HttpAnswer> Download(HttpRequest request, std::string path, CancelToken ct = {},
                                     Action<HttpProgress> onProgress = {});
};

}  // namespace game
