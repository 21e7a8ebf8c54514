// TemplateManager: the templates of everything that levels place and spawn, by guid. One asset for the game.
#pragma once
#include "engine/scene/Assets.h"
#include "foundation/records/Presentation.h"
#include "framework/data/ValidationResult.h"
#include "shared/contracts/ILevelServices.h"

namespace game::rules {
class LevelElementEqualityMapping;
}

namespace game::level {

class TevikLevel;

class TemplateManager : public ConfigAsset, public contracts::ITemplateManager {
public:
    using TemplateInfo = records::TemplateInfo;
    void Describe(Fields& f) override;

    // --- what levels place; null or empty for what is not there
    Ref<TemplateInfo> GetTemplateByGuid(const std::string& guid) const;
    Ref<TemplateInfo> GetTemplateByIndex(int index) const;
    Ref<Entity> GetTemplateSceneObjectByGuid(const std::string& guid);
    std::string GetTemplateGuid(const Ref<Entity>& sceneTemplate) const;
    std::vector<std::string> GetTemplateGuidsWithTag(const std::string& tag) const;

    // --- what is spawned
    void AddDynamicSpawnableTemplate(const Ref<Entity>& sceneTemplate, const std::string& guid, const std::string& tag);
    Ref<TemplateInfo> GetSpawnableTemplateByGuid(const std::string& guid) override;
    Ref<Entity> GetSpawnableTemplateSceneObjectByGuid(const std::string& guid);
    Ref<Entity> GetSpawnableTemplateSceneObjectByGuid(const std::string& primaryGuid, const std::string& secondaryGuid);
    std::string GetSpawnableTemplateGuid(const Ref<Entity>& sceneTemplate) override;
    Ref<Entity> GetBoosterByIndex(int index) const;  // 0: a bird that merges, 1: one that does not

    Ref<Entity> GetMatchable(bool large) const { return large ? m_largeMatchable : m_baseMatchable; }

    Ref<Entity> GetSceneObjectByGuid(const std::string& guid);  // Searches both kinds.

    const Ref<rules::LevelElementEqualityMapping>& LevelElementEqualityMapping() const {
        return m_levelElementEqualityMapping;
    }

    // Of the level, else of any level in the scenes; once found it is kept.
    static Ref<TemplateManager> GetTemplateManagerAsset(const Ref<TevikLevel>& level);

    // --- for the level editor
    const OrderedMap<std::string, std::vector<Ref<Entity>>>& SyncLevelEditorTemplates();  // The keys are tags.
    data::ValidationResult Validate();

private:
    Ref<Entity> GetCached(const std::vector<Ref<TemplateInfo>>& infos, const std::string& guid);
    std::vector<Ref<TemplateInfo>> m_templates, m_spawnables, m_boosters, m_rescuables;
    Ref<Entity> m_baseMatchable, m_largeMatchable;
    Ref<rules::LevelElementEqualityMapping> m_levelElementEqualityMapping;
    std::unordered_map<std::string, Ref<Entity>> m_cachedTemplates;  // The keys are guids of both kinds.
    OrderedMap<std::string, std::vector<Ref<Entity>>> m_levelEditorTemplates;
};

}  // namespace game::level
