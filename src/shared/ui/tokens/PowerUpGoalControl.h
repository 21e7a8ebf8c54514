// The picture of one power-up that is free for a while. Its states are named after the power-ups.
#pragma once
#include "engine/scene/Component.h"
#include "shared/Forward.h"
#include "shared/contracts/ILevelServices.h"

namespace game::ui {

class PowerUpGoalControl : public Component, public contracts::IPowerUpGoalControl {
public:
    void Describe(Fields& f) override;
    void Initialize(const std::string& state) override;

    Ref<Entity> SceneObject() const override { return Owner(); }

private:
    Ref<ClipPlayer> m_animation;  // It may be missing.
    Ref<CompositeStateSwitcher> m_stateSwitcher;
};

}  // namespace game::ui
