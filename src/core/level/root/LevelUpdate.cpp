// TevikLevel: what it watches over while it is played, and what it shows in front of all else.
#include "core/hud/widgets/PauseButton.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/LevelObject.h"
#include "core/objects/PhysicsHelpers.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/hints/SuggestedMoveSystem.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "core/rules/stability/LevelObjectOnCameraTracker.h"
#include "engine/core/Game.h"
#include "engine/input/Input.h"
#include "engine/physics/Body.h"
#include "engine/render/SpriteRenderer.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/ILevelServices.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::level {

using objects::ComponentType;
using objects::LevelObject;
using records::SummaryTrigger;

void TevikLevel::OnUpdate() {
    if (m_isLevelRunning) {
        constexpr float LONGEST_FRAME = 1;  // In seconds. During longer ones, the application slept.
        auto frame = static_cast<float>(Time::Real() - std::exchange(m_lastUpdate, Time::Real()));
        m_levelTime += frame;
        if (frame < LONGEST_FRAME) m_timeSpent += frame;
        if (m_suggestedMoveSystem) m_suggestedMoveSystem->UpdateSuggestedMoveSystem(LevelStable());
        if (m_pauseButton && Input::WasBackReleased() && !ui::PopupHost::AnyPopupVisible()) m_pauseButton->OnClick();
    }
    if (m_moveLevelObjectsOutOfBoundsCooldown > 0)
        m_moveLevelObjectsOutOfBoundsCooldown -= Time::Delta();
    else
        MoveStraysAndFreeze();
}

// A summary of the level is stored in case the application never comes back.
void TevikLevel::OnApplicationPause(bool paused) {
    if (paused) KeepWin();
    if (ValidForCachingLevelSummary() && m_levelSummaryAnalyticsHandler)
        m_levelSummaryAnalyticsHandler->RefreshCachedLevelSummaryAnalytics(paused ? SummaryTrigger::AppPaused
                                                                                  : SummaryTrigger::AppUnpaused);
}

void TevikLevel::OnApplicationFocus(bool focused) {
    if (ValidForCachingLevelSummary() && m_levelSummaryAnalyticsHandler)
        m_levelSummaryAnalyticsHandler->RefreshCachedLevelSummaryAnalytics(focused ? SummaryTrigger::AppGainedFocus
                                                                                   : SummaryTrigger::AppLostFocus);
}

// --- placed objects that left the view

float TevikLevel::GetWaitTimeForOutOfBoundsMoveObjects() const {
    return m_gameParameters ? m_gameParameters->Data()->spawnOutOfBoundsObjectCoolDown : 0;
}

float TevikLevel::GetOutOfBoundsCooldown() const {
    return m_gameParameters ? m_gameParameters->Data()->spawnSingleObjectOutOfBoundsCoolDown : 0;
}

bool TevikLevel::IsSceneObjectOutOfBounds(const Ref<Entity>& object, bool allowBelow) {
    return m_levelObjectOnCameraTracker && m_levelObjectOnCameraTracker->IsSceneObjectOutOfBounds(object, allowBelow);
}

// Null when it is not for the level to clean it up or to bring it back.
static Ref<objects::ICleanable> CleanableOf(const Ref<LevelObject>& object) {
    auto cleanable =
        object->HasType(ComponentType::IsCleanable) ? object->Owner()->Find<objects::ICleanable>() : nullptr;
    return cleanable && !cleanable->HasManualCleanUpRoutine() ? cleanable : nullptr;
}

void TevikLevel::MoveStraysAndFreeze() {
    static const int GROUND = Layers::Find("Ground");
    m_moveLevelObjectsOutOfBoundsCooldown = GetWaitTimeForOutOfBoundsMoveObjects();
    if (!m_levelObjectOnCameraTracker) return;
    for (auto& [id, object] : LevelObjects(m_levelObjectInstances)) {  // This is a copy, since some leave the level.
        if (!object || !object->Owner()->IsActive() || object->Owner()->Layer() == GROUND) continue;
        if (IsSceneObjectOutOfBounds(object->Owner(), /*allowBelow=*/false)) {
            auto cleanable = CleanableOf(object);
            if (!cleanable) continue;
            if (cleanable->DestroyWhenOutOfView())
                cleanable->CleanUp();
            else if (TryBringBack(object->Owner(), cleanable))
                return;  // The spawner looks for a free place for each, so only one goes at a time.
        }
        if (m_levelObjectDynamicRigidbodies.Contains(id)) FreezeBeyondScreen(object);
    }
}

bool TevikLevel::TryBringBack(const Ref<Entity>& object, const Ref<objects::ICleanable>& cleanable) {
    auto cooldown = object->Find<objects::OutOfBoundsCooldownHandler>();
    if ((cooldown && cooldown->IsOnCooldown()) || !m_spawner->TryMoveSceneObjectToPlayArea(object)) return false;
    cleanable->DisconnectWhenMovingToGameArea(this);
    if (cooldown) cooldown->SetCooldown(GetOutOfBoundsCooldown());
    return true;
}

void TevikLevel::FreezeBeyondScreen(const Ref<LevelObject>& object) {
    bool isBeyond = m_levelCamera->DoWaypointsGoUp()
                        ? m_levelObjectOnCameraTracker->IsSceneObjectAboveScreen(object->Owner())
                        : m_levelObjectOnCameraTracker->IsSceneObjectBelowScreen(object->Owner());
    SetFreezeRigidbody(object, isBeyond);
}

