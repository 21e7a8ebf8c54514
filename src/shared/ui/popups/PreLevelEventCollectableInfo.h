// PreLevelEventCollectableInfo: the row of tokens on the play popup, with the tokens that the popup adds itself.
#pragma once
#include "shared/ui/tokens/EventCollectableInfoBase.h"

namespace game::ui {

class PreLevelEventCollectableInfo : public EventCollectableInfoBase {
public:
    void Init(Tokens collectables, bool firstTry, int levelDifficulty,
              const Ref<contracts::ILevelComplete>& levelComplete) override;

    bool HasExtraTokens() const { return !m_extraTokens.empty(); }

    void AddExtraToken(const Ref<records::TokenInfo>& token);

    void ClearExtraTokenList() { m_extraTokens.clear(); }

protected:
    std::string GetLevelTokenType(const records::TokenInfo& token) const override;

private:
    Tokens m_extraTokens;
    int m_levelDifficulty = 0;
    bool m_initialised = false;
};

}  // namespace game::ui
