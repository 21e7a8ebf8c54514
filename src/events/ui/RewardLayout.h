// SeasonPassRewardLayout shows what several bundles hold as one grid of rewards. Its template is
// ui/events/RewardLayout.
//   m_layout->ShowItems(items, m_badges.Get(), m_sprites.Get());
//   for (auto& view : m_layout->Items()) ...
// SeasonPassAvatarsContainer shows the avatars among the rewards of a track. Its template is ui/events/AvatarRow. If
// its container has a grid, many avatars shrink and take several lines, so that they stay in their place.
#pragma once
#include "engine/ui/LayoutGroup.h"
#include "events/framework/SinglePlayerEvent.h"
#include "events/ui/SeasonPassItemReward.h"

namespace game::events {

class EventAvatarService;
class EventFrameBadge;
struct EventAvatarData;

class SeasonPassRewardLayout : public Component {
public:
    using Reward = records::InventoryItemStacked;
    using Bundle = Ref<records::InventoryItemBundle>;

    void Describe(Fields& f) override;

    // Replaces what is shown. The functions below are its steps.
    void ShowItems(const std::vector<Reward>& items, const Ref<records::IBadgeSpriteMapping>& badges,
                   const Ref<contracts::IShopSpriteMapping>& sprites);

    // Converts the items, adds up those with the same id, leaves out those that are never shown, and sorts the rest.
    SeasonPassRewardLayout& WithBundles(const std::vector<Bundle>& bundles);
    SeasonPassRewardLayout& WithBadgeSprite(const Ref<records::IBadgeSpriteMapping>& mapping);
    SeasonPassRewardLayout& WithShopSprite(const Ref<contracts::IShopSpriteMapping>& mapping);
    SeasonPassRewardLayout& Setup();  // Adds the views to those that are there.
    void CleanContainers();

    // The views of the last Setup. One whose item cannot be shown has destroyed itself, and its reference is null.
    const std::vector<Ref<SeasonPassItemReward>>& Items() const { return m_views; }

    const Ref<SeasonPassItemReward>& RewardTemplate() const { return m_rewardTemplate; }

    static bool IsLeftOut(const Reward& item);  // Passes, their tokens and orbs are never shown as rewards.
    // The items come in the order in which their ids first appear. Bundles may be null.
    static std::vector<Reward> GetRewardsCombinedByItemID(const std::vector<Reward>& items);
    static std::vector<Reward> GetRewardsCombinedByItemID(const std::vector<Bundle>& bundles);

private:
    void SetCellSize(Vec2 size);

    void MoveBestToFront();

    Ref<SeasonPassItemReward> m_rewardTemplate, m_bestTemplate;
    Ref<GridLayout> m_grid;
    Ref<Entity> m_best;             // The parent of the three best rewards. Without it, all are in the grid.
    Ref<Entity> m_rest;             // Hides while the grid has nothing to show. It may be missing.
    Vec2 m_startSize, m_smallSize;  // Of a cell. The small size is for more than ten rewards.

    std::vector<Reward> m_items;
    std::vector<Ref<SeasonPassItemReward>> m_views;
    Ref<records::IBadgeSpriteMapping> m_badgeSprites;
    Ref<contracts::IShopSpriteMapping> m_shopSprites;
    Inject<contracts::IRewardManager> m_rewardManager;
    Inject<Container> m_container;
};

class SeasonPassAvatarsContainer : public Component {
public:
    using Items = std::vector<records::InventoryItemStacked>;
    using Tiers = std::vector<SinglePlayerEventReward>;

    void Describe(Fields& f) override;

    // Each call adds avatars. Without any, the title hides.
    void SetupAvatarsContainer(const std::vector<Items>& rewards);
    void SetupAvatarsContainer(const Tiers& rewards, const Tiers& paidRewards);

protected:
    virtual void Show(const std::vector<EventAvatarData>& avatars);

    Ref<Entity> m_container, m_avatarsTitle;
    Ref<EventFrameBadge> m_frameBadge;
    bool m_showAvatarOnly = false;  // If true, neither the tier nor a lock is shown.

private:
    void FitAvatars();

    Vec2 m_room;  // The size of the container as the template has it.
    Inject<EventAvatarService> m_avatarService;
    Inject<Container> m_diContainer;
};

// The avatars of the challenge at the end of a track, or a default object if there are none.
class SeasonPassChallengeModeAvatarsContainer : public SeasonPassAvatarsContainer {
public:
    SeasonPassChallengeModeAvatarsContainer() { m_showAvatarOnly = true; }

    void Describe(Fields& f) override;

protected:
    void Show(const std::vector<EventAvatarData>& avatars) override;

private:
    Ref<Entity> m_defaultAvatar;
};

}  // namespace game::events
