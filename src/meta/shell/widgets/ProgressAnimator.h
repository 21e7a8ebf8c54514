// ProgressAnimator: the character that walks along the journey's progress dots. It idles whenever nothing else plays.
#pragma once
#include "engine/core/Random.h"
#include "shared/ui/animators/SkeletalGraphicAnimator.h"

namespace game::shell {

class ProgressAnimator : public ui::SkeletalGraphicAnimator {
public:
    ENUM_MEMBER(ProgressAnimationType, idle, treasure, move, celebrate, reward, greet)

    struct Animations {
        std::vector<Animation> move{Animation("Move"), Animation("Move_02")};
        Animation greet{"Welcome"}, idle{"Standing"}, treasure{"Treasure"};
        std::vector<Animation> idleVariations{Animation("Idle"), Animation("IdleVar_1"), Animation("IdleVar_2"),
                                              Animation("IdleVar_3")};
        Animation celebrate{"Level Complete"}, reward{"RewardRecieved"};

        void Describe(Fields& f);
    };

    void Describe(Fields& f) override;

    void OnEnabled() override;

    void OnDisabled() override { UnregisterUpdate(); }

    void OnUpdate() override;

    void Play(ProgressAnimationType sequence, bool clear);

private:
    void SetAnyOf(const std::vector<Animation>& animations);

    Animations m_animations;
    float m_idleVariationChance = 0.1f;
    Random m_random{static_cast<uint64_t>(Time::Frame())};  // Idling must not change what the next level spawns.
};

}  // namespace game::shell
