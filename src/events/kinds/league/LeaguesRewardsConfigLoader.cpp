#include "events/kinds/league/LeaguesRewardsConfigLoader.h"

#include "events/hub/EventManager.h"
#include "events/kinds/league/LeaguesEvent.h"
#include "server/http/Requests.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/contracts/IUserPrefs.h"

namespace game::events::league {

void LeaguesRewardsConfigLoader::Initialize() {
    m_subscription = m_clientOperationManager->PlayerStateFetchedObservable()->Subscribe(
        {this, &LeaguesRewardsConfigLoader::OnPlayerStateFetch});
}

bool LeaguesRewardsConfigLoader::Fits(const LeaguesEvent& evt) const {
    return m_config.eventId == evt.Id() && m_config.rewardsHash == evt.rewardsHash;
}

// New leagues arrive with a player's state as well, so this is the one occasion to look.
void LeaguesRewardsConfigLoader::OnPlayerStateFetch() {
    auto evt = m_leaguesEventManager->GetCurrentEvent();
    if (!evt || !m_eventManager->HasEventStarted(evt) || !evt->IsPlayerEligible() || Fits(*evt)) return;
    if (!std::exchange(m_hasReadStored, true)) ReadStored();
    if (!Fits(*evt)) Download(evt->Id());
}

void LeaguesRewardsConfigLoader::ReadStored() {
    auto text = m_userPrefs->GetString(PREFS_KEY);
    if (text.empty()) return;
    try {
        m_config = FromJson<LeaguesRewardsConfig>(text);
    } catch (const Error& problem) {
        LogError(std::string("Deserialization error in ") + PREFS_KEY + ", error: " + problem.what() +
                 ", json: " + text);
    }
}

void LeaguesRewardsConfigLoader::Download(const std::string& eventId) {
    if (std::exchange(m_isDownloading, true)) return;
    auto request = New<server::RequestTemplate<LeaguesRewardsConfig>>();
    request->Get("player/eventrewards", {{"eventId", eventId}});
    request->Run(m_serverRequestHandler, [this, alive = m_lifetime.Token()](bool success, LeaguesRewardsConfig config) {
        if (alive.IsCancelled()) return;
        m_isDownloading = false;
        if (!success || config.eventId.empty()) return;
        m_config = std::move(config);
        m_userPrefs->SetString(PREFS_KEY, ToJson(m_config));
        m_userPrefs->Save();
    });
}

static void InstallLeagueRewards(Container& c) { c.Single<LeaguesRewardsConfigLoader>(); }

INSTALLER("App", InstallLeagueRewards, 1035);

}  // namespace game::events::league
