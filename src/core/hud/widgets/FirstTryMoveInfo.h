// FirstTryMoveInfo: the badge around the moves, by the difficulty of the level. It is larger at the first attempt when
// that brings tokens of an event.
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::level {
class CoreManager;
}

namespace game::hud {

class FirstTryMoveInfo : public runtime::SceneBehaviour {  // It is placed beside the badge's image.
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnDestroyed() override;

private:
    void SetupMoveBadge();
    int Difficulty() const;
    bool BringsTokens() const;

    // The index is the difficulty. The last one serves all above.
    std::vector<Ref<Sprite>> m_regularBorder, m_firstTryBorder;
    Ref<RichText> m_movesText;
    Inject<level::CoreManager> m_coreManager;
    Inject<parameters::GameParametersBase> m_gameParametersBase;
    Inject<contracts::IPlayerStatistics> m_playerStatistics;
    Inject<contracts::IEventTokenInfoProvider> m_eventTokenInfoProvider;
    bool m_isLarger = false;
};

}  // namespace game::hud
