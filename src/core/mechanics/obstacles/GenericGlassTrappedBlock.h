// A GenericGlassTrappedBlock shows what its SpawnInfo holds, and releases that when it breaks.
#pragma once
#include <vector>

#include "core/objects/elements/FragileBlock.h"
#include "engine/Forward.h"

namespace game::objects {
class Matchable;
class SpawnInfo;
}  // namespace game::objects

namespace game::rules {
class GoalSpriteMapping;
class LevelElementEqualityMapping;
}  // namespace game::rules

namespace game::mechanics {

class GenericGlassTrappedBlock : public objects::FragileBlock {
public:
    void Describe(Fields& f) override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;
    void OnReset() override;

    void SpawnContents();
    void DestroySelf() override;
    void CleanUp() override;
    std::vector<Ref<Entity>> GetPrewarmedObjects() override;

    // The renderer keeps its height, whatever the size of the picture.
    static void SetPreview(const Ref<SpriteRenderer>& renderer, const Ref<SpriteRenderer>& chainRenderer,
                           const Ref<Sprite>& sprite, bool chained);

private:
    const objects::SpawnInfo& Contents();
    void ShowSpawnPreview();
    Ref<Sprite> PreviewPicture();

    Ref<rules::GoalSpriteMapping> m_overrideSpriteMapping, m_goalSpriteMapping;
    Ref<rules::LevelElementEqualityMapping> m_levelElementEqualityMapping;
    Ref<objects::Matchable> m_matchableReference;
    Ref<SpriteRenderer> m_spawnObjectPreview, m_spawnObjectChainPreview;
    Ref<objects::SpawnInfo> m_spawnInfo;
    bool m_spawned = false;
};

}  // namespace game::mechanics
