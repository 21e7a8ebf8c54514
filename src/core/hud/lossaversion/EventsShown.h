// What the screens of one loss-aversion flow have told the player, so that no loss is told twice.
#pragma once
#include <algorithm>
#include <string>
#include <vector>

#include "foundation/records/Tokens.h"

namespace game::hud {

template <class Loss> const std::string& ConfigurationOf(const Loss& loss) { return loss.eventConfig; }

inline const std::string& ConfigurationOf(const Ref<records::TokenInfo>& token) { return token->RawEventName; }

template <class Loss>
std::vector<Loss> WithoutShown(std::vector<Loss> losses, const std::vector<std::string>& eventsShown) {
    std::erase_if(losses, [&](const Loss& loss) { return std::ranges::count(eventsShown, ConfigurationOf(loss)) > 0; });
    return losses;
}

}  // namespace game::hud
