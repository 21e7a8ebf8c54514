// There are no sponsors. Power-ups unlock at the levels that the parameters name, without an introduction.
#include "engine/render/Sprite.h"
#include "foundation/signals/Reactive.h"
#include "framework/runtime/StartUp.h"
#include "shared/contracts/IBoosters.h"
#include "shared/contracts/IPowerUps.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/parameters/GameParametersBase.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;
using PowerUp = records::InventoryEnums::PowerUpItemID;

class BrandedSpell : public Object, public IBrandedSpellManager, public runtime::IInitializableWithInit {
public:
    void Init() override {}

    bool IsInit() const override { return true; }

    void BeforeReset() override {}

    void Reset() override {}

    bool IsActive() override { return false; }

    Ref<Entity> CreateBooster() override { return nullptr; }

    void SetBoosterSprite(const Ref<Image>&) override {}

    bool SetBannerSprite(const Ref<Image>&) override { return false; }

    std::string GetBrandUrl() override { return ""; }

    bool IsNonAdSpell() override { return true; }

    std::string GetCampaignName() override { return ""; }

    int GetSpawnedBoostersCount() override { return 0; }

    Ref<signals::IObservableFromEvent<bool>> OnStateActivated() override { return m_onState.AsObservable(); }

private:
    signals::ReactiveActionEvent<bool> m_onState;
};

class PowerUpsTutorial : public Object, public IPowerUpsTutorialController, public IPowerUpsTutorialDataContainer {
public:
    int GetPowerUpUnlockLevel(PowerUp powerUp) override {
        auto& order = inventory::InventoryBase::PowerUpIndexMapping();
        auto index = static_cast<std::size_t>(std::ranges::find(order, powerUp) - order.begin());
        auto levels = m_parameters->Data()->PowerUpsUnlockLevels;
        return index < std::min(order.size(), levels.size()) ? levels[index] : -1;
    }

    bool IsPowerUpUnlockedByLevel(PowerUp powerUp) override {
        return m_progress->CurrentSagaLevel() >= GetPowerUpUnlockLevel(powerUp);
    }

    bool IsPowerUpIntroductionShown(PowerUp) override { return true; }

    bool IsPowerUpIntroductionShown(int) override { return true; }

    void SetPowerIntroductionShown(int) override {}

    void UnlockPowerUp(int) override {}

    void UnlockAllPowerUps() override {}

    bool IsAnyPowerUpUnlocked() override {
        return std::ranges::any_of(inventory::InventoryBase::PowerUpIndexMapping(),
                                   [this](PowerUp powerUp) { return IsPowerUpUnlockedByLevel(powerUp); });
    }

    void CheatLockAllPowerUps() override {}

private:
    Inject<parameters::GameParametersBase> m_parameters;
    Inject<ICoreProgress> m_progress;
};

void InstallBoosters(Container& c) {
    c.Single<BrandedSpell, IBrandedSpellManager>();
    c.Single<PowerUpsTutorial, IPowerUpsTutorialController, IPowerUpsTutorialDataContainer>();
}

STAND_IN(InstallBoosters);
START_UP(42, IBrandedSpellManager);

}  // namespace
}  // namespace game::standins
