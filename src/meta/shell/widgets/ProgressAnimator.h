// ProgressAnimator: the character that walks along the journey's progress dots. It idles whenever nothing else plays.
#pragma once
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

    void OnEnabled() override { RegisterUpdate(); }

    void OnDisabled() override { UnregisterUpdate(); }

    void OnUpdate() override;

    void Play(ProgressAnimationType sequence, bool clear);

private:
    Animations m_animations;
    float m_idleVariationChance = 0.1f;
};

}  // namespace game::shell
