#include "core/objects/Destroyable.h"

#include "core/boosters/effects/ParticleManager.h"
#include "core/level/root/LevelDataKinds.h"
#include "core/level/root/TemplateManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Spawnable.h"
#include "core/rules/LevelElementEqualityMapping.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Body.h"
#include "engine/render/SpriteRenderer.h"
#include "framework/runtime/SceneObjectPool.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::objects {

using level::DestroyableData;
using records::AudioGameplayTrigger;

void Health::Describe(Fields& f) { f("health", health)("damageStates", damageStates); }

void Destroyable::Describe(Fields& f) {
    Interactable::Describe(f);
    f("data", Data())("matchIndex", m_matchIndex)("health", m_health)("m_damageParticles", m_damageParticles);
    f("m_destroyParticles", m_destroyParticles)("m_renderer", m_renderer)("m_matchDamage", m_matchDamage);
    f("m_blastDamage", m_blastDamage)("m_hasManualCleanUpRoutine", m_hasManualCleanUpRoutine);
    f("m_destroyWhenOutOfView", m_destroyWhenOutOfView)("m_callOnDestroyedEvent", m_callOnDestroyedEvent);
    f("AudioData", m_audioData);
}

void Destroyable::OnAwake() {
    Interactable::OnAwake();
    if (auto body = RigidBody2D()) body->SetSimulated(false);  // It waits for the level's data.
    SetTargetable(true);
}

void Destroyable::OnEnabled() {
    Interactable::OnEnabled();
    RegisterUpdate();
    m_isActive = true;
    OnReset();
}

void Destroyable::OnDisabled() {
    Interactable::OnDisabled();
    UnregisterUpdate();
}

void Destroyable::OnReset() {
    m_isActive = false;
    SetSelected(false);
    SetTargetable(true);
    ClearTargeters();
}

void Destroyable::OnCollisionEnter(const Contact& contact) {
    if (m_audioCollisionHandler && m_audioData && Cache() && !HasType(ComponentType::IsStatic))
        m_audioCollisionHandler->ProcessCollision(this, contact);
}

void Destroyable::RegisterComponentTypes() {
    Interactable::RegisterComponentTypes();
    Cache()->AddComponentTypes(ComponentType::Destroyable);
}

Ref<Entity> Destroyable::SeparableVisuals() { return m_visuals ? m_visuals->Owner() : nullptr; }

// --- its record

void Destroyable::Apply(const DestroyableData& data) {
    SetMatchIndex(data.MatchIndex);
    SetCurrentHealth(data.Health);
    OnStart();
}

void Destroyable::SaveTo(DestroyableData& data) const {
    data.MatchIndex = m_matchIndex;
    data.Health = CurrentHealth();
}

void Destroyable::LevelDataLoaded(const Ref<level::TevikLevel>&) {
    if (auto body = RigidBody2D()) body->SetSimulated(true);
    SetCurrentHealth(std::max(1, std::min(CurrentHealth(), GetMaxHealth())));
    UpdateVisuals();
    m_destroyed = false;
}

// --- health

void Destroyable::SetMatchIndex(int index) {
    m_matchIndex = index;
    OnStart();  // Kinds of obstacles choose their look there.
}

void Destroyable::SetCurrentHealth(int health) {
    if (m_health) m_health->health = health;
}

int Destroyable::GetMaxHealth() {
    return m_health && !m_health->damageStates.empty() ? static_cast<int>(m_health->damageStates.size()) : 1;
}

void Destroyable::EditorSetHealth(int health) {
    SetCurrentHealth(health < 1 ? 1 : std::min(health, GetMaxHealth()));
    SaveTo(Data());
    UpdateVisuals();
}

void Destroyable::UpdateVisuals() {
    if (!m_health || m_health->damageStates.empty()) return;
    auto& states = m_health->damageStates;
    auto shown = static_cast<std::size_t>(Clamp(m_health->health - 1, 0, static_cast<int>(states.size()) - 1));
    for (std::size_t i = 0; i < states.size(); ++i)
        if (states[i]) states[i]->SetActive(i == shown);
}

// --- damage

void Destroyable::OnMatchInNeighbor(const OnMatchInNeighborData& data) {
    if (m_matchIndex < 0 || m_matchIndex == data.MatchIndex) TakeDamage(false);
}

void Destroyable::OnBlast(const OnBlastData&) { TakeDamage(true); }

bool Destroyable::LoseHealth(bool blast) {
    Signals::Send<contracts::DestroyableDamagedEvent>();
    if (m_health) m_health->health -= blast ? m_blastDamage : m_matchDamage;
    bool isLeft = CurrentHealth() >= 1;
    if (!isLeft) DestroySelf();
    return isLeft;
}

void Destroyable::TakeDamage(bool blast) {
    if (!LoseHealth(blast)) return;
    PostAudio(AudioGameplayTrigger::Damaged);
    OnDamaged();
    UpdateVisuals();
    EmitParticles(m_damageParticles);
    SetSelected(false);
}

void Destroyable::PostAudio(AudioGameplayTrigger trigger, const std::string& key) {
    if (m_audioGameplaySystem) m_audioGameplaySystem->OnProcessEvent(this, trigger, key);
}

