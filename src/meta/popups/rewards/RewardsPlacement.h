// RewardsPlacement lays the items of a reward out in arched rows. They rise one by one from an origin, such as a chest,
// and then float in their places.
#pragma once
#include "engine/scene/Entity.h"
#include "engine/tween/Ease.h"
#include "foundation/records/RewardDisplay.h"
#include "shared/Forward.h"

namespace game::popups {

class RewardsPlacement : public Component {
public:
    using Forms = std::vector<records::RewardForm>;

    struct RowSetup {
        int MaxItemsForRow = 3;
        Vec2 Offset;
        float HorizontalSpacing = 150;
        float ArcCurvature = 30;  // The ends of the row are this much lower than its middle.
        void Describe(Fields& f);
    };

    struct PlacementSetup {
        std::vector<RowSetup> Rows;
        void Describe(Fields& f);
        int MaxItemsForSetup() const;
    };

    void Describe(Fields& f) override;
    void OnEnabled() override;

    Task<> SpawnRewardsAsync(Forms items);  // It ends when the last item has arrived.
    // The index is the item's position in the list that was given to SpawnRewardsAsync. Returns null if it is not
    // shown.
    Ref<Entity> GetSpawnedItem(std::size_t index) const;
    // Stops all movement and makes the items opaque, so that they are ready to fly to their targets.
    void StopAllFloatingAnimaitons();
    void ClearSpawnedItems();

    // The special items come first in the sorted list, and share the first row.
    const PlacementSetup& GetUsedPlacementSetup(int itemAmount, int specialFirstRowItemCount, const Forms& items) const;
    // Returns limits that give each kind of item a row of its own, for as many rows as that makes sense.
    static std::vector<int> GetAmountLimitsByRow(const PlacementSetup& setup, int specialFirstRowItems,
                                                 const Forms& items);

    Ref<std::vector<Ref<Entity>>> ListOfInstantiatedFlierObjects;  // If it is set, each new item is added to it.

private:
    struct RewardItemData {
        Ref<Entity> ItemSceneObject;
        Ref<ui::RewardObjectFloater> RewardFloater;
        Ref<CanvasGroup> ItemCanvasGroup;
        Vec2 FinalAnchoredPosition;
        float FinalScale = 1;
    };

    Ref<Entity> GetCurrentContainerRect() const;
    void PlaceRewards(const PlacementSetup& setup, int specialFirstRowItems, const Forms& items);
    void AddRowItems(const RowSetup& row, int count, int rowIdentifier);
    void PutAtStart(const RewardItemData& item);
    void SetRewards(const Forms& rewards);
    void FaceOrigin(const Ref<Entity>& item) const;
    void AnimateItemWithTween(const RewardItemData& item);
    void StartFloatingAnimation(const RewardItemData& item);

    Ref<Entity> m_itemTemplate, m_rewardsContainer, m_originTransform;
    std::vector<PlacementSetup> m_placementSetups;
    float m_singleRewardScaleFactor = 1.5f;
    bool m_animateFromOrigin = true, m_rotateTowardsOrigin = true, m_enableFloatingAnimation = true;
    float m_rotationOffset = 0;  // Degrees.
    float m_animationDuration = 0.5f, m_itemAnimationDelay = 0.1f, m_overallAnimationDelay = 0;
    float m_startScale = 0, m_targetScale = 1, m_scaleDuration = 0.5f;
    float m_startAlpha = 0, m_alphaDuration = 0.5f;
    float m_floatMaxYOffset = 20, m_durationOfFloatingAnimation = 1;
    Ease m_easeType = Ease::OutQuad, m_scaleEaseType = Ease::OutBack, m_alphaEaseType = Ease::OutQuad;
    Ease m_floatEaseType = Ease::InOutSine;

    std::vector<RewardItemData> m_spawnedItemsData;
    std::vector<std::size_t> m_givenIndexes;  // Tells where each sorted item was in the caller's list.
    CancelSource m_spawning;
    Inject<Container> m_diContainer;
};

}  // namespace game::popups
