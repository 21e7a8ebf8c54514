// LevelNumberIndicator: which level is played, as its game mode counts them.
#pragma once
#include "engine/Forward.h"
#include "framework/runtime/SceneBehaviour.h"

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
