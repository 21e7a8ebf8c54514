// Launches rewards that no container shows: one flier for an item, or a stream of trophies.
#pragma once
#include "engine/scene/Entity.h"
#include "foundation/records/RewardDisplay.h"
#include "shared/Forward.h"
#include "shared/contracts/IRewardScreens.h"

namespace game::shell {

class UIEventUtils {
public:
    using Targeting = Ref<ui::RewardObjectFloaterTargeting>;
    using WaitUntilCondition = Func<bool, float>;

    // onComplete is called when the flier arrives, or at once if it cannot fly. callbackObj gets the launched flier.
    static void ProcessFloatingRewards(const Targeting& rewardTemplate, const Ref<Sprite>& sprite, Vec2 startPosition,
                                       const records::InventoryItemStacked& reward,
                                       const Ref<Container>& injectContainer, Action<> onComplete = {},
                                       Action<Targeting> callbackObj = {}, float speedMultiplier = 1,
                                       bool highlightTarget = true);
    static void ProcessFloatingRewards(const Targeting& rewardTemplate, const Ref<Sprite>& sprite, Vec2 startPosition,
                                       const records::RewardForm& rewardForm, const Ref<Container>& injectContainer,
                                       Action<> onComplete = {}, Action<Targeting> callbackObj = {});

    // Waits until the condition holds. Its argument is the time that has passed, as a fraction of the period.
    static Routine WaitUntil(float period, WaitUntilCondition func);
};

class FlyingTrophiesSpawner : public Object, public contracts::IFlyingTrophiesSpawner {
public:
    // With clearPrevious, earlier fliers go on, but ClearSpawnedFliers no longer reaches them.
    Task<> SpawnFliersAsync(Ref<records::TrophiesSpawnerData> data, CancelToken ct, bool clearPrevious) override;
    void ClearSpawnedFliers() override;

private:
    void SpawnFlier(const records::TrophiesSpawnerData& data);

    std::vector<Ref<Entity>> m_spawnedFloaters;
    Inject<Factory<ui::RewardObjectFloater>> m_rewardObjectFloaterFactory;
    Inject<contracts::IShopSpriteMapping> m_spriteMapping;
};

}  // namespace game::shell
