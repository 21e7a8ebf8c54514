// There are no sponsors.
#include "engine/render/Sprite.h"
#include "foundation/signals/Reactive.h"
#include "framework/runtime/StartUp.h"
#include "shared/contracts/IBoosters.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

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

void InstallBoosters(Container& c) { c.Single<BrandedSpell, IBrandedSpellManager>(); }

STAND_IN(InstallBoosters);
START_UP(42, IBrandedSpellManager);

}  // namespace
}  // namespace game::standins
