// Backend stands in for all servers of the game. It knows nothing of how requests reach it. Any thread may call it.
#pragma once
#include <memory>
#include <mutex>

#include "engine/core/Json.h"
#include "engine/net/Http.h"

namespace game::backend {

class Database;
class Shipped;

struct Request {
    HttpMethod method = HttpMethod::Get;
    std::string target{};  // The path and the query, escaped as on the wire.
    std::vector<HttpHeader> headers{};
    std::string body{};
    int64_t now = 0;  // The server's clock, in milliseconds since 1970.
};

struct Answer {
    Answer(const Json& json) : body(json.Write()) {}

    Answer(int status, std::string body) : status(status), body(std::move(body)) {}

    int status = 200;
    std::string body;
    std::vector<HttpHeader> headers;
};

class Backend {
public:
    static constexpr std::size_t MOST_BODY_BYTES = 1 << 20;

    explicit Backend(const std::string& folder);  // With an empty folder it keeps everything in memory.
    ~Backend();

    bool LostItsData() const;  // True if a damaged database was set aside at this start.

    // One request is one transaction, which is committed before this returns. It never throws.
    Answer Handle(const Request& request);

    // Runs an operator's command, such as {"ban", tag}, and returns its report. A refusal throws an Error.
    std::string Command(const std::vector<std::string>& words, int64_t now);
    static std::string CommandHelp();

private:
    std::mutex m_mutex;
    std::unique_ptr<Database> m_database;
    std::unique_ptr<Shipped> m_shipped;
};

}  // namespace game::backend
