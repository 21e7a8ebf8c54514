// Lets a flower or a hatchling answer a tap with an animation and a sound.
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Component.h"

namespace game::events::flowercoop {

// A flower grows from a bulb to an adult with its three milestones. Its animations are named after these stages.
std::string FlowerStage(int flowerState);

class FlowerCoopTapAnimatorController : public Component {
public:
    void Describe(Fields& f) override;

    void ShowFlower(int flowerState);  // Plays the idle animation of its stage, and answers taps.

    // Call it whenever the puppet's own animation changes, which returns after a tap. The state chooses the answer.
    void SetUp(const std::string& originalAnimation, int flowerState = 0);

    void SetTapState(bool enable) { m_tapEnabled = enable; }

    void OnTap();

private:
    std::vector<std::string> m_tapAnimationNames;  // By the state of the flower.
    Ref<Puppet> m_skeletonGraphic;
    bool m_isHatchling = false;  // Its sound is another one.
    std::string m_originalAnimation;
    int m_flowerState = 0;
    bool m_tapEnabled = false;
};

}  // namespace game::events::flowercoop
