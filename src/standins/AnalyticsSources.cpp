// Of the live events, only the win streak is reported.
#include "shared/contracts/IAnalyticsSources.h"
#include "shared/contracts/IEvent.h"
#include "shared/contracts/IWinStreak.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class NoLiveEvents : public Object, public ILiveEventAnalyticsSource {
public:
    std::optional<WinStreak> GetWinStreak() override {
        auto ev = m_winStreak->GetParticipatingEvent();
        if (!ev) return {};
        return WinStreak{ev->Id(), ev->AssetBundle(), m_winStreak->TiersCount()};
    }

    int GetWinStreakLevel() override { return m_winStreak->GetStreak(/*limitToEventBoosterAmount=*/true); }

    std::optional<Photoshoot> GetPhotoshoot() override { return {}; }

    ExpertModeRun GetExpertModeRun() override { return {}; }

    LeagueRank GetLeagueRank() override { return {}; }

    bool IsChargedBoosterEnabled() override { return false; }

    bool IsSuperBombActive() override { return false; }

    std::vector<std::string> GetOfferProductIds() override { return {}; }

    std::vector<NameAndId> GetEligibleEvents() override { return {}; }

private:
    Inject<IWinStreakEventManager> m_winStreak;
};

void InstallAnalyticsSources(Container& c) { c.Single<NoLiveEvents, ILiveEventAnalyticsSource>(); }

STAND_IN(InstallAnalyticsSources);

}  // namespace
}  // namespace game::standins
