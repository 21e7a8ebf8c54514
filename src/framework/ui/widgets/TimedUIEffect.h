// Timed effects: small animated templates that appear where the finger is and go after a while.
//   PopupHost::ShowTimedEffect<CollectedRewardEffect>()->SetAmount(5);
#pragma once
#include "framework/runtime/SceneBehaviour.h"

namespace game::ui {

class TimedUIEffect : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override { f("m_timeBeforeDestroy", m_timeBeforeDestroy); }

    float Lifespan() const { return m_timeBeforeDestroy; }

private:
    float m_timeBeforeDestroy = 3;  // In seconds.
};

class TimedUIEffectContainer : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    Ref<TimedUIEffect> Show(const Ref<TimedUIEffect>& original, const Ref<Container>& services);
    void ClearAllFloatingUI();

private:
    Ref<Entity> m_container;
    std::vector<Ref<TimedUIEffect>> m_floatingUIElements;
};

}  // namespace game::ui
