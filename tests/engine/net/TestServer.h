// A server on this machine for tests. It answers as it is told, and misbehaves as it is told.
//   TestServer server;
//   server.On("/hello", [](const TestRequest& r) { return TestAnswer{.body = "hello " + r.body}; });
//   auto answer = WaitFor(Http::Send({.url = server.Url("/hello")}));
// Answers are made on the server's threads, one at a time.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#include "engine/net/Http.h"

namespace game {

struct TestRequest {
    std::string method, path, query, body;
    std::vector<HttpHeader> headers;
    int connection = 0;  // The client's port. It stays the same while a connection is kept.
    std::string Header(std::string_view name) const;  // "" when it is missing
};

struct TestAnswer {
    int status = 200;
    std::string body{};
    std::vector<HttpHeader> headers{};
    double delay = 0;       // In seconds. The server's end also ends the wait.
    int64_t cutAfter = -1;  // In bytes of the body. The header still has the whole length.
};

// The answer of a server that keeps versions and sends the rest of a file to who has its beginning.
TestAnswer FileAnswer(const TestRequest& request, const std::string& file, const std::string& version);

class TestServer {
public:
    enum Security { Plain, SelfSigned };

    explicit TestServer(Security security = Plain);
    ~TestServer();

    using Answer = std::function<TestAnswer(const TestRequest&)>;
    void On(const std::string& path, Answer answer);  // Any other path gives 404.
    std::string Url(const std::string& path = "/") const;
    void Stop();  // From now on, it refuses connections.

private:
    struct Server;
    std::unique_ptr<Server> m_server;
};

// Takes one connection and sends it a text, whatever it asks for. Then it closes it.
class RawServer {
public:
    explicit RawServer(std::string text);
    ~RawServer();
    std::string Url() const;

private:
    int m_listener, m_port = 0;
    std::thread m_thread;
};

}  // namespace game
