/*
 * Builds requests and hands them to Http, awaited or blocking; the JSON forms differ from the
 * plain ones by the header that AsJson adds.
 */
#include "framework/data/WWWUtils.h"

#include "engine/core/Game.h"
#include "engine/render/ImageFile.h"

namespace game::data {

HttpRequest WWWUtils::Make(HttpMethod method, std::string url, std::string data) {
    return {.method = method, .url = std::move(url), .body = std::move(data)};
}

HttpRequest WWWUtils::AsJson(HttpRequest request) {
    request.headers.push_back({"Content-Type", "application/json"});
    return request;
}

Task<HttpAnswer> WWWUtils::SendAsync(HttpRequest request, CancelToken ct) {
    return Http::Send(std::move(request), std::move(ct));
}

Task<Ref<Texture>> WWWUtils::GetTexture(std::string url, CancelToken ct) {
    auto answer = co_await SendAsync(Get(std::move(url)), std::move(ct));
    // A failed answer gives null, and its body is not read as an image.
    co_return answer ? ReadImage(answer.body) : nullptr;
}

HttpAnswer WWWUtils::SendSync(HttpRequest request, const std::function<void(double)>& onProgress) {
    std::function<void(HttpProgress)> tell;
    // The mean of both ways: all sent and half received gives (1 + 0.5) / 2 = 0.75.
    if (onProgress) tell = [&](HttpProgress p) { onProgress((p.sent + p.received) / 2); };
    return Http::SendAndWait(std::move(request), std::move(tell));
}

}  // namespace game::data
