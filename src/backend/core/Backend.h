// Backend stands in for all servers of the game. It knows nothing of how requests reach it. Any thread may call it.
#pragma once
#include <map>
#include <memory>
#include <mutex>

#include "backend/core/Player.h"
#include "engine/net/Http.h"

namespace game::backend {

class Call;
class Database;
class Shipped;

struct Request {
    HttpMethod method = HttpMethod::Get;
    std::string target{};  // The path and the query, escaped as on the wire.
    std::vector<HttpHeader> headers{};
    std::string body{};
    int64_t now = 0;           // The server's clock, in milliseconds since 1970.
    bool isFromOwner = false;  // True inside the game, where the server and all of its data belong to the player.
};

// A letter is an e-mail of the server. It becomes a file in the mailbox, which only the server's owner can read.
struct Letter {
    std::string address, text;
    std::string path{};  // The backend sets it once the file is written. It stays empty for a backend in memory.
};

struct Answer {
    Answer(const Json& json) : body(json.Write()) {}

    Answer(int status, std::string body) : status(status), body(std::move(body)) {}

    int status = 200;
    std::string body;
    std::vector<HttpHeader> headers;
    std::optional<Letter> letter;  // It goes to the mailbox, never over the wire.
};

// A message to a socket's peer. With a close code it is the end of the connection, and the text is the reason.
struct SocketOutput {
    std::string text;
    int closeCode = 0;
};

class Backend {
public:
    static constexpr std::size_t MOST_BODY_BYTES = 1 << 20, MOST_SOCKET_BYTES = 4096;
    static constexpr int TICK_SECONDS = 1;

    using SocketSink = std::function<void(SocketOutput)>;  // Any thread may call it. It must not call the backend.

    explicit Backend(const std::string& folder);  // With an empty folder it keeps everything in memory.
    ~Backend();

    bool LostItsData() const;  // True if a damaged database was set aside at this start.

    const std::string& Mailbox() const { return m_mailbox; }  // The folder has the newest letter to each address.

    // One request is one transaction, which is committed before this returns. It never throws.
    Answer Handle(const Request& request);

    // Runs an operator's command, such as {"ban", tag}, and returns its report. A refusal throws an Error.
    std::string Command(const std::vector<std::string>& words, int64_t now, bool isFromOwner = false);
    static std::string CommandHelp();

    // --- Sockets. Each of these is one transaction and never throws. What it sends leaves after the commit.
    void SetSocketUrl(std::string url);  // Games learn this address from their configuration.
    int64_t OpenSocket(const Request& handshake, SocketSink sink);
    void Receive(int64_t socket, std::string text, int64_t now);
    void CloseSocket(int64_t socket, int64_t now);  // Call it once for each socket, whichever side has ended it.
    void Tick(int64_t now);                         // Call it regularly while a socket is open.

private:
    int64_t CorrectedTime(int64_t now);
    void Transact(const Request& request, const std::function<void(Call&)>& work);  // The caller holds the mutex.
    void ServeSocket(int64_t socket, const Request& request, const std::function<void(Call&)>& work);
    void Deliver(int64_t socket, SocketOutput output);

    std::map<int64_t, SocketSink> m_sockets;
    int64_t m_lastSocket = 0;
    std::string m_socketUrl;
    std::mutex m_mutex;
    std::string m_mailbox;
    std::unique_ptr<Database> m_database;
    std::unique_ptr<Shipped> m_shipped;
    LoadedPlayers m_players;  // Those that the latest call has used.
    int64_t m_foreignRevision = 0;
    int64_t m_clockIsBehindBy = 0;  // In milliseconds. It is noted once an impossible time was given.
};

}  // namespace game::backend
