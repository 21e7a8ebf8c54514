// LevelNumberIndicator: which level is played, as its game mode counts them.
#pragma once
#include "framework/runtime/SceneBehaviour.h"

namespace game {
class RichText;
}

namespace game::level {
class CoreManager;
}

namespace game::hud {

class LevelNumberIndicator : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnStart() override;

private:
    Ref<RichText> m_levelNumberText;
    Inject<level::CoreManager> m_coreManager;
};

}  // namespace game::hud
