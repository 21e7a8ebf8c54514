// LifeManagerBase: the lives that a player needs to begin a level, as shared code sees them.
//   if (!m_lifeManager->HasAnyKindOfLives()) OfferLives();
#pragma once
#include "engine/core/Container.h"
#include "shared/Forward.h"
#include "shared/contracts/IInventory.h"

namespace game::server {
struct PlayerStateResponse;
}

namespace game::bases {

class LifeManagerBase : public Object, public contracts::ILifeManager {
public:
    static inline const std::string UnlimitedLivesStart = "UserDataUnlimitedLivesStartTime";  // A key of the user data.

    Ref<contracts::IInventory> Inventory() override { return m_inventory; }

    void SetInventory(const Ref<contracts::IInventory>& inventory) override {
        static_cast<Ref<contracts::IInventory>&>(m_inventory) = inventory;
    }

    void ConsumeLifeReward(records::AddLifeUpdateMode updateMode) override;

    bool HasAnyKindOfLives() { return IsUnlimitedLivesEnabled() || GetLives(true) > 0; }

    virtual void ConsumeLife() = 0;
    virtual int GetLives(bool updateLives) = 0;  // The flag first adds those that time has brought.
    virtual void AddLives(int amount, bool callLivesChangedEvent, bool ignoreMaxLives,
                          bool callLivesChangedOnFloatingEvent) = 0;
    virtual void AddLives(int amount, records::AddLifeUpdateMode addLifeUpdate, bool ignoreMaxLives) = 0;
    virtual bool IsUnlimitedLivesEnabled() = 0;
    virtual void ConsumeLifeRefillProduct(const parameters::IngameProduct& product, const std::string& usedCurrency,
                                          const std::string& placement) = 0;
    virtual float GetSecondsToNextLife() = 0;  // It is negative if none is on its way.

    virtual void UpdatePlayerStateResponse(const server::PlayerStateResponse&) {}  // It may change the most lives.

private:
    Inject<contracts::IInventory> m_inventory;
};

}  // namespace game::bases
