// There are no leagues, and no pass doubles anything.
#include "shared/contracts/IEventScreens.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class PassDoubler : public Object, public IPassDoublerService {
public:
    bool IsDoublerEnabled() override { return false; }

    bool WasDoublerEnabledAtLevelStart() override { return false; }

    double GetDoublerTimeLeft() override { return 0; }
};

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

void InstallEventScreens(Container& c) {
    c.Single<PassDoubler, IPassDoublerService>();
    c.Single<Leagues, ILeaguesDataProvider, ILeaguesDataContainer>();
}

STAND_IN(InstallEventScreens);

}  // namespace
}  // namespace game::standins