void Destroyable::EmitParticles(const Ref<ParticleSystem>& particles) {
    if (particles && Level() && Level()->ParticleManagerRef())
        Level()->ParticleManagerRef()->EmitParticles(particles, Owner()->Position(), 0);
}

std::vector<Ref<ParticleSystem>> Destroyable::GetPrewarmedParticles(int, int) {
    std::vector<Ref<ParticleSystem>> particles{m_damageParticles, m_destroyParticles};
    std::erase(particles, nullptr);
    return particles;
}

// --- its end

void Destroyable::DestroySelf() {
    if (std::exchange(m_destroyed, true)) return;
    PostAudio(AudioGameplayTrigger::Destroyed);
    EmitParticles(GetDestroyParticles());
    OnReset();
    Leave();
    if (m_callOnDestroyedEvent) TellDestroyed(false);
}

void Destroyable::CleanUp() {
    if (!Owner()->IsActive()) return Destroy(Owner());
    Leave();
    if (Level() && Level()->IsLevelRunning() && m_callOnDestroyedEvent) TellDestroyed(true);
}

void Destroyable::Leave() {
    auto spawnable = GetSpawnable();
    if (spawnable && Level() && Level()->Spawner())
        Level()->Spawner()->DestroySpawnable(spawnable, /*predisposed=*/false);
    else
        runtime::SceneObjectPool::Dispose(Owner());
    std::exchange(onDestroyed, {})();
}

void Destroyable::DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>&) { std::exchange(onDestroyed, {})(); }

void Destroyable::TellDestroyed(bool cleanUp) {
    if (auto placed = LevelObject())
        RaiseDestroyedEvent(placed->Data().TemplateGuid, cleanUp);
    else if (auto spawnable = GetSpawnable())
        RaiseDestroyedEvent(spawnable->TemplateGuid, spawnable->DeltaCount(), cleanUp);
}

void Destroyable::RaiseDestroyedEvent(const std::string& templateGuid, bool cleanUp) {
    RaiseDestroyedEvent(templateGuid, 1, cleanUp);
}

void Destroyable::RaiseDestroyedEvent(const std::string& templateGuid, int deltaCount, bool cleanUp) {
    if (templateGuid.empty()) return;
    Signals::Send(contracts::DestroyedEvent{.TemplateGuid = templateGuid,
                                            .MatchIndex = -1,
                                            .DestroyableObject = Owner(),
                                            .DeltaCount = deltaCount,
                                            .CleanUp = cleanUp});
}

bool Destroyable::AllowTargeting() { return static_cast<int>(Targeters().size()) < CurrentHealth(); }

bool Destroyable::CanEnterPortal() {
    auto placed = LevelObject();
    return !(placed && placed->IsChained()) && m_health && m_health->health > 0;
}

// --- counting for goals

Ref<level::TemplateManager> Destroyable::GetTemplateManager(const Ref<level::TevikLevel>& level) {
    return level ? level->TemplateManagerRef() : nullptr;
}

bool Destroyable::CheckOverrideCountGuidValidity(const CountOverrideData& data, const Ref<level::TevikLevel>& level,
                                                 const std::string& overrideGuid) {
    auto templates = GetTemplateManager(level);
    if (!data.Goal || !templates) return false;
    auto isTarget = [&](const std::string& guid) { return level->CountsAsSame(data.Goal->TargetGuid, guid); };
    if (!overrideGuid.empty()) return isTarget(overrideGuid);
    if (data.LevelObject) return isTarget(data.LevelObject->Data().TemplateGuid);
    if (data.Targeting && data.Targeting->Find<Spawnable>())
        return isTarget(templates->GetSpawnableTemplateGuid(data.Targeting));
    return true;
}

ILevelGoal::OverrideCountResult Destroyable::OnOverrideCount(const CountOverrideData& data, int& totalFound) {
    using level::GoalTarget;
    if (!CheckOverrideCountGuidValidity(data, Level())) return OverrideCountResult::Successful;
    bool countsSpawnables = data.LevelSpawnData && data.LevelSpawnData->UseElementEquality && data.LevelObject;
    bool counts =
        data.GoalTarget == GoalTarget::LevelObject || (data.GoalTarget == GoalTarget::Spawnable && countsSpawnables);
    auto counted = counts && data.LevelObject ? data.LevelObject->Find<Destroyable>() : nullptr;
    if (counted && (data.Goal->TargetId < 0 || data.Goal->TargetId == counted->m_matchIndex)) ++totalFound;
    return OverrideCountResult::Successful;
}

rules::CountResult Destroyable::OnCount(const rules::ObjectScope& scope) {
    if (!scope.IsSameElement()) return {};
    if (scope.IsPotential()) return {.SpawnableFound = scope.HasIndex(scope.CheckerMatchIndex) ? 1 : 0};
    return {.PrePlacedFound = scope.HasIndex(m_matchIndex) ? 1 : 0};
}

int Destroyable::CalculateMissing(const rules::CountResult& result, int requiredAmount) {
    return requiredAmount - result.TotalFound();
}

COMPONENT(Destroyable);
LEVEL_DATA_KIND(Destroyable, DestroyableData, DestroyableDatas, 5, 5, 6);

}  // namespace game::objects
