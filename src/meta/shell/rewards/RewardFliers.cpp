/*
 * Sends reward icons flying across the screen in two separate ways. The static helpers build one
 * flier from a template and launch it, and they report completion even when no flight takes place.
 * The spawner streams fliers from a factory with a short pause between them and remembers their
 * entities, so that they can be destroyed together.
 */
#include "meta/shell/rewards/RewardFliers.h"

#include "engine/core/Game.h"
#include "engine/scene/Assets.h"
#include "engine/ui/Image.h"
#include "foundation/records/RewardItem.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/IShop.h"
#include "shared/ui/floaters/RewardObjectFloater.h"
#include "shared/ui/floaters/RewardObjectFloaterTargeting.h"

namespace game::shell {

using ui::RewardObjectFloater;
using Targeting = UIEventUtils::Targeting;

// Returns null if an argument is missing, which Launch accepts as a flight that cannot happen.
static Targeting MakeFlier(const Targeting& original, const Ref<Sprite>& sprite, const Ref<Container>& services) {
    if (!original || !sprite || !services) {
        LogError("Could not process flying item");
        return nullptr;
    }
    auto flier = Instantiate(original, ui::PopupHost::Instance()->RewardContainer(), services);
    flier->Owner()->SetActive(true);
    flier->Owner()->FindInChildren<Image>()->SetSprite(sprite);
    return flier;
}

// Run takes over onComplete only once Init has accepted the form. Otherwise the unused flier is
// destroyed and onComplete is called here, so a caller waiting for it still goes on, but
// onLaunched is skipped.
static void Launch(const Targeting& flier, const records::RewardForm& form, Vec2 start, const Action<>& onComplete,
                   const Action<Targeting>& onLaunched) {
    if (flier && flier->Init(form)) {
        flier->Owner()->SetPosition(start);
        flier->Run(onComplete);
        if (onLaunched) onLaunched(flier);
        return;
    }
    if (flier) Destroy(flier->Owner());
    if (onComplete) onComplete();
}

void UIEventUtils::ProcessFloatingRewards(const Targeting& rewardTemplate, const Ref<Sprite>& sprite,
                                          Vec2 startPosition, const records::InventoryItemStacked& reward,
                                          const Ref<Container>& injectContainer, Action<> onComplete,
                                          Action<Targeting> callbackObj, float speedMultiplier, bool highlightTarget) {
    records::RewardItem item(reward);
    // An amount of zero or less skips MakeFlier, so no error is logged, and Launch still calls
    // onComplete.
    auto flier = item.amount > 0 ? MakeFlier(rewardTemplate, sprite, injectContainer) : nullptr;
    if (flier) {
        flier->HighlightsTarget = highlightTarget;
        flier->Find<RewardObjectFloater>()->OverrideSpeedMultiplier(speedMultiplier);
    }
    Launch(flier, {sprite, item.amount, item.itemType, item.itemID}, startPosition, onComplete, callbackObj);
}

void UIEventUtils::ProcessFloatingRewards(const Targeting& rewardTemplate, const Ref<Sprite>& sprite,
                                          Vec2 startPosition, const records::RewardForm& rewardForm,
                                          const Ref<Container>& injectContainer, Action<> onComplete,
                                          Action<Targeting> callbackObj) {
    Launch(MakeFlier(rewardTemplate, sprite, injectContainer), rewardForm, startPosition, onComplete, callbackObj);
}

Routine UIEventUtils::WaitUntil(float period, WaitUntilCondition func) {
    float progress = 0;
    // With a period of 2, a frame of 0.5 s adds 0.25. The sum is not capped and may step over 1,
    // so func should compare with >= and not with ==. The period must not be zero.
    co_await Until([&] { return func(progress += Time::Delta() / period); });
}

Task<> FlyingTrophiesSpawner::SpawnFliersAsync(Ref<records::TrophiesSpawnerData> data, CancelToken ct,
                                               bool clearPrevious) {
    constexpr float SECONDS_BETWEEN_FLIERS = 0.015f;
    std::erase_if(m_spawnedFloaters, [&](auto& flier) { return clearPrevious || !flier; });
    // The parent and the token are tested again before each flier, as either can change during the
    // delay. Ten fliers wait 10 × 0.015 = 0.15 s in all, because the last one is followed by a
    // delay too.
    for (int i = 0; i < data->Count && data->Parent && !ct.IsCancelled(); ++i) {
        SpawnFlier(*data);
        co_await DelayReal(SECONDS_BETWEEN_FLIERS, ct);
    }
}

void FlyingTrophiesSpawner::SpawnFlier(const records::TrophiesSpawnerData& data) {
    auto floater = m_rewardObjectFloaterFactory->Create();
    // This copies the Ref instead of pointing into the vector, so it stays valid if
    // OnTrophyCreated causes the list to change.
    auto object = m_spawnedFloaters.emplace_back(floater->Owner());
    object->SetParent(data.Parent, Keep::Local);
    object->SetLastSibling();
    object->SetPosition(data.StartPos);
    if (data.OnTrophyCreated) data.OnTrophyCreated();
    floater->SetImage(data.FloaterImage ? data.FloaterImage : m_spriteMapping->GetItemSprite(data.RewardItem));

    // An explicit target point takes precedence over the item, and ItemText is used only on this
    // path.
    if (data.TargetPos)
        floater->Init(*data.TargetPos, data.OnTrophyReachedTarget, /*useRealtime=*/true, /*destroyOnTarget=*/true,
                      /*inLevelFlyer=*/false, data.ItemText);
    else if (data.RewardItem)
        ui::RewardObjectFloaterTargeting::InitAndRun(object, *data.RewardItem, data.Parent, data.OnTrophyReachedTarget);
}

void FlyingTrophiesSpawner::ClearSpawnedFliers() {
    for (auto& flier : std::exchange(m_spawnedFloaters, {}))
        if (flier) Destroy(flier);
}

static void InstallFlyingTrophies(Container& c) {
    c.Single<FlyingTrophiesSpawner, contracts::IFlyingTrophiesSpawner>();
    // The template is looked up at each Create, not when this installer runs.
    c.Instance(Factory<RewardObjectFloater>::Make(
        [] { return Instantiate(Assets::Get<Entity>(ui::REWARD_FLIER_TEMPLATE))->Find<RewardObjectFloater>(); }));
}

INSTALLER("App", InstallFlyingTrophies);

}  // namespace game::shell
