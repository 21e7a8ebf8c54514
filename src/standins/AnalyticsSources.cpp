// The kinds of events that analytics ask about by name are not built, so none of them runs.
#include "shared/contracts/IAnalyticsSources.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class NoLiveEvents : public Object, public ILiveEventAnalyticsSource {
public:
    std::optional<Photoshoot> GetPhotoshoot() override { return {}; }

    ExpertModeRun GetExpertModeRun() override { return {}; }

    LeagueRank GetLeagueRank() override { return {}; }

    bool IsChargedBoosterEnabled() override { return false; }

    bool IsSuperBombActive() override { return false; }

    std::vector<std::string> GetOfferProductIds() override { return {}; }
};

void InstallAnalyticsSources(Container& c) { c.Single<NoLiveEvents, ILiveEventAnalyticsSource>(); }

STAND_IN(InstallAnalyticsSources);

}  // namespace
}  // namespace game::standins
