// TevikLevel: its sky, the look of its ground and decorations, and what drifts through the air.
#include "core/level/facade/CoreManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/LevelObject.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/goals/LevelGoals.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/ICoreEventHooks.h"
#include "shared/skins/CoreLevelSkin.h"
#include "shared/skins/SeasonalCoreSkinManagerBase.h"

namespace game::level {

using objects::LevelCamera;
using skins::CoreLevelSkin;

// --- which one

Ref<CoreLevelSkin> TevikLevel::GetSkinToUse(const Ref<LevelData>& levelData) {
    m_isWaterLevel = levelData && !levelData->WaterControllerDatas.empty();
    if (m_levelGoals->HasRewardGoal()) {
        Signals::Send("BonusLevelSkinApplied");  // The HUD then changes, too.
        return m_bonusLevelSkin;
    }
    if (m_isWaterLevel) return m_waterLevelSkin;
    if (auto seasonal =
            m_seasonalCoreLevelSkinManager ? m_seasonalCoreLevelSkinManager->ActiveCoreLevelSkin() : nullptr)
        return seasonal;
    auto event = m_coreEventHooks ? m_coreEventHooks->GetSpecialIEventSkin() : nullptr;
    if (auto special = event ? event->LevelSkin().As<CoreLevelSkin>() : nullptr) return special;
    return m_journeyManager ? m_journeyManager->GetCoreSkin().As<CoreLevelSkin>() : nullptr;
}

// --- putting it on

void TevikLevel::ApplyCoreSkin(const Ref<CoreLevelSkin>& skin) {
    // A look for all levels that has no sky has none for those either.
    if (m_defaultSkin && !m_defaultSkin->LevelBackgrounds.empty())
        InstantiateBackground(skin && !skin->LevelBackgrounds.empty() ? skin->LevelBackgrounds
                                                                      : m_defaultSkin->LevelBackgrounds);
    if (!skin) return;
    if (skin->LevelDecoration) {
        for (auto& layer : m_layers) skin->LevelDecoration->ApplyLevelTerrainTexture(layer);
        if (!skin->LevelDecoration->Sprites.empty()) StartRoutine(ApplyDecorations(*skin->LevelDecoration));
    }
    if (skin->LevelBackgroundParticles) InstantiateParticles(skin->LevelBackgroundParticles);
}

Routine TevikLevel::ApplyDecorations(skins::Skin decoration) {
    for (auto& layer : std::vector(m_layers)) co_await skins::Skin::ApplyLevelDecorations(decoration, layer);
}

// Skies belong to depths of levels, in their order: the last that is not deeper than this one.
void TevikLevel::InstantiateBackground(const std::vector<skins::BackgroundSkyDefault>& backgrounds) {
    float depth = std::abs(m_levelCamera->LastWaypointDepth());
    std::size_t next = 1;
    while (next < backgrounds.size() && backgrounds[next].Height < depth) ++next;
    auto& chosen = backgrounds[next - 1].Sky;
    if (!chosen) return;
    auto sky = Instantiate(chosen->Owner(), m_layers[BACKGROUND]);
    sky->SetPositionAndAngle({}, 0);
    sky->SetLocalDepth(1);
    sky->SetFirstSibling();
    GiveNextId(sky);
}

Ref<skins::BackgroundSkyBehaviour> TevikLevel::BackgroundSky() const {
    return Owner()->FindInChildren<skins::BackgroundSkyBehaviour>();
}

void TevikLevel::GiveNextId(const Ref<Entity>& object) {  // Does not register it.
    auto levelObject = object->Find<objects::LevelObject>();
    if (!levelObject) return;
    int next = 0;
    for (auto& [id, registered] : m_levelObjectInstances) next = std::max(next, id + 1);
    levelObject->SetInstanceId(next);
}

// --- particles over the screen that is seen

static Vec2 TopOf(const Area& screen) { return {screen.Center().x, screen.max.y}; }

void TevikLevel::InstantiateParticles(const Ref<ParticleSystem>& particles) {
    m_levelParticles = Instantiate(particles, m_particlesRoot);
    auto object = m_levelParticles->Owner();
    object->SetPosition(TopOf(m_levelCamera->GetScreenBounds(0)));
    object->SetLastSibling();
    Signals::Connect<LevelCamera::WaypointReached>(this, &TevikLevel::UpdateBackgroundParticlePosition);
    GiveNextId(object);
}

void TevikLevel::UpdateBackgroundParticlePosition() {
    if (!m_levelParticles) return;
    auto screen = m_levelCamera->GetScreenBounds(m_levelCamera->CurrentSpawnScreen());
    m_levelParticles->Owner()->SetPosition(TopOf(screen));
}

// --- for designers

void TevikLevel::ReportUnfilledTerrain() {
    auto loader = m_coreManager ? m_coreManager->LevelLoader() : nullptr;
    auto content = loader ? loader->CurrentLevelContent() : nullptr;
    LogError("[MeshTool] CreateTerrainMesh safe counter reached in while loop\n" +
             (m_analyticsManager ? m_analyticsManager->GetLastLoadedLevelPath() : "") + " in " +
             (content ? content->LevelsMetaFile.tag : "NULL"));
}

}  // namespace game::level
