/*
 * Carries one request through libcurl, from the first address over redirects to the finished
 * answer. Prepare sets up the handle, and the callbacks gather headers and body while libcurl
 * runs. After each run the owner calls Redirected: true means run again, false means call Finish,
 * once, as it moves the answer out. Redirects are followed here and not by libcurl, which lets
 * headers be dropped when the host changes. The handle holds pointers to this object, its error
 * text, its header list and its body, so these must stay in place during a run.
 */
#include "engine/net/HttpTransfer.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/core/Text.h"
#include "engine/net/UrlText.h"

namespace game {
namespace {

// That is 268,435,456 bytes. It limits the body kept in memory, not what goes to a sink.
constexpr std::size_t MOST_BODY = std::size_t(256) << 20;  // An endless answer must not fill the memory.
constexpr int MOST_REDIRECTS = 10;
constexpr auto PROGRESS_EVERY = std::chrono::milliseconds(50);

std::string_view Origin(std::string_view url) {  // "https://host:port"
    auto host = url.find("://");
    return url.substr(0, url.find_first_of("/?#", host == url.npos ? 0 : host + 3));
}

// The others may hold the player's token, which is none of another host's business.
bool MayGoElsewhere(const HttpHeader& header) {
    // Range and If-Range stay, so that a download can still resume after it is sent to another
    // host.
    for (auto name : {"Accept", "Content-Type", "Range", "If-Range"})
        if (EqualsIgnoreCase(header.name, name)) return true;
    return false;
}

}  // namespace

HttpTransfer::HttpTransfer(HttpRequest request, Tell onProgress)
    : m_request(std::move(request)), m_onProgress(std::move(onProgress)) {
    Prepare();
}

HttpTransfer::~HttpTransfer() {
    curl_easy_cleanup(m_curl);
    curl_slist_free_all(m_headers);
}

void HttpTransfer::Prepare() {
    static constexpr const char* METHODS[] = {"GET", "POST", "PUT", "DELETE"};
    // The reset drops the options of the last address, such as the body of a post, but keeps open
    // connections.
    curl_easy_reset(m_curl);
    Set(CURLOPT_URL, m_request.url.c_str());
    Set(CURLOPT_PROTOCOLS_STR, "http,https");
    Set(CURLOPT_CUSTOMREQUEST, METHODS[static_cast<int>(m_request.method)]);
    PrepareBody();
    PrepareTimeout();
    if (!m_request.sink) Set(CURLOPT_ACCEPT_ENCODING, "");  // A download continues by its plain bytes.
    Set(CURLOPT_NOSIGNAL, 1L);
    Set(CURLOPT_QUICK_EXIT, 1L);  // The end of the game waits for no name server.
    Set(CURLOPT_ERRORBUFFER, m_error);
    Set(CURLOPT_WRITEFUNCTION, &OnBody);
    Set(CURLOPT_WRITEDATA, this);
    Set(CURLOPT_HEADERFUNCTION, &OnHeader);
    Set(CURLOPT_HEADERDATA, this);
    if (!m_onProgress) return;
    Set(CURLOPT_NOPROGRESS, 0L);
    Set(CURLOPT_XFERINFOFUNCTION, &OnProgress);
    Set(CURLOPT_XFERINFODATA, this);
}

void HttpTransfer::PrepareBody() {
    curl_slist_free_all(std::exchange(m_headers, nullptr));
    auto add = [&](const std::string& line) { m_headers = curl_slist_append(m_headers, line.c_str()); };
    bool hasType = false;
    for (auto& h : m_request.headers) {
        auto value = h.value;
        std::erase_if(value, [](char c) { return c == '\r' || c == '\n'; });  // They would begin another header.
        // libcurl takes "Name;" as a header without a value, while "Name:" would remove the header
        // instead.
        add(value.empty() ? h.name + ";" : h.name + ": " + value);
        hasType |= EqualsIgnoreCase(h.name, "Content-Type");
    }
    if (!m_request.body.empty() || m_request.method == HttpMethod::Post || m_request.method == HttpMethod::Put) {
        // The size is given because the body may contain zero bytes. libcurl does not copy the
        // data, so it must not change during the run.
        Set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(m_request.body.size()));
        Set(CURLOPT_POSTFIELDS, m_request.body.data());
        add("Expect:");  // An empty one is left out. Otherwise larger bodies wait a second.
        if (!hasType) add("Content-Type: application/octet-stream");
    }
    Set(CURLOPT_HTTPHEADER, m_headers);
}

void HttpTransfer::PrepareTimeout() {
    if (m_request.timeout <= 0) return;
    if (m_request.sink) {
        Set(CURLOPT_CONNECTTIMEOUT_MS, static_cast<long>(m_request.timeout * 1000));
        Set(CURLOPT_LOW_SPEED_LIMIT, 1L);
        // Less than one byte a second for this long counts as a stall. Rounding up turns 0.5 into
        // 1, as 0 would switch the check off.
        Set(CURLOPT_LOW_SPEED_TIME, std::lround(std::ceil(m_request.timeout)));
        return;
    }
    std::chrono::duration<double> gone = std::chrono::steady_clock::now() - m_started;  // This includes redirects.
    // With a timeout of 30 and 12.5 seconds gone, 17500 ms remain. At least 1 is passed, because 0
    // would mean no limit.
    Set(CURLOPT_TIMEOUT_MS, std::max(1L, std::lround((m_request.timeout - gone.count()) * 1000)));
}

