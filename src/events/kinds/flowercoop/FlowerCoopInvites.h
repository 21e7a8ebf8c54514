// The invitations by which two players become partners. They are no part of the player's state, so the game asks the
// server for them.
//   if (auto invites = co_await m_invites->RefreshInvites(eventId)) Show(*invites);
#pragma once
#include "engine/core/Container.h"
#include "server/state/ProfileRequests.h"

namespace game::server {
class ServerRequestHandler;
}

namespace game::events::flowercoop {

// A candidate can be invited. An incoming invitation can be accepted, and an outgoing one waits for the other player.
ENUM(InviteStatus, CANDIDATE, INCOMING, OUTGOING, ACCEPTED, REJECTED, UNAVAILABLE)

struct FlowerCoopInvite {
    std::string PlayerTag;
    InviteStatus Status = InviteStatus::CANDIDATE;
    server::PlayerPublicProfileResponse PlayerDetails;
    bool Bot = false;

    void Describe(Fields& f) {
        f("playerTag", PlayerTag)("status", Status)("playerDetails", PlayerDetails)("bot", Bot);
    }
};

class FlowerCoopInviteManager : public Object {
public:
    using Invites = std::vector<FlowerCoopInvite>;

    static constexpr double UpdateCooldown = 30;  // In seconds.

    // Answers from the cache of the event while that is recent, and until a running request has ended. It returns
    // nothing if there is no list.
    Task<std::optional<Invites>> RefreshInvites(std::string eventId);

    // These return what the server has answered, or nothing if the request failed. They change the list, so it is then
    // asked for anew.
    Task<std::optional<bool>> AcceptInviteFromPlayer(std::string eventId, std::string playerTag);
    Task<std::optional<bool>> InvitePlayer(std::string eventId, std::string playerTag);
    Task<std::optional<bool>> InviteAllPlayers(std::string eventId);

    void Forget() { m_caches.clear(); }  // Another player is about to log in.

private:
    struct Cache {
        std::optional<double> askedAt{};  // A failure before the first answer empties it again.
        std::optional<Invites> invites{};
    };

    Task<std::optional<bool>> Post(const std::string& eventId, const std::string& rest);

    std::map<std::string, Cache> m_caches;  // By the event's id.
    Inject<server::ServerRequestHandler> m_serverRequestHandler;
};

}  // namespace game::events::flowercoop
