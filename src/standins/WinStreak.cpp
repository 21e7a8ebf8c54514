// Levels won in a row give nothing.
#include "foundation/records/Levels.h"
#include "shared/contracts/IWinStreak.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class WinStreak : public Object, public IWinStreakEventManager, public IWinStreakEventRefreshedManager {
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

    int GetFlagIndex(records::BoosterType) override { return static_cast<int>(records::BlastFlag::Horizontal); }

    records::LocalizationKey LossAversionText() override { return {}; }
};

void InstallWinStreak(Container& c) {
    c.Single<WinStreak, IWinStreakForCore, IWinStreakEventManager, IWinStreakEventRefreshedManager>();
}

STAND_IN(InstallWinStreak);

}  // namespace
}  // namespace game::standins
