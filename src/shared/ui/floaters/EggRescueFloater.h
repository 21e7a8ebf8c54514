// EggRescueFloater: a rescued egg. It flies through the middle of the screen to its counter and hatches on the way.
#pragma once
#include "shared/ui/floaters/RewardObjectFloater.h"

namespace game {
class Puppet;
}

namespace game::ui {

class EggRescueFloater : public RewardObjectFloater {
public:
    void Describe(Fields& f) override;
    void ResetState() override;
    void Setup(bool firstOrLast, Vec2 midPoint);  // the first and the last egg of a goal hatch in full view
    using RewardObjectFloater::Setup;

protected:
    void CalculatePath() override;
    void UpdateFunction() override;

private:
    Ref<Puppet> m_animator;
    std::string m_collectBig = "HatchDisplay", m_collect = "Hatch";  // animations
    float m_duration = 1;                                            // seconds; as long as it hatches
    bool m_firstOrLast = false;
};

}  // namespace game::ui
