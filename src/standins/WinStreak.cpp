// No win streak runs.
#include "engine/scene/Entity.h"
#include "foundation/records/Levels.h"
#include "shared/contracts/IWinStreak.h"
#include "shared/skins/EventTemplates.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class WinStreak : public Object, public IWinStreakEventManager {
public:
    void LevelFailed() override {}

    int GetStreak(bool) override { return 0; }

    void SetStreak(int) override {}

    int LastShownTokensPlayButtonCount() override { return 0; }

    void SetLastShownTokensPlayButtonCount(int) override {}

    bool HasWinStreak() override { return false; }

    std::optional<BoosterDefinition> GetEventDefinitionForIndex(int) override { return {}; }

    std::vector<records::WinStreakSpawnData> GetBoosterSpawnData() override { return {}; }

    WinStreakType GetWinStreakType() override { return WinStreakType::WinStreakRefreshed; }

    bool HasLossAversion() override { return false; }

    void LevelCompleted() override {}

    bool UseNewWinStreakBanner() override { return false; }

    bool UseTovinWinStreak() override { return false; }

    Ref<IEvent> GetParticipatingEvent() override { return nullptr; }

    int TiersCount() override { return 0; }

    bool HasEventInfoBeenShown(const Ref<IEvent>&) override { return true; }

    bool HasEventTutorialBeenShown(const Ref<IEvent>&) override { return true; }

    void SetEventTutorialShown(const Ref<IEvent>&, bool) override {}

    int LastShownStreak() override { return 0; }

    void SetLastShownStreak(int) override {}

    void ShowInfoPopup(Action<bool> callback, const Parameters&) override {
        if (callback) callback(false);
    }

    void JoinEvent(const Ref<IEvent>&, int, Action<bool> callback) override {
        if (callback) callback(false);
    }

    int GetFlagIndex(records::BoosterType) override { return 0; }
};

void InstallWinStreak(Container& c) {
    using Templates = skins::WinStreakRefreshedTemplates;
    c.Single<WinStreak, IWinStreakForCore, IWinStreakEventManager>();
    c.Instance(Factory<Templates>::Make([]() -> Ref<Templates> { return nullptr; }));
}

STAND_IN(InstallWinStreak);

}  // namespace
}  // namespace game::standins
