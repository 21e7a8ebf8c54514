// Floaters whose path is given, or whose clock is their own.
#pragma once
#include "shared/ui/floaters/RewardObjectFloater.h"

namespace game::ui {

class OrbTokenFloater : public RewardObjectFloater {};

class LeaguesTokenFloater : public RewardObjectFloater {  // It flies by way of an object.
public:
    void SetupMidPoint(const Ref<Entity>& midPointOverride) { m_midPoint = midPointOverride; }

protected:
    void CalculatePath() override;

private:
    Ref<Entity> m_midPoint;
};

class UI3DCoinFloater : public RewardObjectFloater {  // It flies slowly, keeps its size and is never used again.
public:
    void Describe(Fields& f) override;

    void Setup(Vec2 midPoint) { m_path.middle = midPoint; }

    using RewardObjectFloater::Setup;

protected:
    void CalculatePath() override;
    void UpdateFunction() override;

private:
    float m_duration = 3;  // In seconds.
};

}  // namespace game::ui
