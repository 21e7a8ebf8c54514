// CoreLevelPowerUpFreeAdapter: the free uses that a multi-day offer grants, as they were when the level was loaded.
#pragma once
#include "engine/scene/Scene.h"
#include "framework/signals/Reactive.h"
#include "shared/Forward.h"
#include "shared/contracts/IPowerUps.h"

namespace game::boosters {

class CoreLevelPowerUpFreeAdapter : public Object,
                                    public contracts::IPowerUpFreeProvider,
                                    public IInitialize,
                                    public IDisposable {
public:
    void Initialize() override;
    void Dispose() override;

    std::vector<PowerUp> GetAvailableFreePowerUps() override;  // The list is empty while no offer runs.
    bool IsPowerUpFree(PowerUp powerUp) override;
    void SetPowerUpFreeStatus(PowerUp powerUp, bool isAvailable) override;
    Ref<signals::IObservableFromEvent<bool>> OnPowerUpStatusChange() override;

private:
    void OnSceneLoaded(const SceneLoaded& loaded);

    Inject<contracts::IXDayOfferDataProvider> m_xDayOfferEventDataProvider;
    std::vector<PowerUp> m_specialFeaturesList;
};

}  // namespace game::boosters
