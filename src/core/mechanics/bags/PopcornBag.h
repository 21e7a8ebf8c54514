// A PopcornBag has three lives. Its last animation says when the popcorn comes out and when the bag is gone.
#pragma once
#include <optional>
#include <string>

#include "core/mechanics/bags/Bag.h"

namespace game::mechanics {

class PopcornBag : public Bag {
public:
    static constexpr int MAX_HEALTH = 3;

    struct PopcornBagAnimationsData {
        objects::SkeletalAnimator::Animation Spawn, Hp3Idle, Hp2Idle, Hp1Idle, TransitionHp3Hp2, TransitionHp2Hp1,
            Destroy;
        std::string OnDestroyBeginEventName, OnDestroyEndEventName;

        void Describe(Fields& f);
    };

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnEnabled() override;
    void OnUpdate() override;

    int GetMaxHealth() override { return MAX_HEALTH; }

    void UpdateVisuals() override;
    void DestroySelf() override;

protected:
    void RegisterComponentTypes() override;
    void Kill() override;

private:
    void OnDestroyBegin();
    void FinishDestruction();

    PopcornBagAnimationsData m_bagAnimationsData;
    bool m_isKilled = false;
    std::optional<double> m_destroyStartTime;  // This is real time.
};

}  // namespace game::mechanics
