// The peak is not open.
#include "shared/contracts/INimbraPeakManager.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

class NimbraPeak : public Object, public contracts::INimbraPeakManager {
public:
    bool IsParticipatingInEvent() override { return false; }

    Ref<events::NimbraPeakEvent> GetCurrentEvent() override { return nullptr; }

    std::string GetCurrentLevelName() override { return ""; }

    int GetCurrentLevelNumber() override { return -1; }

    bool IsCurrentEventActive(int) override { return false; }

    std::vector<int> GetNextLevelsList() override { return {}; }

    Ref<ui::IPopup> OpenNimbraPeakPlayPopup() override { return nullptr; }

    int CachedMaxSagaLevel() override { return std::numeric_limits<int>::max(); }

    int CurrentEventLevelCount() override { return 1; }

    void SetCurrentEventLevelCount(int) override {}

    bool UseNewNimbraPeak() override { return false; }

    void LoadLevelInfo() override {}

    std::string GetLevelTagForCurrentLevel() override { return ""; }

    bool HasLevelContentForEvent() override { return false; }

    bool IsNimbraPeakThemingActive() override { return false; }

    std::string GetThemeWorldId() override { return ""; }
};

void InstallNimbraPeak(Container& c) { c.Single<NimbraPeak, contracts::INimbraPeakManager>(); }

STAND_IN(InstallNimbraPeak);

}  // namespace
}  // namespace game::standins
