// LeaguesController decides what the league screens show, joins the player, and runs the end of a league when the
// player comes home. Its steps play on other screens; they are found in the scene, and skipped if they are missing.
#pragma once
#include "events/kinds/league/LeaguesDataProvider.h"
#include "shared/Forward.h"
#include "shared/contracts/ILandingScreen.h"
#include "shared/contracts/IProfileSources.h"

namespace game::contracts {
struct LeaguesStateData;
}

namespace game::rewards {
class RewardManager;
}

namespace game::server {
class ClientOperationManager;
}

namespace game::ui {
class InteractionBlocker;
}

namespace game::events {
class EventRewardService;
}

namespace game::events::league {

// The component that plays the change of rank on the league's page implements this. Ranks count from 1.
class ILeaguesRankChange {
public:
    virtual ~ILeaguesRankChange() = default;
    virtual Task<> StartPromotionFlowAsync(int nextRankId, CancelToken ct) = 0;
    virtual Task<> StartDemotionFlowAsync(int nextRankId, CancelToken ct) = 0;
    virtual Task<> StartSameRankFlowAsync(int nextRankId, CancelToken ct) = 0;
};

ENUM(PlayerTutorialType, OldPlayerTutorial, NewPlayerTutorial, TopPlayerTutorial)

class LeaguesController : public Object,
                          public IInitialize,
                          public IDisposable,
                          public contracts::ILeaguesEventStateSource,
                          public contracts::ILandingScreenEventSource {
public:
    using State = records::LeaguesEventState;

    void Initialize() override;
    void Dispose() override;

    State GetLeaguesEventState() override;
    contracts::LeaguesStateData GetLeaguesStateData();
    std::string MaintenanceKey();                               // Of the text that says why the page shows no league.
    Task<> FollowState(Action<State> onState, CancelToken ct);  // Calls back at once, and then at each change.

    // A player who met the leagues while they were locked has never seen the list that they replace.
    PlayerTutorialType GetPlayerTutorialType();

    bool WantsToRun(contracts::LandingScreenEventTypes) override { return true; }

    void StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) override;

    Task<> ForceJoinEvent(std::string eventId, CancelToken ct = {});
    // Shows the prize, and claims it when that closes. Returns false if there is none.
    Task<bool> ClaimEndReward(std::string eventId, CancelToken ct);

    // The button of the league's page shows these. The flag is true for a promotion.
    Actions<int, bool> OnRankChanged;

private:
    void OnLevelCompleted(contracts::LevelCompleted& level);
    Task<> UpdateAsync(Ref<contracts::LandingScreenEvent> step);
    Task<bool> HandleEventAsync(std::string eventId);
    Task<bool> FetchResultAsync();  // Returns false if the server does not answer in time.
    Task<> ShowResultAsync(std::string eventId);
    Task<> OpenPageAsync();
    Task<> PlayRankChangeAsync(LeaguesRankEndState change, int nextRankId);
    void NoteNewRank(int rankId);
    void ClaimConclusion(const std::string& eventId);  // The server keeps the league listed until then.
    void SendJoinAnalytics(const Ref<LeaguesEvent>& evt);

    bool m_isUpdating = false;
    CancelSource m_lifetime;
    std::vector<Token> m_subscriptions;
    Inject<EventManager> m_eventManager;
    Inject<EventRewardService> m_eventRewardService;
    Inject<LeaguesEventManager> m_leaguesEventManager;
    Inject<LeaguesDataProvider> m_provider;
    Inject<LeaguesDataContainerAdapter> m_container;
    Inject<player::PlayerProfile> m_playerProfile;
    Inject<server::ClientOperationManager> m_clientOperationManager;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<rewards::RewardManager> m_rewardManager;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
    Inject<ui::InteractionBlocker> m_interactionBlocker;
};

}  // namespace game::events::league
