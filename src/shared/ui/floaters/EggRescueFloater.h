// A rescued egg flies through the middle of the screen to its counter, and hatches on the way.
#pragma once
#include "engine/Forward.h"
#include "shared/ui/floaters/RewardObjectFloater.h"

namespace game::ui {

class EggRescueFloater : public RewardObjectFloater {
public:
    void Describe(Fields& f) override;
    void ResetState() override;
    void Setup(bool firstOrLast, Vec2 midPoint);  // The first and the last egg of a goal hatch in full view.
    using RewardObjectFloater::Setup;

protected:
    void CalculatePath() override;
    void UpdateFunction() override;

private:
    Ref<Puppet> m_animator;
    std::string m_collectBig = "HatchDisplay", m_collect = "Hatch";  // These are names of animations.
    float m_duration = 1;  // The flight lasts as long as the hatching, in seconds.
    bool m_firstOrLast = false;
};

}  // namespace game::ui
