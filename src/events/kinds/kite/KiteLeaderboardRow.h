// A row of the kite festival's leaderboard, and the panel around the list, which the player can enlarge.
#pragma once
#include "engine/Forward.h"
#include "events/ui/EventLeaderboardRow.h"
#include "shared/ui/animators/BaseAnimator.h"

namespace game::events::kite {

class KiteFestivalLeaderboardRow : public EventLeaderboardRow {
public:
    static constexpr int MaxVisibleRewards = 3;  // More rewards are shown as one chest.

    void Describe(Fields& f) override;
    void Setup(const records::Player& player, int positionOneBased, bool localPlayer, const Items& rewardItems,
               bool showPositionMedals, bool eventEnded, bool showChestForReward) override;
    void SetObjectVisibility(int position, bool showPositionMedals, bool eventEnded) override;
    Ref<Entity> CreateChestItem(records::ChestType chestType, int position) override;
    void FloatRewards(const Ref<Entity>& parentTo) override;

    void SubmitAnimation();  // An arrow rises over the row, which bounces.
    void AnimateScore(int start, int end, float seconds);

private:
    void ShowRewardsTooltip();

    Ref<ClipPlayer> m_bounceAnimator, m_arrowAnimator;
    Ref<Entity> m_rewardChest;
    Ref<Tween> m_counting;
};

class KiteLeaderboardExpandAnimator : public ui::BaseAnimator {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    void Expand() { Resize(/*isExpanded=*/true); }

    void MakeRoomBelow(float height);  // For a button. The list ends above it from then on.

    void Hide() { Resize(/*isExpanded=*/false); }

    bool IsExpanded() const { return m_isExpanded; }

private:
    void Resize(bool isExpanded);

    Ref<Entity> m_expandableRect;
    float m_expandAmount = 1400;  // The height when it is enlarged.
    float m_duration = 0.5f;      // In seconds.
    Vec2 m_initialSize;
    bool m_isExpanded = false;
};

}  // namespace game::events::kite
