// One exchange with a server over libcurl, redirects included. It lives on the client's thread.
#pragma once
#include <curl/curl.h>

#include <chrono>
#include <functional>

#include "engine/net/Http.h"

namespace game {

class HttpTransfer {
public:
    using Tell = std::function<void(HttpProgress)>;
    HttpTransfer(HttpRequest request, Tell onProgress);
    ~HttpTransfer();
    HttpTransfer(const HttpTransfer&) = delete;

    CURL* Handle() const { return m_curl; }

    bool Redirected(CURLcode result);  // If it returns true, the handle is ready for the next address.
    HttpAnswer Finish(CURLcode result);

private:
    template <class T> void Set(CURLoption option, T value) { curl_easy_setopt(m_curl, option, value); }

    void Prepare();
    void PrepareBody();
    void PrepareTimeout();
    int Status() const;
    std::string NextAddress() const;           // Returns the target of a redirect, or "".
    std::string Take(std::string_view piece);  // Returns a problem, or "" on success.
    static std::size_t OnBody(char* bytes, std::size_t, std::size_t count, void* self);
    static std::size_t OnHeader(char* bytes, std::size_t, std::size_t count, void* self);
    static int OnProgress(void* self, curl_off_t toReceive, curl_off_t received, curl_off_t toSend, curl_off_t sent);

    CURL* m_curl = curl_easy_init();
    curl_slist* m_headers = nullptr;
    char m_error[CURL_ERROR_SIZE] = "";
    HttpRequest m_request;
    HttpAnswer m_answer;
    std::string m_problem;  // Says why a piece of the answer was refused.
    bool m_begun = false;   // True once the sink has received the head of the answer.
    int m_redirects = 0;
    Tell m_onProgress;
    std::chrono::steady_clock::time_point m_started = std::chrono::steady_clock::now(), m_told;
};

}  // namespace game
