// The row of event tokens on the popup of a won level. One of them may take in the moves that were left.
#pragma once
#include "engine/core/Curve.h"
#include "shared/ui/tokens/EventCollectableInfoBase.h"

namespace game::ui {
class EventTokenIcon;
}

namespace game::hud {

class EventCollectableInfo : public ui::EventCollectableInfoBase {
public:
    void Describe(Fields& f) override;
    // Without a token that has something to show, the row hides.
    void Init(Tokens collectables, bool firstTry, int levelDifficulty, const LevelComplete& levelComplete) override;

    Ref<Sprite> ExtraMoveTokenIcon() const;  // Returns null if no event counts the moves left.
    Vec2 ExtraMoveTokenPosition() const;
    Routine SetIcons(float timer, bool isLast);  // One move has arrived.
    void ResetIcons();

protected:
    Control CreateToken(const records::TokenInfo& token, int levelDifficulty,
                        const LevelComplete& levelComplete) override;

    std::string GetLevelTokenType(const records::TokenInfo&) const override { return "LevelCompleted"; }

private:
    Ref<Entity> m_text, m_extraMovesTxt;
    Curve m_curve;  // The token's scale during one arrival.
    Ref<ui::EventTokenIcon> m_icon;
    float m_iconScale = 1;  // A doubled token is smaller at rest.
};

}  // namespace game::hud
