// The win streak. The streak itself is in the player's user data, so the server only sends the table of boosters.
// The schedule's "editions" take turns, one for each period. Each replaces some members of the record.
#include "backend/events/Calendar.h"

namespace game::backend {
namespace {

class WinStreak : public EventKind {
public:
    bool TakesScore(PlayerEvent&) const override { return false; }

    void Decorate(PlayerEvent& event, Json& record) const override {
        auto& editions = event.schedule["editions"];
        int64_t periodMs = event.schedule["periodHours"].AsInt() * 3'600'000;
        if (editions.Size() == 0 || periodMs <= 0) return;
        auto period = static_cast<std::size_t>((event.start - FIRST_MONDAY) / periodMs);
        for (auto& [name, value] : editions[period % editions.Size()].Members()) record.Set(name, value);
    }
};

BACKEND_EVENT(WinStreak, .name = "streak", .schedule = "events/winstreak/WinStreak.schedule",
              .list = "winStreakRefreshEvents");

}  // namespace
}  // namespace game::backend
