// How a feature joins the backend: its own source registers its tables, paths, operations and commands.
#pragma once
#include "backend/core/Call.h"

namespace game::backend {

// What the features have registered, by ascending order.
template <class Entry> struct Registered {
    explicit Registered(Entry entry) {
        auto& all = All();
        all.insert(std::ranges::upper_bound(all, entry.order, {}, &Entry::order), std::move(entry));
    }

    static std::vector<Entry>& All() {
        static std::vector<Entry> s_all;
        return s_all;
    }
};

template <class Tag, class... Arguments> struct Hooks {
    int order;
    void (*run)(Call&, Arguments...);

    static void Run(Call& call, Arguments... arguments) {
        for (auto& hook : Registered<Hooks>::All()) hook.run(call, arguments...);
    }
};

struct Tables {
    std::string order;       // The feature's name.
    std::vector<Sql> steps;  // Each runs once for a database. Add steps at the end, and never change one.
};

struct TemporaryTables {  // They hold what ends with the process, such as who is connected.
    std::string order;    // The feature's name.
    Sql script;           // It runs at every start.
};

struct Route {
    std::string order;  // The path. A "{name}" segment matches any text, and sorts after plain ones.
    HttpMethod method;
    bool needsToken;
    Answer (*run)(Call&);
};

struct OperationHandler {
    int order;
    std::string type;
    void (*run)(Call&, const Json& operation);  // It must accept any members: a throw would block the player's queue.
};

using Words = std::vector<std::string>;

struct OperatorCommand {
    std::string order;  // The command's name.
    std::string usage;  // Each word is an argument. One in square brackets may be left out.
    std::string help;
    std::string (*run)(Call&, const Words& arguments);
};

using NewPlayerHooks = Hooks<struct NewPlayerTag, Player&>;
using StateHooks = Hooks<struct StateTag, Json&>;
using LevelWonHooks = Hooks<struct LevelWonTag, const Json&, int>;
// These get the id of a socket. The call holds the handshake of an opening, and a message as its body.
using SocketOpenedHooks = Hooks<struct SocketOpenedTag, int64_t>;
using SocketMessageHooks = Hooks<struct SocketMessageTag, int64_t>;
using SocketClosedHooks = Hooks<struct SocketClosedTag, int64_t>;
using TickHooks = Hooks<struct TickTag>;  // They run about once a second while any socket is open.

// The caller's whole state, as the answer to a batch of operations holds it.
Json PlayerState(Call& call);

// The inventory is written at this order, so a hook of a lower order may still grant something.
constexpr int INVENTORY_ORDER = 1000;

#define BACKEND_JOIN(a, b) a##b
#define BACKEND_NAME(line) BACKEND_JOIN(s_registered, line)
#define BACKEND_REGISTER(Entry, ...) static const Registered<Entry> BACKEND_NAME(__LINE__)(Entry{__VA_ARGS__})

#define BACKEND_TABLES(feature, ...) BACKEND_REGISTER(Tables, feature, {__VA_ARGS__})
#define BACKEND_TEMPORARY_TABLES(feature, script) BACKEND_REGISTER(TemporaryTables, feature, script)
#define BACKEND_PATH(method, path, run) BACKEND_REGISTER(Route, path, HttpMethod::method, true, &run)
#define BACKEND_OPEN_PATH(method, path, run) BACKEND_REGISTER(Route, path, HttpMethod::method, false, &run)
// An operation may have several handlers. The one that owns it has the order 0.
#define BACKEND_OPERATION(type, run) BACKEND_REGISTER(OperationHandler, 0, type, &run)
#define BACKEND_AFTER_OPERATION(order, type, run) BACKEND_REGISTER(OperationHandler, order, type, &run)
#define BACKEND_COMMAND(name, usage, help, run) BACKEND_REGISTER(OperatorCommand, name, usage, help, &run)
#define BACKEND_NEW_PLAYER(order, run) BACKEND_REGISTER(NewPlayerHooks, order, &run)
#define BACKEND_STATE(order, run) BACKEND_REGISTER(StateHooks, order, &run)
// Runs with the operation and the level's number when a saga level is won for the first time.
#define BACKEND_LEVEL_WON(order, run) BACKEND_REGISTER(LevelWonHooks, order, &run)

// Lenient readers for the members of an operation. A member of another type reads as empty or 0.
inline std::string TextIn(const Json& json, const char* name) { return std::string(json[name].AsText()); }

inline int CountIn(const Json& json, const char* name) {
    return static_cast<int>(std::clamp<int64_t>(json[name].AsInt(), 0, INT32_MAX - 1));
}

Player& PlayerWithTag(Call& call, const std::string& tag);  // For commands. It refuses an unknown tag.

}  // namespace game::backend
