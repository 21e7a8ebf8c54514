// The win streak. The streak itself is in the player's user data, so the server only sends the table of boosters.
// The schedule's "editions" take turns, one for each period. Each replaces some members of the record.
#include "backend/events/Calendar.h"

namespace game::backend {
namespace {

class WinStreak : public UnscoredKind {
public:
    void Decorate(PlayerEvent& event, Json& record) const override {
        for (auto& [name, value] : event.EditionIn("editions").Members()) record.Set(name, value);
    }
};

std::string RestoreStreak(Call& call, const Words& arguments) {
    auto wins = Json(arguments[1]).AsInt(0);
    if (wins < 1 || wins > INT32_MAX / 2) throw Refusal(400, "The wins must be a number, 1 or more.");
    auto& userData = PlayerWithTag(call, arguments[0]).userData;
    userData["WinStreak"] = std::to_string(wins);
    userData["WinStreakForcedByAdmin"] = "1";
    return "The game restores the streak with its next request.";
}

BACKEND_COMMAND("restore-streak", "TAG WINS", "Gives a player a lost win streak back.", RestoreStreak);
BACKEND_EVENT(WinStreak, .name = "streak", .schedule = "events/winstreak/WinStreak.schedule",
              .list = "winStreakRefreshEvents");

}  // namespace
}  // namespace game::backend
