// LeaguesRewardsConfigLoader keeps the prizes of the league's places. It fetches them when the league or its hash
// changes, and stores them, so that they are there at once after the next start.
#pragma once
#include "events/ui/EventLeaderboardRow.h"
#include "shared/Forward.h"
#include "shared/contracts/Parameters.h"

namespace game::server {
class ClientOperationManager;
class ServerRequestHandler;
}  // namespace game::server

namespace game::events {
class EventManager;
}

namespace game::events::league {

class LeaguesEvent;
class LeaguesEventManager;

class LeaguesRewardsConfigLoader : public Object, public IInitialize, public IDisposable {
public:
    static constexpr const char* PREFS_KEY = "LeaguesRewardsConfig";

    struct LeaguesRankRewards {
        int rankId = 0;
        std::vector<EventLeaderboardRow::Items> rewards;  // One list for each place.

        void Describe(Fields& f) { f("rankId", rankId)("rewards", rewards); }
    };

    struct LeaguesRewardsConfig {
        std::string eventId, rewardsHash;
        LeaguesRankRewards rankRewards;

        void Describe(Fields& f) { f("eventId", eventId)("rewardsHash", rewardsHash)("rankRewards", rankRewards); }
    };

    void Initialize() override;

    void Dispose() override { m_lifetime.Cancel(); }

    // The table of an earlier league stays until the new one has arrived.
    const std::vector<EventLeaderboardRow::Items>& Rewards() const { return m_config.rankRewards.rewards; }

private:
    void OnPlayerStateFetch();
    bool Fits(const LeaguesEvent& evt) const;
    void ReadStored();
    void Download(const std::string& eventId);

    LeaguesRewardsConfig m_config;
    bool m_hasReadStored = false, m_isDownloading = false;
    CancelSource m_lifetime;
    Ref<IDisposable> m_subscription;
    Inject<EventManager> m_eventManager;
    Inject<LeaguesEventManager> m_leaguesEventManager;
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<server::ServerRequestHandler> m_serverRequestHandler;
    Inject<server::ClientOperationManager> m_clientOperationManager;
};

}  // namespace game::events::league
