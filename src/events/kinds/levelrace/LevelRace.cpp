// The level race: a leaderboard for won levels. All plain leaderboard events share a manager, so this is only its
// token.
#include "events/hub/EventRules.h"

namespace game::events::levelrace {
namespace {

class LevelRaceRules : public EventRules {
public:
    LevelRaceRules() : EventRules(records::EventType::Level, "LevelRace") {}

    std::optional<PreLevelEntry> PreLevelToken(const Event&, bool firstAttempt, int) override {
        using enum PreLevelEntry::Place;
        return PreLevelEntry{.place = firstAttempt ? AfterPasses : Back, .showsAmount = true};
    }
};

INSTALLER("App", [](Container& c) { c.Single<LevelRaceRules, EventRules>(); });

}  // namespace
}  // namespace game::events::levelrace
