// PrizeCounters: while prizes fly over the journey map, it shows the bar of coins and lives above the map.
#pragma once
#include "engine/scene/Entity.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::journey {

class PrizeCounters : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override { f("instead", m_instead); }

    void OnEnabled() override { RegisterUpdate(); }

    void OnDisabled() override;
    void OnUpdate() override;

private:
    void Show(float alpha);

    std::vector<Ref<CanvasGroup>> m_instead;  // These make room for the bar.
    Inject<ui::RewardObjectTargets> m_targets;
    float m_secondsLeft = 0, m_alpha = 0;
};

}  // namespace game::journey
