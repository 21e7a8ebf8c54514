/*
 * Judges the connection from the kernel's routing tables, without sending anything, and can ping
 * an address with a single ICMP packet. While a pretended value is set, Reach returns it and does
 * not read the tables; Ping does not heed it.
 */
#include "engine/net/Network.h"

#include <arpa/inet.h>
#include <netinet/ip_icmp.h>
#include <sys/socket.h>
#include <unistd.h>

#include "engine/core/Game.h"
#include "engine/files/Files.h"

namespace game {

static std::optional<Reachability> s_pretended;

STATIC_RESET(ForgetPretended) { s_pretended.reset(); }

void Network::Pretend(std::optional<Reachability> reach) { s_pretended = reach; }

bool Network::IsPretended() { return s_pretended.has_value(); }

Reachability Network::Reach() {
    if (s_pretended) return *s_pretended;
    return ReachOf(Files::Read("/proc/net/route").text, Files::Read("/proc/net/ipv6_route").text);
}

Reachability Network::ReachOf(std::string_view routes, std::string_view routes6) {
    auto best = Reachability::None;
    auto look = [&](std::string_view table, std::size_t target, std::size_t device) {
        for (auto line : Split(table, '\n')) {
            std::vector<std::string_view> columns;
            for (auto tab : Split(line, '\t'))
                for (auto column : Split(tab, ' '))
                    if (!column.empty()) columns.push_back(column);
            if (columns.size() <= std::max(target, device)) continue;
            // A target of nothing but zeros is the default route. The heading of the IPv4 table is
            // skipped here too, as its text is not zeros.
            bool anywhere = columns[target].find_first_not_of('0') == std::string_view::npos;
            auto name = columns[device];
            if (!anywhere || name == "lo") continue;
            bool mobile = name.starts_with("ww") || name.starts_with("ppp") || name.starts_with("rmnet");
            // This relies on the order None, Carrier, Local: with default routes on both wwan0 and
            // eth0, the result is Local.
            best = std::max(best, mobile ? Reachability::Carrier : Reachability::Local);
        }
    };
    look(routes, 1, 0);
    look(routes6, 0, 9);
    return best;
}

Task<bool> Network::Ping(std::string address, CancelToken ct) {
    struct Socket {
        // For this kind of socket the kernel fills in the id and checksum. If it is refused, file
        // is -1 and sendto fails, which gives false.
        int file = ::socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, IPPROTO_ICMP);

        ~Socket() { ::close(file); }
    } socket;

    sockaddr_in to{};
    to.sin_family = AF_INET;
    icmphdr echo{};
    echo.type = ICMP_ECHO;
    if (inet_pton(AF_INET, address.c_str(), &to.sin_addr) != 1) co_return false;
    if (sendto(socket.file, &echo, sizeof echo, 0, reinterpret_cast<sockaddr*>(&to), sizeof to) < 0) co_return false;
    // recv does not block but fails until a reply is there. The wait has no limit of its own, so
    // ct has to end it if none comes.
    co_await WaitUntil([&] { return recv(socket.file, &echo, sizeof echo, 0) > 0; }, ct);
    co_return true;
}

}  // namespace game
