#include "backend/core/Backend.h"

#include <fmt/chrono.h>

#include <filesystem>

#include "backend/core/Feature.h"
#include "backend/core/Shipped.h"
#include "engine/core/Text.h"
#include "engine/files/Encoding.h"
#include "engine/files/Files.h"
#include "engine/net/Socket.h"
#include "engine/net/UrlText.h"

namespace game::backend {
namespace {

// No clock that is right shows an earlier time. An empty battery sets it back to 1970, before there are any events.
constexpr int64_t EARLIEST_TIME = 1'704'067'200'000;  // 1 January 2024.

constexpr int SCHEMA_VERSION = 1;  // The version of the table "steps", in which the features count their own.

void Migrate(Database& db) {
    int64_t version = db.Row("PRAGMA user_version")["user_version"].AsInt();
    if (version > SCHEMA_VERSION) throw Error("The server's database was written by a newer version.");
    if (version == 0)
        db.RunScript("CREATE TABLE steps (feature TEXT PRIMARY KEY, done INTEGER); PRAGMA user_version = 1");
    for (auto& tables : Registered<Tables>::All()) {
        auto row = db.Row("SELECT done FROM steps WHERE feature = ?", {tables.order});
        for (auto done = static_cast<std::size_t>(row["done"].AsInt()); done < tables.steps.size(); ++done) {
            db.RunScript(tables.steps[done]);
            db.Run("REPLACE INTO steps VALUES (?, ?)", {tables.order, static_cast<int64_t>(done + 1)});
        }
    }
    for (auto& tables : Registered<TemporaryTables>::All()) db.RunScript(tables.script);
}

bool Matches(const Route& route, Call& call) {
    std::string_view pattern = route.order;
    for (auto& segment : call.Path()) {
        auto wanted = pattern.substr(0, pattern.find('/'));
        if (wanted.starts_with('{'))
            call.SetArgument(std::string(wanted.substr(1, wanted.size() - 2)), segment);
        else if (wanted.empty() || wanted != segment)  // A segment may be empty too, if it was a mere byte order mark.
            return false;
        pattern.remove_prefix(std::min(wanted.size() + 1, pattern.size()));
    }
    return pattern.empty();
}

Answer Serve(const Request& request, Call& call) {
    if (request.body.size() > Backend::MOST_BODY_BYTES) throw Refusal(413, "The body is too large.");
    if (call.now < call.shipped.File("backend/Maintenance")["endTime"].AsInt())
        throw Refusal(503, "The server is closed for maintenance.");
    for (auto& route : Registered<Route>::All()) {
        if (route.method != request.method || !Matches(route, call)) continue;
        if (route.needsToken) call.Me();
        return route.run(call);
    }
    throw Refusal(404, "There is no such path.");
}

void PutInMailbox(Letter& letter, const std::string& mailbox) {
    auto path = mailbox + "/" + EscapeUrl(letter.address) + ".txt";
    std::error_code failure;
    if (Files::MakeFolder(mailbox)) std::filesystem::permissions(mailbox, std::filesystem::perms::owner_all, failure);
    // The reason is left out, because it names the file and so the address.
    if (failure || !Files::WriteDurably(path, letter.text, Readers::OwnerOnly))
        throw Error("A letter cannot be written to " + mailbox + ".");
    letter.path = path;
}

const OperatorCommand& FindCommand(const Words& words) {
    auto& commands = Registered<OperatorCommand>::All();
    auto command = std::ranges::find(commands, words.empty() ? "" : words[0], &OperatorCommand::order);
    if (command == commands.end()) throw Error("There is no such command.\n" + Backend::CommandHelp());
    auto most = command->usage.empty() ? 0 : std::ranges::count(command->usage, ' ') + 1;
    auto given = std::ssize(words) - 1;
    if (given > most || given < most - std::ranges::count(command->usage, '['))
        throw Error("Write: " + command->order + " " + command->usage);
    return *command;
}

}  // namespace

Answer Refused(int status, std::string_view reason) {
    Json body;
    body.Set("status", status);
    body.Set("message", TextOf(reason));
    return {status, body.Write()};
}

Backend::Backend(const std::string& folder)
    : m_mailbox(folder.empty() ? "" : folder + "/mailbox"),
      m_database(std::make_unique<Database>(folder.empty() ? "" : folder + "/backend.db")),
      m_shipped(std::make_unique<Shipped>(*m_database)) {
    m_database->Transaction([&] { Migrate(*m_database); });
}

Backend::~Backend() = default;

bool Backend::LostItsData() const { return m_database->WasSetAside(); }

// Until the machine's clock is right again, the time goes on from the last change.
int64_t Backend::CorrectedTime(int64_t now) {
    if (m_clockIsBehindBy == 0) {
        auto latest = m_database->Row("SELECT MAX(changedAt) AS time FROM players")["time"].AsInt();
        m_clockIsBehindBy = std::max(latest, EARLIEST_TIME) - now;
    }
    return now + m_clockIsBehindBy;
}

void Backend::Transact(const Request& request, const std::function<void(Call&)>& work) {
    if (request.now < EARLIEST_TIME) {
        Request corrected = request;
        corrected.now = std::max(CorrectedTime(request.now), EARLIEST_TIME);  // It may have been set back once more.
        return Transact(corrected, work);
    }
    Call call(request, *m_database, *m_shipped, std::exchange(m_players, {}));
    call.socketUrl = m_socketUrl;
    m_database->Transaction([&] {
        int64_t revision = m_database->ForeignRevision();
        if (std::exchange(m_foreignRevision, revision) != revision) call.ForgetEarlierPlayers();
        m_shipped->ForgetOutdated();
        work(call);
        call.SavePlayers();
    });
    m_players = call.TakePlayers();
    for (auto& [socket, output] : call.TakeOutputs()) Deliver(socket, std::move(output));
}

Answer Backend::Handle(const Request& request) {
    std::lock_guard lock(m_mutex);
    try {
        std::optional<Answer> answer;
        Transact(request, [&](Call& call) {
            answer = Serve(request, call);
            if (answer->letter && !m_mailbox.empty()) PutInMailbox(*answer->letter, m_mailbox);
        });
        return *std::move(answer);
    } catch (const Refusal& refusal) { return Refused(refusal.status, refusal.what()); } catch (...) {
        LogException("a request to the backend", std::current_exception());
        return Refused(500, "The server has failed.");
    }
}

std::string Backend::Command(const Words& words, int64_t now, bool isFromOwner) {
    auto& command = FindCommand(words);
    std::lock_guard lock(m_mutex);
    std::string report;
    Transact({.now = now, .isFromOwner = isFromOwner},
             [&](Call& call) { report = command.run(call, Words(words.begin() + 1, words.end())); });
    return report;
}

std::string Backend::CommandHelp() {
    std::string help;
    for (auto& command : Registered<OperatorCommand>::All())
        help += "  " + command.order + " " + command.usage + "\n      " + command.help + "\n";
    return help;
}

// --- Sockets

void Backend::SetSocketUrl(std::string url) {
    std::lock_guard lock(m_mutex);
    m_socketUrl = std::move(url);
}

void Backend::Deliver(int64_t socket, SocketOutput output) {
    auto sink = m_sockets.find(socket);
    if (sink == m_sockets.end()) return;
    bool closes = output.closeCode != 0;
    sink->second(std::move(output));
    if (closes) m_sockets.erase(sink);
}

// A refusal or a failure ends the connection.
void Backend::ServeSocket(int64_t socket, const Request& request, const std::function<void(Call&)>& work) {
    constexpr int INTERNAL_ERROR = 1011;
    try {
        if (request.body.size() > MOST_SOCKET_BYTES) throw Refusal(413, "The message is too large.");
        Transact(request, work);
    } catch (const Refusal&) { Deliver(socket, {"The request is refused.", ISocket::POLICY_VIOLATION}); } catch (...) {
        LogException("a socket of the backend", std::current_exception());
        Deliver(socket, {"The server has failed.", INTERNAL_ERROR});
    }
}

int64_t Backend::OpenSocket(const Request& handshake, SocketSink sink) {
    std::lock_guard lock(m_mutex);
    int64_t socket = ++m_lastSocket;
    m_sockets[socket] = std::move(sink);
    ServeSocket(socket, handshake, [&](Call& call) { SocketOpenedHooks::Run(call, socket); });
    return socket;
}

void Backend::Receive(int64_t socket, std::string text, int64_t now) {
    std::lock_guard lock(m_mutex);
    if (!m_sockets.contains(socket)) return;
    ServeSocket(socket, {.body = std::move(text), .now = now},
                [&](Call& call) { SocketMessageHooks::Run(call, socket); });
}

void Backend::CloseSocket(int64_t socket, int64_t now) {
    std::lock_guard lock(m_mutex);
    m_sockets.erase(socket);
    ServeSocket(socket, {.now = now}, [&](Call& call) { SocketClosedHooks::Run(call, socket); });
}

void Backend::Tick(int64_t now) {
    std::lock_guard lock(m_mutex);
    if (!m_sockets.empty()) ServeSocket(/*socket=*/0, {.now = now}, [](Call& call) { TickHooks::Run(call); });
}

// --- For the features

Json PlayerState(Call& call) {
    Json state;
    StateHooks::Run(call, state);
    return state;
}

std::string DateText(int64_t time) { return fmt::format("{:%Y-%m-%d %H:%M} UTC", fmt::gmtime(time / SECOND)); }

Player& PlayerWithTag(Call& call, const std::string& tag) {
    auto player = call.FindPlayerByTag(tag);
    if (!player) throw Refusal(404, "No player has the tag " + tag + ".");
    return *player;
}

}  // namespace game::backend
