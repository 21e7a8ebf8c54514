// MultiplierBar shows the multipliers of a win streak as a row of blocks, with the player's block lit.
// Its template is ui/events/MultiplierBar.
#pragma once
#include "engine/core/Math.h"
#include "engine/scene/Component.h"
#include "shared/contracts/IEventScreens.h"

namespace game::events {

class MultiplierBar : public Component, public contracts::IStreakMultiplierBar {
public:
    void Describe(Fields& f) override;

    Ref<Entity> SceneObject() const override { return Owner(); }

    // A streak beyond the last block counts as the last block.
    void Setup(int winStreak, const std::vector<int>& multipliers);
    void AnimateLossAversion(int winStreak, const std::vector<int>& multipliers) override;
    void AnimateMultiplierIncrease(int oldWinStreak, int newWinStreak, const std::vector<int>& multipliers);

private:
    struct Look {
        Color block, text;
    };

    int TierOf(int winStreak) const;
    void Paint(int tier, const Look& look);
    void AnimateBlockColor(int tier, const Look& from, const Look& to);
    Task<> AnimateAsync(int tier);
    Task<> AnimateIncreaseAsync(int oldTier, int newTier);
    Task<> Wait(int milliseconds);

    Look Selected() const { return {m_selectedMultiplier, m_selectedTextMultiplier}; }

    Look Empty() const { return {m_emptyMultiplier, m_emptyTextMultiplier}; }

    std::vector<Ref<Entity>> m_multipliers;
    Color m_selectedMultiplier, m_emptyMultiplier, m_lossAversionMultiplier;
    Color m_selectedTextMultiplier, m_emptyTextMultiplier;
    // All times are in milliseconds.
    int m_multiplierAnimationDelay = 250, m_multiplierPreAnimationDelay = 600;
    int m_multiplierIncreaseAnimationDelay = 300, m_ColorAnimationDuration = 250;
};

}  // namespace game::events
