/*
 * Passes achievement calls on to the Google Play client and asks for the connection anew before
 * each one. A call made while disconnected is dropped: it is not queued, and the caller gets no
 * sign of it. The installer binds this service to the interface through which
 * ShowAchievementsCommand reaches it.
 */
#include "shared/services/AchievementPlatform.h"

#include "engine/core/Game.h"
#include "shared/contracts/IGooglePlayGames.h"
#include "shared/contracts/IOsprinServices.h"

namespace game::services {

bool GooglePlayAchievementService::IsConnected() const { return m_osprinServices->IsGooglePlayConnected(); }

void GooglePlayAchievementService::UnlockAchievement(const std::string& achievementId) {
    if (IsConnected()) m_client->UnlockAchievement(achievementId);
}

void GooglePlayAchievementService::SetStepsAtLeast(const std::string& achievementId, int steps) {
    if (IsConnected()) m_client->SetStepsAtLeast(achievementId, steps);
}

void GooglePlayAchievementService::ShowAchievementsUI() {
    if (IsConnected()) m_client->ShowAchievementsUI();
}

static void InstallAchievementPlatform(Container& c) {
    c.Single<GooglePlayAchievementService, IAchievementPlatformService>();
    c.Single<ShowAchievementsCommand>();
}

INSTALLER("App", InstallAchievementPlatform);

}  // namespace game::services
