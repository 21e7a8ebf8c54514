#include "shared/ui/popups/PreLevelEventCollectableInfo.h"

#include "engine/core/Game.h"
#include "foundation/records/Tokens.h"

namespace game::ui {

void PreLevelEventCollectableInfo::Init(Tokens collectables, bool firstTry, int levelDifficulty,
                                        const Ref<contracts::ILevelComplete>&) {
    collectables.insert(collectables.end(), m_extraTokens.begin(), m_extraTokens.end());
    EventCollectableInfoBase::Init(std::move(collectables), firstTry, levelDifficulty, nullptr);
    m_levelDifficulty = levelDifficulty;
    m_initialised = true;
}

void PreLevelEventCollectableInfo::AddExtraToken(const Ref<records::TokenInfo>& token) {
    m_extraTokens.push_back(token);
    if (m_initialised) CreateToken(*token, m_levelDifficulty, nullptr);
}

std::string PreLevelEventCollectableInfo::GetLevelTokenType(const records::TokenInfo& token) const {
    return token.RawEventName == "FlockRush" ? "FlockRush" : "PreLevel";
}

COMPONENT(PreLevelEventCollectableInfo);

}  // namespace game::ui
