// The test event of the team race, and keys that change the scores of the race that runs.
#include "engine/core/Random.h"
#include "events/cheats/CheatEventStrategy.h"
#include "events/hub/EventManager.h"
#include "events/kinds/teamrace/TeamRaceLevelCollectionEvent.h"
#include "shared/assets/SmallUtilities.h"
#include "shared/parameters/BuildConfig.h"

namespace game::events::teamrace {
namespace {

using Race = TeamRaceLevelCollectionEvent;

// B takes all points from the teams. M gives points to the teams, and N to the members of the own one.
class TeamRaceCheats : public Object, public ITickable {
public:
    void Tick() override {
        if (!parameters::BuildConfig::Cheats) return;
        if (IsPressed("B")) ChangeTeams(/*most=*/0, std::less());
        if (IsPressed("M")) ChangeTeams(MOST, std::greater());
        if (IsPressed("N")) RaiseMembers();
    }

private:
    static constexpr int MOST = 49;

    static bool IsPressed(const char* key) { return assets::InputKeyDownInterceptor::GetKeyDown(key); }

    void ChangeTeams(int most, auto order) {
        auto race = m_hub->GetFirstEventOfType<Race>();
        if (!race) return;
        for (auto& team : race->leaderboard.teams)
            team.score = most > 0 ? team.score + Random::Shared().Range(0, most + 1) : 0;
        std::ranges::sort(race->leaderboard.teams, order, &Race::Team::score);
    }

    void RaiseMembers() {
        auto race = m_hub->GetFirstEventOfType<Race>();
        if (!race || !race->playerScores) return;
        for (auto& member : *race->playerScores) member.score += Random::Shared().Range(0, MOST + 1);
        std::ranges::sort(*race->playerScores, std::greater(), &TeamEventPlayerScore::score);
    }

    Inject<EventManager> m_hub;
};

void InstallTeamRaceCheats(Container& c) { c.Single<TeamRaceCheats>(); }

INSTALLER("App", InstallTeamRaceCheats);
CHEAT_EVENT(AddCheatEventStrategyBase<Race>, Source::TeamLevelVersusEvent);

}  // namespace
}  // namespace game::events::teamrace
