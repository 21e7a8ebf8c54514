/*
 * Turns three kinds of play signal into one list of bubbles and fits new sprites to the size of
 * old icons. Each overload picks the bubbles by colour in the way its signal stores them, then
 * passes them through Counted.
 */
#include "core/mechanics/locks/Collecting.h"

#include "core/rules/goals/LevelGoals.h"
#include "engine/core/Game.h"
#include "engine/render/SpriteRenderer.h"
#include "shared/contracts/IMatchable.h"

namespace game::mechanics {

using contracts::Matchables;

static Matchables Counted(const Matchables& bubbles) {
    return rules::LevelGoals::GetCollectedMatchableAmount(static_cast<int>(bubbles.size()), bubbles).second;
}

// A match has a single colour, so it counts as a whole or not at all.
Matchables BubblesOf(const contracts::MatchablesMatchedEvent& match, std::optional<int> color) {
    return !color || *color == match.MatchIndex ? Counted(match.Matched) : Matchables();
}

// The outer index of blastedObjects is the colour.
Matchables BubblesOf(const contracts::MatchablesBlastedEvent& blast, std::optional<int> color) {
    Matchables bubbles;
    for (std::size_t i = 0; i < blast.blastedObjects.size(); ++i)
        if (!color || *color == static_cast<int>(i))
            bubbles.insert(bubbles.end(), blast.blastedObjects[i].begin(), blast.blastedObjects[i].end());
    return Counted(bubbles);
}

Matchables BubblesOf(const contracts::MatchablesRemovedByPowerUpEvent& hit, std::optional<int> color) {
    // The filter works on a copy, so the signal keeps its full list.
    Matchables bubbles = hit.matchablesRemoved;
    std::erase_if(bubbles, [&](auto& bubble) { return !bubble || (color && *color != bubble->Index()); });
    return Counted(bubbles);
}

void ShowAtSameHeight(const Ref<SpriteRenderer>& icon, const Ref<Sprite>& sprite) {
    if (!icon || !sprite) return;
    float height = icon->Size().y;
    icon->SetSprite(sprite);
    // An icon 2 high whose new sprite measures 4 has its scale halved. A height of zero skips
    // this, which also avoids dividing by zero.
    if (height > 0 && icon->Size().y > 0)
        icon->Owner()->SetLocalScale(icon->Owner()->LocalScale() * (height / icon->Size().y));
}

}  // namespace game::mechanics
