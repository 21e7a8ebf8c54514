#include "core/boosters/powerups/CoreLevelPowerUpFreeAdapter.h"

#include "engine/core/Game.h"
#include "shared/contracts/IXDayOffer.h"

namespace game::boosters {

using Adapter = CoreLevelPowerUpFreeAdapter;

void Adapter::Initialize() { Signals::Connect<SceneLoaded>(this, &Adapter::OnSceneLoaded); }

void Adapter::Dispose() { Signals::Disconnect<SceneLoaded>(this, &Adapter::OnSceneLoaded); }

void Adapter::OnSceneLoaded(const SceneLoaded& loaded) {
    if (loaded.scene->Name() == "CoreLevel" && m_xDayOfferEventDataProvider)
        m_specialFeaturesList = m_xDayOfferEventDataProvider->GetAvailableFreePowerUps();
}

std::vector<Adapter::PowerUp> Adapter::GetAvailableFreePowerUps() {
    bool hasOffer = m_xDayOfferEventDataProvider && m_xDayOfferEventDataProvider->PlimvaleEvent();
    return hasOffer ? m_specialFeaturesList : std::vector<PowerUp>();
}

bool Adapter::IsPowerUpFree(PowerUp powerUp) { return std::ranges::count(m_specialFeaturesList, powerUp) > 0; }

void Adapter::SetPowerUpFreeStatus(PowerUp powerUp, bool isAvailable) {
    if (!isAvailable) std::erase(m_specialFeaturesList, powerUp);
    m_xDayOfferEventDataProvider->SetPowerUpFreeStatus(powerUp, isAvailable);
}

Ref<signals::IObservableFromEvent<bool>> Adapter::OnPowerUpStatusChange() {
    return m_xDayOfferEventDataProvider->OnPowerUpStatusChange();
}

static void InstallFreePowerUps(Container& c) { c.Single<Adapter, contracts::IPowerUpFreeProvider>(); }

INSTALLER("CoreLevel", InstallFreePowerUps);

}  // namespace game::boosters
