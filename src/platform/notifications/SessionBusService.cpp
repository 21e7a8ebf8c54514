// Shows notifications through the desktop's service on the D-Bus session bus.
#include <dbus/dbus.h>
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/core/Game.h"
#include "engine/files/Files.h"
#include "platform/notifications/DesktopNotifications.h"

namespace game::notifications {
namespace {

constexpr const char* SERVICE = "org.freedesktop.Notifications";  // It is also the name of the interface.
constexpr const char* OBJECT = "/org/freedesktop/Notifications";
constexpr const char* ICON = "plimvale";
constexpr int TIMEOUT_MS = 1000;
// The service reads the urgency as a single byte, so this type must stay in step with the
// signature "y" in Show.
constexpr unsigned char NORMAL = 1, CRITICAL = 2;
// A reminder's id completes the unit's name, and StopSystemTimers finds the units by the prefix
// alone. It would miss timers that were set under another prefix.
const std::string TIMER_PREFIX = "plimvale-reminder-";

using Message = std::unique_ptr<DBusMessage, decltype(&dbus_message_unref)>;

Message NewCall(const char* method) {
    return {dbus_message_new_method_call(SERVICE, OBJECT, SERVICE, method), &dbus_message_unref};
}

// Returns the reply, or null. Calls are rare, so each has a connection of its own and needs no lock.
Message Call(const Message& call) {
    // Without an address the library would start a new bus, on which nobody listens.
    const char* address = std::getenv("DBUS_SESSION_BUS_ADDRESS");
    DBusConnection* bus = address ? dbus_connection_open_private(address, nullptr) : nullptr;
    DBusMessage* reply = nullptr;
    if (bus) {
        // A bus takes no other call from a connection that has not registered. If this fails, the
        // reply stays null, but the connection must still be closed.
        if (dbus_bus_register(bus, nullptr))
            reply = dbus_connection_send_with_reply_and_block(bus, call.get(), TIMEOUT_MS, nullptr);
        // The library demands that a private connection is closed before its last reference goes.
        // The reply has a reference of its own and outlives it.
        dbus_connection_close(bus);
        dbus_connection_unref(bus);
    }
    return {reply, &dbus_message_unref};
}

// The library ends the process when a text is not valid UTF-8.
const char* Checked(const std::string& text) { return dbus_validate_utf8(text.c_str(), nullptr) ? text.c_str() : ""; }

// Appends one entry of a dictionary: the name, then a variant around the value. The first letter
// of the signature doubles as the type code, so only basic types work. The value must point to
// exactly that type, such as one byte for "y" or a dbus_bool_t for "b".
void AddHint(DBusMessageIter& hints, const char* name, const char* signature, const void* value) {
    DBusMessageIter entry, variant;
    dbus_message_iter_open_container(&hints, DBUS_TYPE_DICT_ENTRY, nullptr, &entry);
    dbus_message_iter_append_basic(&entry, DBUS_TYPE_STRING, &name);
    dbus_message_iter_open_container(&entry, DBUS_TYPE_VARIANT, signature, &variant);
    dbus_message_iter_append_basic(&variant, signature[0], value);
    dbus_message_iter_close_container(&entry, &variant);
    dbus_message_iter_close_container(&hints, &entry);
}

// No shell sees the arguments. Returns false if the program is missing or fails.
bool RunProgram(std::vector<std::string> words) {
    std::vector<char*> arguments;
    for (auto& word : words) arguments.push_back(word.data());
    // The list must end with null. Its pointers lead into words, which lives until the child has
    // been waited for.
    arguments.push_back(nullptr);
    posix_spawn_file_actions_t quiet;
    posix_spawn_file_actions_init(&quiet);
    posix_spawn_file_actions_addopen(&quiet, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
    pid_t child = 0;
    // It starts as a failure, so a program that cannot be started gives false. A child leaves 0
    // here only if it exits normally with code 0.
    int status = -1;
    if (posix_spawnp(&child, arguments[0], &quiet, nullptr, arguments.data(), environ) == 0) waitpid(child, &status, 0);
    posix_spawn_file_actions_destroy(&quiet);
    return status == 0;
}

// The service manager would replace "$NAME" in a command by a variable.
std::string Literal(const std::string& text) {
    std::string literal;
    // A doubled dollar stands for a plain one, so "$5" is passed as "$$5".
    for (char c : text) literal.append(c == '$' ? 2 : 1, c);
    return literal;
}

class SessionBusService : public IDesktopService {
public:
    // The library turns an error reply into null, so only a proper answer counts.
    bool Answers() override { return Call(NewCall("GetServerInformation")) != nullptr; }

    std::optional<uint32_t> Show(const DesktopNotification& notification) override {
        auto& content = notification.content;
        const char *application = Checked(content.CustomData), *title = Checked(content.Title),
                   *body = Checked(content.Body);
        const char** noActions = nullptr;
        uint32_t replaced = 0, id = 0;
        auto call = NewCall("Notify");
        dbus_message_append_args(call.get(), DBUS_TYPE_STRING, &application, DBUS_TYPE_UINT32, &replaced,
                                 DBUS_TYPE_STRING, &ICON, DBUS_TYPE_STRING, &title, DBUS_TYPE_STRING, &body,
                                 DBUS_TYPE_ARRAY, DBUS_TYPE_STRING, &noActions, 0, DBUS_TYPE_INVALID);

        DBusMessageIter arguments, hints;
        unsigned char urgency = notification.urgent ? CRITICAL : NORMAL;
        // The library reads four bytes for a boolean, so it needs a dbus_bool_t and not the
        // address of the bool itself.
        dbus_bool_t silent = notification.silent;
        int32_t defaultDuration = -1;
        // The hints are a dictionary, which dbus_message_append_args cannot write. The iterator
        // goes on behind the arguments that are already there, and the order must match the
        // signature "susssasa{sv}i".
        dbus_message_iter_init_append(call.get(), &arguments);
        dbus_message_iter_open_container(&arguments, DBUS_TYPE_ARRAY, "{sv}", &hints);
        AddHint(hints, "urgency", "y", &urgency);
        AddHint(hints, "suppress-sound", "b", &silent);
        dbus_message_iter_close_container(&arguments, &hints);
        dbus_message_iter_append_basic(&arguments, DBUS_TYPE_INT32, &defaultDuration);

        auto reply = Call(call);
        if (!reply || !dbus_message_get_args(reply.get(), nullptr, DBUS_TYPE_UINT32, &id, DBUS_TYPE_INVALID)) return {};
        return id;
    }

    void Close(uint32_t desktopId) override {
        auto call = NewCall("CloseNotification");
        dbus_message_append_args(call.get(), DBUS_TYPE_UINT32, &desktopId, DBUS_TYPE_INVALID);
        Call(call);
    }

    void StartSystemTimer(const DesktopNotification& notification) override {
        auto& content = notification.content;
        std::string unit = TIMER_PREFIX + std::to_string(content.InternalId.value_or(0));
        // After "@" the service manager expects seconds since 1970. The fraction is cut off, so
        // 1000.9 becomes 1000.
        std::string time = std::to_string(static_cast<int64_t>(content.DeliveryTime.value_or(0)));
        // The timer belongs to the user's service manager, so it can fire after the game has
        // ended. Then busctl makes the Notify call, with the words after the signature as its
        // arguments; the last two zeros are the lengths of the empty actions and hints. The "--"
        // before "call" keeps "-1" from being read as an option.
        bool started = RunProgram({"systemd-run",
                                   "--user",
                                   "--quiet",
                                   "--collect",
                                   "--unit=" + unit,
                                   "--on-calendar=@" + time,
                                   "--",
                                   "busctl",
                                   "--user",
                                   "--",
                                   "call",
                                   SERVICE,
                                   OBJECT,
                                   SERVICE,
                                   "Notify",
                                   "susssasa{sv}i",
                                   Literal(content.CustomData),
                                   "0",
                                   ICON,
                                   Literal(content.Title),
                                   Literal(content.Body),
                                   "0",
                                   "0",
                                   "-1"});
        if (!started) return LogInfo("The system has no timers, so a reminder is dropped.");
        if (auto marked = Files::Write(Marker(), ""); !marked) LogWarning(marked.message);
    }

    void StopSystemTimers() override {
        if (!Files::Exists(Marker())) return;
        // No shell expands the star here; systemctl matches the pattern against the loaded units
        // itself.
        RunProgram({"systemctl", "--user", "--quiet", "stop", TIMER_PREFIX + "*.timer"});
        Files::Delete(Marker());
    }

private:
    // This file exists while timers may be running. It saves starting a program at every start of the game.
    static std::string Marker() { return Files::UserFolder() + "/reminders-scheduled"; }
};

}  // namespace

std::shared_ptr<IDesktopService> MakeSessionBusService() { return std::make_shared<SessionBusService>(); }

}  // namespace game::notifications
