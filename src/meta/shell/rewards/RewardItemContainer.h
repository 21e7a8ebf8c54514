// The icons of a reward in a popup. When the reward is claimed, they fly to the places where their items are kept.
#pragma once
#include "engine/scene/Entity.h"
#include "foundation/records/RewardItem.h"
#include "shared/Forward.h"

namespace game::shell {

// Shows all icons at once. Its first child is the template of an item, and its second that of an avatar.
class RewardItemContainer : public Component {
public:
    virtual void Setup(const Ref<records::Reward>& reward, float overrideHeightScale = 1);
    void ClaimItems(bool resetRotation);  // Launches the icons that can fly and destroys the others.
    void ClearItems();
    bool ShouldFloat(const Ref<ui::RewardObjectFloaterTargeting>& targeting, const records::RewardItem& rewardItem);

protected:
    static bool IsShown(const records::IRewardItem& item);
    void AddIcon(const Ref<Entity>& original, const Ref<Entity>& parent, const records::IRewardItem& item, Vec2 scale);

    std::vector<Ref<Entity>> m_items;
    std::vector<Ref<ui::RewardObjectFloaterTargeting>> m_floaters;
    Inject<Container> m_diContainer;

private:
    Inject<contracts::IShopSpriteMapping> m_shopSpriteMapping;
    Inject<records::IBadgeSpriteMapping> m_badgeSpriteMapping;
    Inject<contracts::INimbraAlbumDataProvider> m_nimbraAlbumDataProvider{Optional};
};

// Shows the icons one after another, each in a slot of its own. The last slot is filled first.
class FlyingRewardItemContainer : public RewardItemContainer {
public:
    struct AnimationsComplete {};  // This signal is sent once all icons are shown.

    void Describe(Fields& f) override;
    void Setup(const Ref<records::Reward>& reward, float overrideScale = 1) override;
    void SpeedUpAnims();  // Shows the remaining icons at once.

private:
    Routine SpawnItems();
    void CreateRewardItem(std::size_t index);

    Ref<Entity> m_emptySceneObject, m_itemTemplate, m_avatarTemplate;
    float m_delayBetweenItems = 0.25f;  // Seconds.
    std::vector<Ref<Entity>> m_slots;
    std::size_t m_rewardsSpawned = 0;
    Ref<records::Reward> m_cachedReward;
    float m_cachedHeightScale = 1;
};

}  // namespace game::shell
