// GoalSpriteMapping: the pictures of what goals ask for.
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Assets.h"

namespace game::rules {

class GoalSpriteMapping : public ConfigAsset {
public:
    struct GuidSpriteRef {
        std::string guid;
        int id = -1;  // -1 means none.
        int health = 1;
        Ref<Sprite> sprite;
        void Describe(Fields& f);
    };

    void Describe(Fields& f) override;
    Ref<Sprite> GetGoalSprite(const std::string& guid, int id, int health) const;
    Ref<Sprite> GetGoalSprite(const std::string& primaryGuid, const std::string& secondaryGuid, int id,
                              int health) const;
    Ref<Sprite> GetMatchableSprite(int index, bool magic) const;

    // The lookups do not fall back to this one: they return null, and the caller must ask for it.
    const Ref<Sprite>& GenericMatchableSprite() const { return m_genericMatchableSprite; }

private:
    Ref<Sprite> m_genericMatchableSprite;
    // GetMatchableSprite clamps to the length of the list it uses, so the two may differ in size.
    std::vector<Ref<Sprite>> m_matchableSprites, m_matchableMagicSprites;  // The index is the colour.
    // The order matters: where entries fit equally well, the first one is used.
    std::vector<GuidSpriteRef> m_guidSpriteMapping;
};

}  // namespace game::rules
