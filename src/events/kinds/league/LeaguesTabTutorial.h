// The part of the tutorial that plays on the league's page: the old list dissolves, the first badge appears, and
// the list is explained. It also shows the player's own row after a league without a change of rank.
#pragma once
#include "events/kinds/league/LeaguesLeaderboardTab.h"
#include "events/kinds/league/LeaguesTutorialWindow.h"

namespace game::events::league {

class LeaguesTabTutorialHandler : public ui::ControlBase {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    Task<> LeaderboardTutorialFlowAsync(CancelToken ct);
    Task<> SameRankHighlightAsync(CancelToken ct);

    Ref<Entity> RankButton() const;

private:
    Task<> StepsAsync(CancelToken ct);
    Task<> OldScreenDissolveStep(CancelToken ct);
    Task<> TutorialStepRankCelebration(CancelToken ct);
    Task<> TutorialStepRankUp(CancelToken ct);
    Task<> TutorialStepRewards(CancelToken ct);
    Task<> ScrollToPosAsync(int index, CancelToken ct);
    Task<> HighlightAsync(std::vector<Ref<Entity>> objects, TutorialState state, std::string text, CancelToken ct);
    std::vector<Ref<Entity>> Rows(int first, int count);
    void EndPictures();

    Ref<LeaguesLeaderboardTab> m_leaguesLeaderboardTab;
    Ref<LeaguesRankLevelGroup> m_rankIcon, m_rankLevelGroupCelebration;
    Ref<Entity> m_timer, m_rankCelebrationPopup;
    Ref<Image> m_dissolveImage;  // This image covers the old list, and its material makes the list dissolve.
    Ref<Entity> m_oldLeaderboard;
    Inject<Container> m_diContainer;
    Inject<LeaguesDataProvider> m_leaguesDataProvider;
    Inject<LeaguesController> m_leaguesController;
    Inject<LeaguesTutorialController> m_leaguesTutorialController;
    Inject<player::PlayerProfile> m_playerProfile;
};

}  // namespace game::events::league
