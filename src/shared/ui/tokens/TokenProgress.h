// TokenProgress: the bar below a token on the screen of a won level. It fills by what the level has earned, and a full
// one jumps and promises a gift.
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "shared/contracts/ILevelCompleteHold.h"

namespace game {
class ClipPlayer;
class Slider;
}  // namespace game

namespace game::contracts {
class ILevelComplete;
}

namespace game::records {
struct TokenInfo;
}

namespace game::ui {

class TokenProgress : public runtime::SceneBehaviour, public contracts::ILevelCompleteHold {
public:
    void Describe(Fields& f) override;

    void OnDestroyed() override { m_cue.Dispose(); }

    // It hides without a next gift, and fills once the popup has opened.
    void Setup(const records::TokenInfo& token, const Ref<contracts::ILevelComplete>& levelComplete);

    bool HoldsLevelComplete() const override { return m_isFilling; }

private:
    void Fill();
    Routine FillUp();

    Ref<Slider> m_bar;
    Ref<ClipPlayer> m_full;  // Plays when the bar has reached its end.
    float m_reached = 0;
    bool m_isFilling = false;
    Token m_cue;
};

}  // namespace game::ui
