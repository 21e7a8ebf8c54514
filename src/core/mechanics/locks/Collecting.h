// What locks and dispensers share: picking their bubbles from a signal, and showing icons.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Ref.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::mechanics {

// Each returns the bubbles of the colour, or of every colour if none is given. A large bubble is listed several times.
contracts::Matchables BubblesOf(const contracts::MatchablesMatchedEvent& match, std::optional<int> color);
contracts::Matchables BubblesOf(const contracts::MatchablesBlastedEvent& blast, std::optional<int> color);
contracts::Matchables BubblesOf(const contracts::MatchablesRemovedByPowerUpEvent& hit, std::optional<int> color);

// Shows the sprite at the height that the icon had. Nothing changes if either is missing.
void ShowAtSameHeight(const Ref<SpriteRenderer>& icon, const Ref<Sprite>& sprite);

}  // namespace game::mechanics
