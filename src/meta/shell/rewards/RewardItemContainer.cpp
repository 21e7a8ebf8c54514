/*
 * Turns the items of a reward into icons and keeps them in two lists: those that have a target to
 * fly to, and those that do not. AddIcon does this sorting for both containers. The base class
 * builds all icons within Setup, while the derived one prepares empty slots and lets a routine
 * fill them over time. Claiming launches the first list and destroys the second.
 */
#include "meta/shell/rewards/RewardItemContainer.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/ui/Image.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/INimbraAlbum.h"
#include "shared/contracts/IShop.h"
#include "shared/inventory/InventoryHelper.h"
#include "shared/ui/controls/FrameBadgeBase.h"
#include "shared/ui/floaters/RewardObjectFloaterTargeting.h"

namespace game::shell {

using records::ItemType;
using ui::RewardObjectFloaterTargeting;

bool RewardItemContainer::IsShown(const records::IRewardItem& item) {
    return item.Amount() >= 1 && !records::IsHiddenPassItem(item);
}

void RewardItemContainer::Setup(const Ref<records::Reward>& reward, float overrideHeightScale) {
    // Clearing comes before the check, so a null or empty reward leaves no old icons behind.
    ClearItems();
    if (!reward || reward->items.empty()) return;
    auto itemTemplate = Owner()->Child(0), avatarTemplate = Owner()->Child(1);
    for (auto& item : reward->items) {
        if (!IsShown(*item)) continue;
        // Avatars ignore the height scale, while other icons are stretched in height only.
        if (item->ItemType() == ItemType::Avatar)
            AddIcon(avatarTemplate, Owner(), *item, {1, 1});
        else
            AddIcon(itemTemplate, Owner(), *item, {1, overrideHeightScale});
    }
    // The templates are only hidden, so a later Setup can copy them again. AddIcon activates each
    // copy, whatever the state of its template.
    itemTemplate->SetActive(false);
    avatarTemplate->SetActive(false);
}

void RewardItemContainer::AddIcon(const Ref<Entity>& original, const Ref<Entity>& parent,
                                  const records::IRewardItem& item, Vec2 scale) {
    auto rewardItem = New<records::RewardItem>();
    rewardItem->SetData(item);
    auto icon = Instantiate(original, parent, m_diContainer);
    icon->SetLocalScale(scale);
    icon->SetActive(true);
    if (item.ItemType() != ItemType::Avatar)
        icon->FindInChildren<Image>()->SetSprite(m_shopSpriteMapping->GetItemSprite(rewardItem));
    else if (auto badge = icon->FindInChildren<ui::FrameBadgeBase>())
        badge->SetBadge(m_badgeSpriteMapping->GetPlayerBadge(item.ItemID()));
    if (auto label = icon->FindDeep("Label"))
        label->Find<RichText>()->SetText(inventory::InventoryHelper::GetItemCountText(item));

    // Each icon goes into just one list, because ClaimItems treats the two differently.
    if (auto targeting = icon->Find<RewardObjectFloaterTargeting>(); ShouldFloat(targeting, *rewardItem))
        m_floaters.push_back(targeting);
    else
        m_items.push_back(icon);
}

bool RewardItemContainer::ShouldFloat(const Ref<RewardObjectFloaterTargeting>& targeting,
                                      const records::RewardItem& rewardItem) {
    // This is more than a test: Init prepares the targeting for the Run in ClaimItems.
    if (!targeting || !targeting->Init(rewardItem)) return false;
    // An envelope stays in place if the album can reveal it. Without an album provider, it flies
    // like the rest.
    return rewardItem.itemType != ItemType::Envelope || !m_nimbraAlbumDataProvider ||
           !m_nimbraAlbumDataProvider->CanRevealEnvelopeIntoAlbum();
}

void RewardItemContainer::ClaimItems(bool resetRotation) {
    // This also ends SpawnItems, so no new icon appears after the claim.
    StopAllRoutines();
    // The floaters are taken out of the member list, or ClearItems below would destroy them in
    // flight.
    for (auto& floater : std::exchange(m_floaters, {})) {
        if (!floater) continue;
        // Under the popup host they no longer depend on this container's entity, and Keep::World
        // holds them where they are on screen.
        floater->Owner()->SetParent(ui::PopupHost::Instance()->RewardContainer(), Keep::World);
        if (resetRotation) floater->Owner()->SetAngle(0);
        floater->Run();
    }
    ClearItems();
}

void RewardItemContainer::ClearItems() {
    for (auto& floater : std::exchange(m_floaters, {}))
        if (floater) Destroy(floater->Owner());
    for (auto& item : std::exchange(m_items, {}))
        if (item) Destroy(item);
}

void FlyingRewardItemContainer::Describe(Fields& f) {
    f("m_emptySceneObject", m_emptySceneObject)("m_itemTemplate", m_itemTemplate);
    f("m_avatarTemplate", m_avatarTemplate);
}

void FlyingRewardItemContainer::Setup(const Ref<records::Reward>& reward, float overrideScale) {
    if (!reward || reward->items.empty()) return;
    StopAllRoutines();
    m_items.clear();
    m_floaters.clear();
    m_slots.clear();
    m_rewardsSpawned = 0;
    // The filter below removes entries, so it works on a copy and leaves the caller's list as it
    // was.
    m_cachedReward = New<records::Reward>(*reward);
    // Avatars are kept here whatever their amount.
    std::erase_if(m_cachedReward->items,
                  [](auto& item) { return item->ItemType() != ItemType::Avatar && !IsShown(*item); });
    m_cachedHeightScale = overrideScale;
    while (m_slots.size() < m_cachedReward->items.size())
        m_slots.push_back(Instantiate(m_emptySceneObject, Owner(), m_diContainer));
    StartRoutine(SpawnItems());
}

Routine FlyingRewardItemContainer::SpawnItems() {
    double start = Time::Now();
    while (m_rewardsSpawned < m_slots.size()) {
        // Times are counted from the start, so a slow frame does not push back all later icons. At
        // 0.25 s apart, the third is due 0.5 s after the start.
        double due = start + m_delayBetweenItems * static_cast<double>(m_rewardsSpawned);
        co_await Seconds(static_cast<float>(due - Time::Now()));
        // SpeedUpAnims carries on from this same counter, so no item is created twice.
        CreateRewardItem(m_rewardsSpawned++);
        audio::Core::PostEvent("ui/purchaseflow/rewards/spawnitem");
    }
    Signals::Send<AnimationsComplete>();
}

void FlyingRewardItemContainer::CreateRewardItem(std::size_t index) {
    auto& item = *m_cachedReward->items[index];
    // Of four slots, item 0 gets slot 3 and item 3 gets slot 0.
    auto& slot = m_slots[m_slots.size() - 1 - index];
    bool isAvatar = item.ItemType() == ItemType::Avatar;
    if (auto animator = slot->Find<ClipPlayer>()) animator->SetEnabled(true);
    AddIcon(isAvatar ? m_avatarTemplate : m_itemTemplate, slot, item, {m_cachedHeightScale, m_cachedHeightScale});
}

void FlyingRewardItemContainer::SpeedUpAnims() {
    // The routine must stop before the loop, or it would later send the signal a second time.
    StopAllRoutines();
    while (m_rewardsSpawned < m_slots.size()) CreateRewardItem(m_rewardsSpawned++);
    Signals::Send<AnimationsComplete>();
}

COMPONENT(RewardItemContainer);
COMPONENT(FlyingRewardItemContainer);

}  // namespace game::shell
