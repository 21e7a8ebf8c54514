#include "core/level/root/TemplateManager.h"

#include "core/level/root/TevikLevel.h"
#include "core/objects/LevelObject.h"
#include "core/objects/Spawnable.h"
#include "core/rules/LevelElementEqualityMapping.h"
#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "framework/data/ListExt.h"

namespace game::level {

using Infos = std::vector<Ref<records::TemplateInfo>>;

static Ref<TemplateManager> s_templateManagerAsset;

STATIC_RESET(ForgetTemplates) { s_templateManagerAsset = nullptr; }

void TemplateManager::Describe(Fields& f) {
    f("templates", m_templates)("spawnables", m_spawnables)("boosters", m_boosters)("rescuables", m_rescuables);
    f("baseMatchable", m_baseMatchable)("largeMatchable", m_largeMatchable);
    f("m_levelElementEqualityMapping", m_levelElementEqualityMapping);
}

static Ref<records::TemplateInfo> FindGuid(const Infos& infos, const std::string& guid) {
    auto found = std::find_if(infos.begin(), infos.end(), [&](auto& info) { return info && info->Guid == guid; });
    return guid.empty() || found == infos.end() ? nullptr : *found;
}

static std::string GuidOf(const Infos& infos, const Ref<Entity>& sceneTemplate) {
    if (sceneTemplate)
        for (auto& info : infos)
            if (info && info->TemplateReference == sceneTemplate) return info->Guid;
    return "";
}

Ref<Entity> TemplateManager::GetCached(const Infos& infos, const std::string& guid) {
    if (guid.empty()) return nullptr;
    auto known = m_cachedTemplates.find(guid);
    if (known != m_cachedTemplates.end() && known->second) return known->second;
    auto info = FindGuid(infos, guid);
    return info ? m_cachedTemplates[guid] = info->TemplateReference : nullptr;
}

Ref<records::TemplateInfo> TemplateManager::GetTemplateByGuid(const std::string& guid) const {
    return FindGuid(m_templates, guid);
}

Ref<records::TemplateInfo> TemplateManager::GetTemplateByIndex(int index) const {
    return data::ListExt::At(m_templates, index);
}

Ref<Entity> TemplateManager::GetTemplateSceneObjectByGuid(const std::string& guid) {
    return GetCached(m_templates, guid);
}

std::string TemplateManager::GetTemplateGuid(const Ref<Entity>& sceneTemplate) const {
    return GuidOf(m_templates, sceneTemplate);
}

std::vector<std::string> TemplateManager::GetTemplateGuidsWithTag(const std::string& tag) const {
    std::vector<std::string> guids;
    for (auto& info : m_templates)
        if (info && info->Tag == tag) guids.push_back(info->Guid);
    return guids;
}

void TemplateManager::AddDynamicSpawnableTemplate(const Ref<Entity>& sceneTemplate, const std::string& guid,
                                                  const std::string& tag) {
    if (!sceneTemplate || !sceneTemplate->Find<objects::Spawnable>()) return;
    auto info = FindGuid(m_spawnables, guid);
    if (!info) info = m_spawnables.emplace_back(New<records::TemplateInfo>());
    *info = {.Guid = guid, .Tag = tag, .TemplateReference = sceneTemplate};
}

Ref<records::TemplateInfo> TemplateManager::GetSpawnableTemplateByGuid(const std::string& guid) {
    return FindGuid(m_spawnables, guid);
}

Ref<Entity> TemplateManager::GetSpawnableTemplateSceneObjectByGuid(const std::string& guid) {
    return GetCached(m_spawnables, guid);
}

Ref<Entity> TemplateManager::GetSpawnableTemplateSceneObjectByGuid(const std::string& primaryGuid,
                                                                   const std::string& secondaryGuid) {
    auto primary = GetSpawnableTemplateSceneObjectByGuid(primaryGuid);
    return primary ? primary : GetSpawnableTemplateSceneObjectByGuid(secondaryGuid);
}

std::string TemplateManager::GetSpawnableTemplateGuid(const Ref<Entity>& sceneTemplate) {
    return GuidOf(m_spawnables, sceneTemplate);
}

Ref<Entity> TemplateManager::GetBoosterByIndex(int index) const {
    auto info = data::ListExt::At(m_boosters, index);
    return info ? info->TemplateReference : nullptr;
}

Ref<Entity> TemplateManager::GetSceneObjectByGuid(const std::string& guid) {
    auto placed = GetTemplateSceneObjectByGuid(guid);
    return placed ? placed : GetSpawnableTemplateSceneObjectByGuid(guid);
}

Ref<TemplateManager> TemplateManager::GetTemplateManagerAsset(const Ref<TevikLevel>& level) {
    if (!s_templateManagerAsset && level) s_templateManagerAsset = level->TemplateManagerRef();
    if (!s_templateManagerAsset)
        if (auto any = Scenes::Find<TevikLevel>()) s_templateManagerAsset = any->TemplateManagerRef();
    return s_templateManagerAsset;
}

// --- for the level editor

const OrderedMap<std::string, std::vector<Ref<Entity>>>& TemplateManager::SyncLevelEditorTemplates() {
    m_levelEditorTemplates.Clear();
    for (auto& info : m_templates)
        if (info) m_levelEditorTemplates[info->Tag].push_back(info->TemplateReference);
    return m_levelEditorTemplates;
}

static std::string ProblemsOf(const Infos& infos, const std::string& listName) {
    std::string problems;
    for (auto position = infos.size(); position-- > 0;) {
        auto sceneTemplate = infos[position] ? infos[position]->TemplateReference : nullptr;
        if (!sceneTemplate) {
            problems +=
                "There is missing template references in " + listName + " position " + std::to_string(position) + "\n";
            continue;
        }
        for (auto& nested : sceneTemplate->FindAllInChildren<objects::LevelObject>(Include::Inactive))
            if (nested->Owner() != sceneTemplate)
                problems += sceneTemplate->Name() + " has nested " + nested->Owner()->Name() + " LevelObject\n";
    }
    return problems;
}

data::ValidationResult TemplateManager::Validate() {
    auto problems = ProblemsOf(m_templates, "Templates") + ProblemsOf(m_spawnables, "Spawnables") +
                    ProblemsOf(m_boosters, "Boosters");
    return {problems.empty(), problems};
}

CONFIG_ASSET(TemplateManager);

}  // namespace game::level