void TevikLevel::SetFreezeRigidbody(const Ref<LevelObject>& object, bool freeze) {
    if (object->Rigidbody2D()) object->SetRigidbodyFrozenState(freeze, m_isWaterLevel);
}

// --- where things enter

bool TevikLevel::HasSpawnLine() const {
    return m_spawnDefinitions && m_spawnDefinitions->Data() && m_spawnDefinitions->Data()->SpawnBezier &&
           m_levelObjectOnCameraTracker;
}

// The last node of the line that lies above the screen, else its first.
std::optional<BezierNode> TevikLevel::SpawnNode() const {
    auto& nodes = m_spawnDefinitions->Data()->SpawnBezier->Nodes;
    if (nodes.empty()) return {};
    float top = m_levelCamera->Owner()->Position().y + objects::LevelCamera::REFERENCE_ORTHOGRAPHIC_SIZE;
    for (auto i = nodes.size() - 1; i > 0; --i)
        if (nodes[i].Position.y > top) return nodes[i];
    return nodes.front();
}

float TevikLevel::DynamicSpawnHeight() const {
    auto [low, high] = m_levelObjectOnCameraTracker->GetSpawnHeightMinMax();
    float offset = m_spawnDefinitions->DynamicCameraSpawnPositionOffset();
    return m_levelCamera->DoWaypointsGoUp() ? std::max(low, m_levelCamera->GetTargetDepthCameraBottom() - offset)
                                            : std::min(high, m_levelCamera->GetTargetDepthCameraTop() + offset);
}

Vec2 TevikLevel::SpawnPosition() {
    if (!HasSpawnLine()) return DefaultSpawnPosition();
    if (m_levelCamera->Data()->Dynamic) return m_spawnDefinitions->GetSpawnPointAtHeight(DynamicSpawnHeight());
    auto node = SpawnNode();
    return node ? node->Position.XY() : DefaultSpawnPosition();
}

Vec2 TevikLevel::SpawnDirection() {
    if (!HasSpawnLine()) return {};
    if (!m_levelCamera->Data()->Dynamic) {
        auto node = SpawnNode();
        return node ? node->Tangent0.XY() : Vec2();
    }
    constexpr float NEARLY = 0.01f;  // At the end of the level, the line has no direction.
    auto& nodes = m_spawnDefinitions->Data()->SpawnBezier->Nodes;
    if (m_levelCamera->WaypointProgress() + NEARLY < 1)
        return m_spawnDefinitions->GetSpawnDirectionAtHeight(DynamicSpawnHeight());
    return nodes.empty() ? Vec2() : nodes.back().Tangent0.XY();
}

const std::vector<SpawnPoint>* TevikLevel::GetSpawnPoints(int spawnScreen, int spawnPoint) {
    auto data = m_spawnDefinitions ? m_spawnDefinitions->Data() : nullptr;
    return data && !data->SpawnPointSets.empty() ? m_spawnDefinitions->GetSpawnPoints(spawnScreen, spawnPoint)
                                                 : nullptr;
}

std::optional<std::vector<SpawnPoint>> TevikLevel::GetSafeSpawnPoints(int spawnScreen) {
    auto data = m_spawnDefinitions ? m_spawnDefinitions->Data() : nullptr;
    return data && !data->SpawnPointSets.empty() ? m_spawnDefinitions->GetSafeSpawnPoints(spawnScreen) : std::nullopt;
}

// --- targets of a power-up, above the mask

bool TevikLevel::IsTargetInvalidForHighlight(const Ref<Entity>& target) const {
    return !target || !target->Parent() || target->Parent() == m_highlightLayer;
}

void TevikLevel::Highlight(const Ref<Entity>& target) {
    if (!m_highlightLayer || IsTargetInvalidForHighlight(target)) return;
    m_highlightedObjects.push_back({target->Parent(), InThisLife(target)});
    target->SetParent(m_highlightLayer);
}

void TevikLevel::HighlightObjects(const std::vector<Ref<Entity>>& targets, PowerUpItemID powerUp) {
    m_activePowerUpType = powerUp;
    for (auto& target : targets) Highlight(target);
    if (m_spriteMask) m_spriteMask->SetEnabled(true);
}

bool TevikLevel::SuitsActivePowerUp(const Ref<Entity>& target) const {
    auto element = target ? target->Find<objects::CoreSceneObject>() : nullptr;
    if (!element) return false;
    switch (m_activePowerUpType) {
        case PowerUpItemID::CherryBomb:
        case PowerUpItemID::Hammer: return element->HasType(ComponentType::Matchable | ComponentType::Destroyable);
        case PowerUpItemID::Shuffle: return element->HasType(ComponentType::Matchable);
        default: return false;
    }
}

void TevikLevel::HighlightTargetForPowerUps(const Ref<Entity>& target) {
    if (SuitsActivePowerUp(target)) Highlight(target);
}

void TevikLevel::StopHighlightObjects() {
    m_activePowerUpType = PowerUpItemID::Undefined;
    for (auto& [parent, object] : std::exchange(m_highlightedObjects, {})) {
        if (!parent || !object) continue;
        object->SetParent(parent);
        if (auto follower = parent->Find<objects::TransformFollower>()) follower->SetEnabled(false);
    }
    if (m_spriteMask) m_spriteMask->SetEnabled(false);
}

}  // namespace game::level
