// Nobody is signed in to Google Play Games.
#include "shared/contracts/IGooglePlayGames.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

class GooglePlayGames : public Object, public contracts::IGooglePlayGames {
public:
    bool IsAuthenticated() override { return false; }

    void UnlockAchievement(const std::string&) override {}

    void SetStepsAtLeast(const std::string&, int) override {}

    void ShowAchievementsUI() override {}

    void RecordEvent(const std::string&, const Properties&) override {}

    void UploadEvents() override {}
};

void InstallGooglePlayGames(Container& c) { c.Single<GooglePlayGames, contracts::IGooglePlayGames>(); }

STAND_IN(InstallGooglePlayGames);

}  // namespace
}  // namespace game::standins
