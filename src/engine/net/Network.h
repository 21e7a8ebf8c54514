// Network reports how this device is connected to the internet.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/Enum.h"
#include "engine/core/Task.h"

namespace game {

ENUM(Reachability, None, Carrier, Local);  // Carrier is a mobile network; Local is a cable or Wi-Fi.

class Network {
public:
    static Reachability Reach();  // It does not check whether a server answers.
    // Overrides the answer for tests. An empty value ends that.
    static void Pretend(std::optional<Reachability> reach);
    static bool IsPretended();

    // Sends one echo request to an IPv4 address. It gives true when the reply arrives, and false if nothing could be
    // sent.
    static Task<bool> Ping(std::string address, CancelToken ct = {});

    // Reads the IPv4 and IPv6 routing tables in the form that Linux shows them.
    static Reachability ReachOf(std::string_view routes, std::string_view routes6);
};

}  // namespace game
