// There are no leagues.
#include "shared/contracts/IEventScreens.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class Leagues : public Object, public ILeaguesDataProvider, public ILeaguesDataContainer {
public:
    Ref<IEvent> PlimvaleEvent() override { return nullptr; }

    int GetLeaderboardCurrentPosition() override { return 0; }

    Ref<IEvent> GetEvent(bool) override { return nullptr; }

    bool AvatarFrameEnabled() override { return false; }

    void SetLastSeenRank(int) override {}

    int GetLastSeenRank() override { return 0; }

    void SetTutorialShown(bool) override {}

    int GetHighestRankSeen() override { return 0; }

    void SetHighestRankSeen(int) override {}
};

void InstallEventScreens(Container& c) { c.Single<Leagues, ILeaguesDataProvider, ILeaguesDataContainer>(); }

STAND_IN(InstallEventScreens);

}  // namespace
}  // namespace game::standins
