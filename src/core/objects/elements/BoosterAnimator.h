// BoosterAnimator: how the booster birds move.
#pragma once
#include "core/objects/elements/SkeletalAnimator.h"
#include "engine/Forward.h"

namespace game::boosters {
// The fixed underlying type makes the enum usable by value here without its list of values.
enum class EmotionType : int;
}

namespace game::objects {

class BoosterAnimator : public SkeletalAnimator {
public:
    // These are defaults: each entry names an animation of the puppet, and Describe offers each as
    // a field under its own name. A new member has to be added there too.
    struct Animations {
        Animation idle{"IdleLoop",
                       true,
                       1,
                       {{"IdleBlink", false, 0.5f},
                        {"IdleBlink2", false, 0.5f},
                        {"Activity1", false, 0.1f},
                        {"Activity2", false, 0.1f},
                        {"Activity3", false, 0.1f}}};
        Animation attack1{"Attack1"}, attack2{"Attack2"}, attack3{"Attack3"};
        Animation created{"Created"}, fall{"Fall"}, merge{"Merge"}, triggered{"Triggered"}, triggered2{"Triggered2"};
        Animation streak{"Streak"}, preLevelBooster{"PrelevelBooster"};
        // The second value makes it a loop. The frozen state lasts until another call replaces it,
        // while the break plays once.
        Animation frozenLoop{"FrozenLoop", true}, frozenBreak{"FrozenBreak"};
        Animation chargedBoosterAppear{"ChargeablelBooster", true};
        Animation angry{"Angry"}, celebration{"Celebration"}, celebrationPlusMoves{"Celebration +moves"}, cry{"Cry"};
        Animation disappointment{"Disappointment"}, excitement{"Excitement"}, fabulous{"Fabulous"}, great{"Great"};
        Animation last3Moves{"Last3Moves"}, last5Moves{"Last5Moves"}, soClose{"SoClose"}, wellDone{"WellDone"};
        Animation winLastMove{"WinLastMove"};
        void Describe(Fields& f);
    };

    void Describe(Fields& f) override;
    void OnDisabled() override;

    // Pass true for a booster that comes out of the ice; either way the idle loop follows.
    void Created(bool frozen);
    void Frozen();
    void Streak();
    // Like Streak, it falls back to the plain creation if the puppet lacks the animation.
    void PreLevelBooster();
    void Trigger();
    void Merge();
    void Attack(int level);  // 0 to 2; none for others
    // Does nothing for a number outside the table or an animation that the puppet lacks.
    void PlayEmotion(boosters::EmotionType emotion);
    void PlayIfAnimationAvailable(const Animation& animation);  // Afterwards, the old one continues.
    void ChargedBoosterAppear();
    // Plays the creation with nothing beneath it, unlike Created, which puts the idle loop there.
    void ResetAnimations();

    void SetupSuperBomb() { m_characterName = "superbomb"; }

    Ref<game::Renderer> Renderer();

private:
    void Appear(const Animation& animation);
    Animations m_animations;
    std::string m_characterName;
};

}  // namespace game::objects
