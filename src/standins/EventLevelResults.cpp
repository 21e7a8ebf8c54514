// Levels earn no scores for live events.
#include "shared/contracts/IEventLevelResults.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class EventLevelResults : public Object, public IEventLevelResults {
public:
    std::vector<EventScore> GetEventScoresForLevel(const std::vector<Ref<events::Event>>&,
                                                   const Ref<IPlayerStatistics>&) override {
        return {};
    }

    void LevelCompleted(const std::vector<EventScore>&, bool) override {}

    void RefreshWinStreak() override {}
};

void InstallEventLevelResults(Container& c) { c.Single<EventLevelResults, IEventLevelResults>(); }

STAND_IN(InstallEventLevelResults);

}  // namespace
}  // namespace game::standins
