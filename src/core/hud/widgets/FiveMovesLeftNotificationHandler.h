// FiveMovesLeftNotificationHandler: a banner that warns, once a level, when only five moves are left.
#pragma once
#include "engine/scene/Entity.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::hud {

class FiveMovesLeftNotificationHandler : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnFiveMovesLeft();
    Routine ShowBanner();
    Ref<Entity> m_fiveMovesLeftBanner;  // It is inactive until then.
};

}  // namespace game::hud
