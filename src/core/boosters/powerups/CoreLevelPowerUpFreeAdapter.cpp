/*
 * Takes a copy of the offer's free power-ups when the level scene loads and answers questions from
 * that copy. Status changes are passed on to the offer's provider, so the copy and the offer both
 * learn that a free use is gone.
 */
#include "core/boosters/powerups/CoreLevelPowerUpFreeAdapter.h"

#include "engine/core/Game.h"
#include "shared/contracts/IXDayOffer.h"

namespace game::boosters {

void CoreLevelPowerUpFreeAdapter::Initialize() {
    Signals::Connect<SceneLoaded>(this, &CoreLevelPowerUpFreeAdapter::OnSceneLoaded);
}

void CoreLevelPowerUpFreeAdapter::Dispose() {
    Signals::Disconnect<SceneLoaded>(this, &CoreLevelPowerUpFreeAdapter::OnSceneLoaded);
}

void CoreLevelPowerUpFreeAdapter::OnSceneLoaded(const SceneLoaded& loaded) {
    if (loaded.scene->Name() == "CoreLevel" && m_xDayOfferEventDataProvider)
        m_specialFeaturesList = m_xDayOfferEventDataProvider->GetAvailableFreePowerUps();
}

std::vector<CoreLevelPowerUpFreeAdapter::PowerUp> CoreLevelPowerUpFreeAdapter::GetAvailableFreePowerUps() {
    // The offer is asked again on each call, so a copy taken while it ran is no longer handed out
    // after it ends.
    bool hasOffer = m_xDayOfferEventDataProvider && m_xDayOfferEventDataProvider->PlimvaleEvent();
    return hasOffer ? m_specialFeaturesList : std::vector<PowerUp>();
}

bool CoreLevelPowerUpFreeAdapter::IsPowerUpFree(PowerUp powerUp) {
    return std::ranges::count(m_specialFeaturesList, powerUp) > 0;
}

void CoreLevelPowerUpFreeAdapter::SetPowerUpFreeStatus(PowerUp powerUp, bool isAvailable) {
    // Only a withdrawal changes the copy. A newly granted use goes to the provider and enters the
    // copy at the next load of the level.
    if (!isAvailable) std::erase(m_specialFeaturesList, powerUp);
    m_xDayOfferEventDataProvider->SetPowerUpFreeStatus(powerUp, isAvailable);
}

Ref<signals::IObservableFromEvent<bool>> CoreLevelPowerUpFreeAdapter::OnPowerUpStatusChange() {
    return m_xDayOfferEventDataProvider->OnPowerUpStatusChange();
}

static void InstallFreePowerUps(Container& c) {
    // PowerUpButton injects the class itself rather than the interface, so both are named here.
    c.Single<CoreLevelPowerUpFreeAdapter, contracts::IPowerUpFreeProvider>();
}

INSTALLER("CoreLevel", InstallFreePowerUps);

}  // namespace game::boosters
