// No advice, no sponsors; power-ups need no introduction.
#include "engine/render/Sprite.h"
#include "foundation/signals/Reactive.h"
#include "framework/runtime/StartUp.h"
#include "shared/contracts/IBoosters.h"
#include "shared/contracts/IPowerUps.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;
using PowerUp = records::InventoryEnums::PowerUpItemID;

class BoosterAdvice : public Object, public IBoosterAdviceManager {
public:
    bool ShouldShowBoosterAdvice(bool) override { return false; }
};

class BrandedSpell : public Object, public IBrandedSpellManager {
public:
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
    int GetPowerUpUnlockLevel(PowerUp) override { return -1; }

    bool IsPowerUpUnlockedByLevel(PowerUp) override { return true; }

    bool IsPowerUpIntroductionShown(PowerUp) override { return true; }

    bool IsPowerUpIntroductionShown(int) override { return true; }

    void SetPowerIntroductionShown(int) override {}

    void UnlockPowerUp(int) override {}

    void UnlockAllPowerUps() override {}

    bool IsAnyPowerUpUnlocked() override { return true; }

    void CheatLockAllPowerUps() override {}
};

void InstallBoosters(Container& c) {
    c.Single<BoosterAdvice, IBoosterAdviceManager>();
    c.Single<BrandedSpell, IBrandedSpellManager>();
    c.Single<PowerUpsTutorial, IPowerUpsTutorialController, IPowerUpsTutorialDataContainer>();
}

STAND_IN(InstallBoosters);
START_UP(42, IBrandedSpellManager);

}  // namespace
}  // namespace game::standins