int HttpTransfer::Status() const {
    long status = 0;
    curl_easy_getinfo(m_curl, CURLINFO_RESPONSE_CODE, &status);
    return static_cast<int>(status);
}

std::string HttpTransfer::NextAddress() const {
    char* url = nullptr;
    curl_easy_getinfo(m_curl, CURLINFO_REDIRECT_URL, &url);
    return url ? url : "";
}

bool HttpTransfer::Redirected(CURLcode result) {
    auto next = NextAddress();
    bool unsafe = m_request.url.starts_with("https:") && !next.starts_with("https:");
    // The count goes up only for a redirect that passes the other checks. Ten are followed; the
    // eleventh returns false, and Finish reports it as an HTTP error.
    if (result != CURLE_OK || next.empty() || unsafe || ++m_redirects > MOST_REDIRECTS) return false;
    if (!EqualsIgnoreCase(Origin(next), Origin(m_request.url)))
        std::erase_if(m_request.headers, [](auto& h) { return !MayGoElsewhere(h); });
    int status = Status();
    // A 303 turns every method into a Get, and 301 or 302 does so for a Post. A Put after 302, or
    // a Post after 307 or 308, is repeated with its body.
    if (status == 303 || (status < 303 && m_request.method == HttpMethod::Post)) {  // The answer to a post is there.
        m_request.method = HttpMethod::Get;
        m_request.body.clear();
    }
    m_request.url = std::move(next);
    m_answer = {};
    Prepare();
    return true;
}

HttpAnswer HttpTransfer::Finish(CURLcode result) {
    // An empty body does not reach OnBody, so the sink gets its Begin here, and an empty file can
    // still be made.
    if (result == CURLE_OK && m_request.sink && !m_begun && !(m_problem = Take("")).empty()) result = CURLE_WRITE_ERROR;
    m_answer.status = Status();
    switch (result) {
        case CURLE_OK: {
            // An address left over is a redirect that was refused. A 304 without one counts as
            // success.
            bool good = m_answer.status < 400 && NextAddress().empty();
            m_answer.outcome = good ? HttpOutcome::Success : HttpOutcome::HttpError;
            if (!good) m_problem = "the server answers with status " + std::to_string(m_answer.status);
            break;
        }
        case CURLE_UNSUPPORTED_PROTOCOL:  // The address is not HTTP.
        case CURLE_WEIRD_SERVER_REPLY:
        case CURLE_BAD_CONTENT_ENCODING:
        case CURLE_WRITE_ERROR: m_answer.outcome = HttpOutcome::BadData; break;
        default: m_answer = {};  // Half an answer counts as none.
    }
    if (result != CURLE_OK && m_problem.empty()) m_problem = *m_error ? m_error : curl_easy_strerror(result);
    if (!m_problem.empty()) m_answer.problem = PublicUrl(m_request.url) + ": " + m_problem;
    return std::move(m_answer);
}

std::string HttpTransfer::Take(std::string_view piece) {
    m_answer.status = Status();
    // Error pages are kept in memory even if there is a sink, so they do not end up in the file.
    if (!m_request.sink || m_answer.status / 100 != 2) {
        if (m_answer.body.size() + piece.size() > MOST_BODY) return "the answer is too long";
        m_answer.body += piece;
        return "";
    }
    if (!std::exchange(m_begun, true))
        if (auto problem = m_request.sink->Begin(m_answer); !problem.empty()) return problem;
    return m_request.sink->Write(piece);
}

std::size_t HttpTransfer::OnBody(char* bytes, std::size_t, std::size_t count, void* self) {
    auto& transfer = *static_cast<HttpTransfer*>(self);
    transfer.m_problem = transfer.Take({bytes, count});
    return transfer.m_problem.empty() ? count : CURL_WRITEFUNC_ERROR;
}

std::size_t HttpTransfer::OnHeader(char* bytes, std::size_t, std::size_t count, void* self) {
    auto& headers = static_cast<HttpTransfer*>(self)->m_answer.headers;
    std::string_view line(bytes, count);
    if (line.starts_with("HTTP/")) headers.clear();  // The earlier headers belong to an interim answer.
    if (auto colon = line.find(':'); colon != line.npos)
        headers.push_back({std::string(Trim(line.substr(0, colon))), std::string(Trim(line.substr(colon + 1)))});
    return count;
}

int HttpTransfer::OnProgress(void* self, curl_off_t toReceive, curl_off_t received, curl_off_t toSend,
                             curl_off_t sent) {
    auto& transfer = *static_cast<HttpTransfer*>(self);
    auto now = std::chrono::steady_clock::now();
    // A last step within the 50 ms is left out too, so a listener may not see 1 before the answer
    // comes.
    if (now - transfer.m_told < PROGRESS_EVERY) return 0;
    transfer.m_told = now;
    auto part = [](curl_off_t done, curl_off_t all) { return all > 0 ? double(done) / double(all) : 0.0; };
    transfer.m_onProgress({toSend > 0 ? part(sent, toSend) : 1, part(received, toReceive)});
    return 0;
}

}  // namespace game
