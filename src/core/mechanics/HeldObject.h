// HeldObject previews and releases what the SpawnInfo of a clam or a piece of ground describes.
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Entity.h"

namespace game::level {
class TevikLevel;
}

namespace game::objects {
class SpawnInfo;
}

namespace game::rules {
class GoalSpriteMapping;
class LevelElementEqualityMapping;
}  // namespace game::rules

namespace game::mechanics {

class HeldObject {
public:
    struct Preview {
        Ref<Sprite> sprite;  // It is null when there is nothing to show.
        bool chained = false;
    };

    void Describe(Fields& f);
    void Load(const Ref<objects::SpawnInfo>& info);

    int Amount() const;
    Preview FindPreview(const Ref<level::TevikLevel>& level) const;

    // Releases the objects once, and only while the level runs.
    void Release(const Ref<level::TevikLevel>& level, Vec2 position);

private:
    Preview PreviewOfTemplate(const Ref<level::TevikLevel>& level) const;

    Ref<rules::GoalSpriteMapping> m_goalSpriteMapping, m_overrideSpriteMapping;
    Ref<rules::LevelElementEqualityMapping> m_levelElementEqualityMapping;
    Ref<objects::SpawnInfo> m_spawnInfo;
    bool m_spawned = false;
};

}  // namespace game::mechanics
