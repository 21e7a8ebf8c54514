/*
 * Decides whether a token can be shown and how tokens rank when sorted.
 */
#include "foundation/records/Tokens.h"

#include "engine/core/Game.h"
#include "engine/render/Sprite.h"

namespace game::records {

bool TokenInfo::Validate() const { return Sprite && (Amount > 0 ? LeaguesScores.empty() : HasMoveLeft); }

// With two names listed, null ranks 0, a doubler 1, the names 2 and 3, and the rest 4, even if
// their name is empty.
std::size_t TokenInfo::TokenPriorityComparer::Rank(const Ref<TokenInfo>& token) const {
    if (!token) return 0;
    if (token->HasScoreDoubler) return 1;
    auto at = std::find(m_priorityOrdering.begin(), m_priorityOrdering.end(), token->RawEventName);
    if (token->RawEventName.empty()) at = m_priorityOrdering.end();
    return 2 + static_cast<std::size_t>(at - m_priorityOrdering.begin());
}

}  // namespace game::records
