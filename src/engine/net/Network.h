// This device's way to the internet.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/Enum.h"
#include "engine/core/Task.h"

namespace game {

ENUM(Reachability, None, Carrier, Local);  // no way, over a mobile network, over a cable or a wireless network at hand

class Network {
public:
    static Reachability Reach();                             // says nothing of whether a server answers
    static void Pretend(std::optional<Reachability> reach);  // for tests and developers; nothing: the truth again

    // One echo from an IPv4 address. True when it is back, however long that takes; false when none could be sent.
    static Task<bool> Ping(std::string address, CancelToken ct = {});

    // From the system's tables of routes, as Linux shows them for IPv4 and IPv6.
    static Reachability ReachOf(std::string_view routes, std::string_view routes6);
};

}  // namespace game
