/*
 * Reports the player's progress to Google Play Games, driven by three signals. The start of the
 * game sends the saga level once; if the player is not signed in yet, a pending flag leaves this
 * to the sign-in signal. A won level outside NimbraPeak sends its own event and the saga level
 * again, whatever the session flags say. Events are first recorded on the client and then uploaded
 * together, so RecordEvent has to come before UploadEvents.
 */
#include "shared/services/GooglePlayGameStatsService.h"

#include "engine/core/Game.h"
#include "foundation/records/Players.h"
#include "shared/contracts/IGooglePlayGames.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/IPlayerProfile.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::services {

using namespace contracts;
using This = GooglePlayGameStatsService;

void GooglePlayGameStatsService::Initialize() {
    m_subscriptions.Add(Signals::Connect<BeforeGameStartEvent>(this, &This::OnGameStarted));
    m_subscriptions.Add(Signals::Connect<GooglePlayAuthenticated>(this, &This::OnGooglePlayAuthenticated));
    m_subscriptions.Add(Signals::Connect<LevelCompleted>(this, &This::OnLevelCompleted));
}

void GooglePlayGameStatsService::Dispose() { m_subscriptions.Clear(); }

bool GooglePlayGameStatsService::IsEnabled() const { return m_gameParameters->Data()->GooglePlayGameStatsEnabled; }

void GooglePlayGameStatsService::OnLevelCompleted(const LevelCompleted& level) {
    // A level that ends while the player is signed out is not reported later: no pending flag is
    // set for it.
    if (!IsEnabled() || !level.IsCompleted || level.Mode == records::LevelType::NimbraPeak ||
        !m_client->IsAuthenticated())
        return;
    auto& medals = m_playerProfile->GetEventMedals();
    m_client->RecordEvent("level_completed", {{"first_try_wins", m_playerStatistics->IsCurrentLevelFirstTryAttempt()},
                                              {"birds_spawned", m_playerStatistics->GetBirdsSpawnedInLevel()},
                                              {"gold_medals", medals.GoldMedals()},
                                              {"silver_medals", medals.SilverMedals()},
                                              {"bronze_medals", medals.BronzeMedals()}});
    RecordProgression();
    m_client->UploadEvents();
}

void GooglePlayGameStatsService::OnGameStarted() {
    if (!IsEnabled() || m_sessionProgressionUploaded) return;
    if (m_client->IsAuthenticated())
        UploadSessionProgression();
    else
        m_sessionProgressionUploadPending = true;
}

// A sign-in before the game starts does nothing here, as nothing is pending; OnGameStarted then
// finds the player signed in and uploads. The pending flag is never cleared, so it is the uploaded
// flag that keeps a second sign-in from sending again.
void GooglePlayGameStatsService::OnGooglePlayAuthenticated() {
    if (IsEnabled() && !m_sessionProgressionUploaded && m_sessionProgressionUploadPending) UploadSessionProgression();
}

void GooglePlayGameStatsService::RecordProgression() {
    m_client->RecordEvent("progressUpdate", {{"currentProgress", m_inventory->GetSagaLevel()}});
}

void GooglePlayGameStatsService::UploadSessionProgression() {
    // Set before the client is called, so a signal that arrives during the calls finds the upload
    // already taken.
    m_sessionProgressionUploaded = true;
    RecordProgression();
    m_client->UploadEvents();
}

static void InstallGameStats(Container& c) { c.Single<GooglePlayGameStatsService>(); }

INSTALLER("App", InstallGameStats);

}  // namespace game::services
