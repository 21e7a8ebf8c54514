// Web requests in the forms that the game's servers take.
//   auto answer = co_await WWWUtils::SendAsync(WWWUtils::PostJson(url, record), DestroyToken());
#pragma once
#include "engine/Forward.h"
#include "engine/net/Http.h"
#include "framework/data/JsonHelper.h"

namespace game::data {

class WWWUtils {
public:
    static HttpRequest Get(std::string url) { return Make(HttpMethod::Get, std::move(url), {}); }

    static HttpRequest Post(std::string url, std::string data) {
        return Make(HttpMethod::Post, std::move(url), std::move(data));
    }

    static HttpRequest Put(std::string url, std::string data) {
        return Make(HttpMethod::Put, std::move(url), std::move(data));
    }

    static HttpRequest Delete(std::string url, std::string data) {
        return Make(HttpMethod::Delete, std::move(url), std::move(data));
    }

    template <class T> static HttpRequest PostJson(std::string url, const T& objectToSerialize) {
        return AsJson(Post(std::move(url), JsonHelper::Serialize(objectToSerialize)));
    }

    template <class T> static HttpRequest PutJson(std::string url, const T& objectToSerialize) {
        return AsJson(Put(std::move(url), JsonHelper::Serialize(objectToSerialize)));
    }

    template <class T> static HttpRequest DeleteJson(std::string url, const T& objectToSerialize) {
        return AsJson(Delete(std::move(url), JsonHelper::Serialize(objectToSerialize)));
    }

    // Completes when the exchange is done, however it went. Cancelling aborts the request.
    static Task<HttpAnswer> SendAsync(HttpRequest request, CancelToken ct = {});
    static Task<Ref<Texture>> GetTexture(std::string url, CancelToken ct = {});  // Returns null without a picture.
    // For tools: nothing else happens until it is done. onProgress hears the part of both ways, 0 to 1.
    static HttpAnswer SendSync(HttpRequest request, const std::function<void(double)>& onProgress = {});

private:
    static HttpRequest Make(HttpMethod method, std::string url, std::string data);
    static HttpRequest AsJson(HttpRequest request);
};

}  // namespace game::data
