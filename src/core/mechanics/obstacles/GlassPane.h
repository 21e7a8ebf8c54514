// GlassPane lies in front of a part of the board. It takes the taps there, but stops neither pieces nor blasts.
#pragma once
#include "engine/ui/Pointer.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::mechanics {

class GlassPane : public runtime::SceneBehaviour, public IPointerClick {
public:
    void Describe(Fields& f) override;
    void OnStart() override;
    void OnPointerClick(Pointer& pointer) override;

private:
    Ref<Entity> m_touchEffect;
};

}  // namespace game::mechanics
