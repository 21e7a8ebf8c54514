#include "TestServer.h"

#include <arpa/inet.h>
#include <httplib.h>
#include <openssl/x509.h>
#include <sys/socket.h>
#include <unistd.h>

#include <condition_variable>

#include "engine/core/Text.h"

namespace game {

// A proxy that this machine may use would look for 127.0.0.1 elsewhere.
[[maybe_unused]] static const int s_noProxy = unsetenv("http_proxy") | setenv("no_proxy", "127.0.0.1", 1);

std::string TestRequest::Header(std::string_view name) const {
    for (auto& h : headers)
        if (EqualsIgnoreCase(h.name, name)) return h.value;
    return "";
}

TestAnswer FileAnswer(const TestRequest& request, const std::string& file, const std::string& version) {
    auto range = request.Header("Range");
    bool same = request.Header("If-Range") == version;
    if (!range.starts_with("bytes=") || !same) return {.body = file, .headers = {{"ETag", version}}};
    auto from = std::stoul(range.substr(6));
    if (from >= file.size()) return {.status = 416};
    auto place =
        "bytes " + std::to_string(from) + "-" + std::to_string(file.size() - 1) + "/" + std::to_string(file.size());
    return {.status = 206, .body = file.substr(from), .headers = {{"ETag", version}, {"Content-Range", place}}};
}

// --- TestServer

static std::unique_ptr<httplib::Server> MakeSelfSigned() {
    std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(EVP_EC_gen("P-256"), &EVP_PKEY_free);
    std::unique_ptr<X509, decltype(&X509_free)> certificate(X509_new(), &X509_free);
    X509_gmtime_adj(X509_getm_notBefore(certificate.get()), 0);
    X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 3600);
    X509_set_pubkey(certificate.get(), key.get());
    auto* name = X509_get_subject_name(certificate.get());
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("127.0.0.1"), -1, -1,
                               0);
    X509_set_issuer_name(certificate.get(), name);
    X509_sign(certificate.get(), key.get(), EVP_sha256());
    return std::make_unique<httplib::SSLServer>(certificate.get(), key.get());
}

struct TestServer::Server {
    std::unique_ptr<httplib::Server> http;
    std::string address;
    std::thread thread;
    std::mutex mutex;
    std::condition_variable ending;
    bool ended = false;
    std::map<std::string, Answer> answers;

    void Serve(const httplib::Request& from, httplib::Response& to) {
        TestRequest request{
            from.method, from.path, from.target.substr(std::min(from.target.size(), from.path.size() + 1)),
            from.body,   {},        from.remote_port};
        for (auto& [name, value] : from.headers) request.headers.push_back({name, value});
        const_cast<httplib::Request&>(from).ranges.clear();  // Otherwise, the library cuts the body itself.

        std::unique_lock lock(mutex);
        auto it = answers.find(from.path);
        auto answer = it == answers.end() ? TestAnswer{.status = 404} : it->second(request);
        ending.wait_for(lock, std::chrono::duration<double>(answer.delay), [this] { return ended; });
        lock.unlock();

        to.status = answer.status;
        for (auto& h : answer.headers) to.headers.emplace(h.name, h.value);
        if (answer.cutAfter < 0) return to.set_content(answer.body, "text/plain");
        auto sent = answer.body.substr(0, static_cast<std::size_t>(answer.cutAfter));
        to.set_content_provider(answer.body.size(), "text/plain",
                                [sent](std::size_t, std::size_t, httplib::DataSink& sink) {
                                    sink.write(sent.data(), sent.size());
                                    return false;
                                });
    }
};

TestServer::TestServer(Security security) : m_server(new Server) {
    auto& http = m_server->http = security == SelfSigned ? MakeSelfSigned() : std::make_unique<httplib::Server>();
    httplib::Server::Handler serve = [this](auto& from, auto& to) { m_server->Serve(from, to); };
    http->Get(".*", serve).Post(".*", serve).Put(".*", serve).Delete(".*", serve);
    http->set_keep_alive_timeout(1);
    http->new_task_queue = [] { return new httplib::ThreadPool(32); };  // Each one holds one connection.
    int port = http->bind_to_any_port("127.0.0.1");
    m_server->address = (security == SelfSigned ? "https://127.0.0.1:" : "http://127.0.0.1:") + std::to_string(port);
    m_server->thread = std::thread([&http] { http->listen_after_bind(); });
    while (!http->is_running()) std::this_thread::yield();
}

TestServer::~TestServer() { Stop(); }

void TestServer::On(const std::string& path, Answer answer) {
    std::lock_guard lock(m_server->mutex);
    m_server->answers[path] = std::move(answer);
}

std::string TestServer::Url(const std::string& path) const { return m_server->address + path; }

void TestServer::Stop() {
    {
        std::lock_guard lock(m_server->mutex);
        m_server->ended = true;
    }
    m_server->ending.notify_all();
    m_server->http->stop();
    if (m_server->thread.joinable()) m_server->thread.join();
}

// --- RawServer

RawServer::RawServer(std::string text) : m_listener(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    sockaddr_in address{};
    socklen_t length = sizeof address;
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    bind(m_listener, reinterpret_cast<sockaddr*>(&address), length);
    listen(m_listener, 1);
    getsockname(m_listener, reinterpret_cast<sockaddr*>(&address), &length);
    m_port = ntohs(address.sin_port);
    m_thread = std::thread([this, text = std::move(text)] {
        int client = accept(m_listener, nullptr, nullptr);
        if (client < 0) return;
        char request[4096];
        if (recv(client, request, sizeof request, 0) > 0) send(client, text.data(), text.size(), MSG_NOSIGNAL);
        close(client);
    });
}

RawServer::~RawServer() {
    shutdown(m_listener, SHUT_RDWR);  // This ends the wait for a client.
    m_thread.join();
    close(m_listener);
}

std::string RawServer::Url() const { return "http://127.0.0.1:" + std::to_string(m_port); }

}  // namespace game
