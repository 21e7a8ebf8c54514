/*
 * Finds the sprites for goals in configured lists. An object is looked up by guid and narrowed by
 * id and health, a bubble by its colour index. A null result means that there is no picture, and
 * the caller has to cope with it.
 */
#include "core/rules/flyers/GoalSpriteMapping.h"

#include "engine/core/Game.h"
#include "engine/render/Sprite.h"

namespace game::rules {

void GoalSpriteMapping::GuidSpriteRef::Describe(Fields& f) {
    f("guid", guid)("id", id)("health", health)("sprite", sprite);
}

void GoalSpriteMapping::Describe(Fields& f) {
    f("genericMatchableSprite", m_genericMatchableSprite)("matchableSprites", m_matchableSprites);
    f("matchableMagicSprites", m_matchableMagicSprites)("guidSpriteMapping", m_guidSpriteMapping);
}

// The guid alone where it is enough, then the id, then the health. Only who asks for no id gets what is merely similar.
Ref<Sprite> GoalSpriteMapping::GetGoalSprite(const std::string& guid, int id, int health) const {
    using Found = std::vector<const GuidSpriteRef*>;
    auto those = [](const Found& all, auto&& fits) {
        Found found;
        std::copy_if(all.begin(), all.end(), std::back_inserter(found), [&](auto* e) { return fits(*e); });
        return found;
    };
    auto sameId = [id](const GuidSpriteRef& e) { return e.id == id; };
    auto sameHealth = [health](const GuidSpriteRef& e) { return e.health == health; };

    Found found;
    for (auto& entry : m_guidSpriteMapping)
        if (entry.guid == guid) found.push_back(&entry);
    if (found.size() == 1) return found.front()->sprite;
    // With entries (id 2, health 1), (id 2, health 3) and (id 5, health 3), asking for id 2 and
    // health 3 keeps the first two here, and the health test below picks the second.
    if (auto withId = those(found, sameId); id >= 0 && !withId.empty()) found = withId;
    if (found.size() == 1) return found.front()->sprite;

    auto healthy = those(found, sameHealth);
    if (healthy.size() == 1) return healthy.front()->sprite;
    // Entries alike in id and health are a tie, which the first listed wins.
    if (auto both = those(healthy, sameId); !both.empty()) return both.front()->sprite;
    if (id >= 0) return nullptr;

    auto general = those(found, [](const GuidSpriteRef& e) { return e.id < 0; });
    // Asked without an id for health 5, two general entries with health 1 and 2 give the first of
    // them.
    if (auto both = those(general, sameHealth); !both.empty()) return both.front()->sprite;
    return general.empty() ? nullptr : general.front()->sprite;
}

Ref<Sprite> GoalSpriteMapping::GetGoalSprite(const std::string& primaryGuid, const std::string& secondaryGuid, int id,
                                             int health) const {
    auto sprite = GetGoalSprite(primaryGuid, id, health);
    // The second guid is tried only if the first gives no sprite.
    return sprite ? sprite : GetGoalSprite(secondaryGuid, id, health);
}

Ref<Sprite> GoalSpriteMapping::GetMatchableSprite(int index, bool magic) const {
    auto& sprites = magic ? m_matchableMagicSprites : m_matchableSprites;
    if (sprites.empty()) return nullptr;
    // An index outside the list takes the nearest end: with 6 sprites, 9 gives the last and -1 the
    // first.
    return sprites[static_cast<std::size_t>(Clamp(index, 0, static_cast<int>(sprites.size()) - 1))];
}

CONFIG_ASSET(GoalSpriteMapping);

}  // namespace game::rules
