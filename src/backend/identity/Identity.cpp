#include "backend/identity/Identity.h"

namespace game::backend {

constexpr int64_t ACCESS_LIFE = 7 * DAY;
// A refresh token is the only key to a guest's progress, so it must outlast any pause in playing.
constexpr int64_t REFRESH_LIFE = 50 * 365 * DAY;

static Json AccessFor(Call& call, const Player& player) {
    Json session;
    session.Set("playerId", player.id);
    session.Set("customerId", player.tag);
    session.Set("accessToken", call.IssueToken("access", player, call.now + ACCESS_LIFE));
    session.Set("expiresAt", (call.now + ACCESS_LIFE) / 1000);
    session.Set("time", call.now / 1000);
    session.Set("networks", NetworksOf(call, player));
    return session;
}

Json StartSession(Call& call, const Player& player) {
    Json session = AccessFor(call, player);
    session.Set("refreshToken", call.IssueToken("refresh", player, call.now + REFRESH_LIFE));
    return session;
}

static Answer Register(Call& call) { return StartSession(call, call.NewPlayer()); }

static Answer Restore(Call& call) {
    auto player = call.OwnerOfToken("refresh", call.Body()["refreshToken"].AsText());
    if (!player) throw Refusal(401, "The refresh token is unknown or expired.");
    return AccessFor(call, *player);
}

// A player whose tokens are lost still owns the server inside the game, and so every account there.
static Answer Reclaim(Call& call) {
    if (!call.IsFromOwner()) throw Refusal(403, "Only the owner of this server signs in without a token.");
    auto player = call.FindPlayer(TextIn(call.Body(), "playerId"));
    if (!player) throw Refusal(401, "There is no such player.");
    return StartSession(call, *player);
}

static Answer Ping(Call&) { return {200, "ok"}; }

BACKEND_OPEN_PATH(Post, "identity/register", Register);
BACKEND_OPEN_PATH(Post, "identity/restore", Restore);
BACKEND_OPEN_PATH(Post, "identity/reclaim", Reclaim);
BACKEND_OPEN_PATH(Get, "ping", Ping);

}  // namespace game::backend
