// Live events have no looks, bundles or popups, and no pass doubles anything.
#include "shared/contracts/IEventConfiguration.h"
#include "shared/contracts/IEventScreens.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class EventPopups : public Object, public IEventPopupService {
public:
    void ShowEventPopup(Event, Action<bool> onComplete, const Parameters&) override {
        if (onComplete) onComplete(false);
    }

    Ref<IPopup> ShowJoinPopup(Event, Action<bool> onDone, const Parameters&) override {
        if (onDone) onDone(false);
        return nullptr;
    }

    bool RequiresPopupVisualization(Event) override { return false; }

    bool IsAnyEventPopupOpen() override { return false; }

    bool RequiresTutorialPopup(Event) override { return false; }

    void ShowTutorialPopup(Event, const Ref<Entity>&, events::BadgePosition) override {}
};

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
    c.Single<EventPopups, IEventPopupService>();
    c.Single<PassDoubler, IPassDoublerService>();
    c.Single<Leagues, ILeaguesDataProvider, ILeaguesDataContainer>();
}

STAND_IN(InstallEventScreens);

}  // namespace
}  // namespace game::standins
