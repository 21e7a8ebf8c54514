// CoreProgress: how far the player is, as the inventory counts it.
#pragma once
#include "engine/core/Container.h"
#include "shared/contracts/IInventory.h"

namespace game::bases {

class CoreProgress : public Object, public contracts::ICoreProgress {
public:
    int PlayerLevel() override { return m_inventory->GetPlayerLevel(); }

    int CurrentSagaLevel() override { return m_inventory->GetSagaLevel(); }

    int PlayerXp() override { return m_inventory->GetPlayerXp(); }

    int CurrentLevelNumber() override { return m_inventory->GetCurrentLevel(); }

    void SetCurrentLevelNumber(int levelNumber) override;

private:
    Inject<contracts::IInventory> m_inventory;
};

}  // namespace game::bases
