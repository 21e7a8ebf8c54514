/*
 * Makes the level's boosters and finds places for those that come from outside the board. Init
 * ties the manager to a level and has to run before boosters are made, because CreateBooster uses
 * the level, the templates and the explosion that it stores. A large match arrives as a signal,
 * draws its bubbles together with trails and, after a delay, ends in CreateBooster, which also
 * adds the new booster to m_boosters and announces it. The search for places runs from
 * FindSpawnPositions through FindMatchableTargets to FindEmptyPointNear, each narrowing the choice
 * of the one before.
 */
#include "core/boosters/BoosterManager.h"

#include "core/boosters/ball/BoosterBall.h"
#include "core/boosters/effects/BoosterHighlightEffect.h"
#include "core/boosters/effects/BoosterPreviewArrow.h"
#include "core/boosters/effects/EffectHelpers.h"
#include "core/boosters/effects/ParticleManager.h"
#include "core/level/root/TemplateManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Matchable.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/render/Camera.h"
#include "engine/tween/Tween.h"
#include "framework/runtime/SceneObjectPool.h"
#include "shared/contracts/ICoreEventHooks.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/contracts/ILevelServices.h"
#include "shared/parameters/BuildConfig.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::boosters {

using objects::Matchable;
using parameters::BoosterConstraints;
using records::BlastFlag;
using records::BoosterFormType;
using runtime::SceneObjectPool;

// --- set-up

void BoosterManager::Describe(Fields& f) {
    f("templateManager", m_templateManager)("m_collectedParticle", m_collectedParticle);
    f("m_boosterPreviewArrow", m_boosterPreviewArrow);
}

void BoosterManager::OnEnabled() {
    m_boosters.clear();
    // The counted types are read once per enabling. Without the hooks the list is empty, and
    // BoosterFormedParticles then shows no collected effect.
    m_countCreatedBoosterTypes =
        m_coreEventHooks ? m_coreEventHooks->GetCountCreatedBoosterTypes() : std::vector<int>();
    Signals::Connect<contracts::MatchablesMatchedEvent>(this, &BoosterManager::MatchablesMatched);
}

void BoosterManager::OnDisabled() {
    // Pairs with the Connect in OnEnabled; without it, matches would still start routines on a
    // disabled manager.
    Signals::Disconnect<contracts::MatchablesMatchedEvent>(this, &BoosterManager::MatchablesMatched);
}

void BoosterManager::Init(const Ref<level::TevikLevel>& level) {
    // The list is emptied before the first booster is disposed of, so whatever a disposal sets off
    // cannot change the vector that this loop walks. Entries may be null by now.
    for (auto& booster : std::exchange(m_boosters, {}))  // They are from a level that was played in the same scene.
        if (booster) SceneObjectPool::Dispose(booster->Owner());
    m_tevikLevel = level;
    m_mainCamera = level->LevelCamera() ? level->LevelCamera()->Camera() : nullptr;
    // The seed is drawn from a copy of the shared generator, so the shared one does not advance.
    m_placeSearch.Seed(Random(Random::Shared()).Next());
    m_emptyPointFilter = {Layers::Mask({"Touchable"})};
    if (m_legacyDifficultyManager)
        ApplyBoosterModifier(m_legacyDifficultyManager->GetCurrentBonusBoosterWidth(),
                             m_legacyDifficultyManager->GetCurrentBonusGuskSize());
    // A template manager that is already set is kept; the level's own is only the fallback.
    if (!m_templateManager) m_templateManager = level->TemplateManagerRef();
    m_boosterExplosion = Find<BoosterExplosion>();
    // The explosion has to be found and set up first, because the highlight effect receives it two
    // lines below.
    m_boosterExplosion->Init(level, this);
    m_boosterHighlightEffect = Owner()->FindOrAdd<BoosterHighlightEffect>();
    m_boosterHighlightEffect->Init(this, m_boosterExplosion, level->SuggestedMoveSystemRef(), m_boosterPreviewArrow);
    FindCollectEffect();
    SetupSuperBomb();
    m_initDone = true;
}

void BoosterManager::FindCollectEffect() {
    auto wager = m_eventQuery ? m_eventQuery->GetActiveEvent(records::EventType::Wager) : nullptr;
    auto effect = wager && m_coreEventHooks ? m_coreEventHooks->GetBoosterCollectEffect(wager) : nullptr;
    // This is set anew on each Init, so an effect from an earlier event does not linger. Null
    // means that no event wants one, and BoosterFormedParticles skips that part.
    m_plusEffect = effect ? effect->Find<ParticleSystem>() : nullptr;
}

void BoosterManager::ApplyBoosterModifier(float bonusBoosterWidth, float bonusBombSize) {
    m_dynamicBonusWidth = bonusBoosterWidth;
    m_dynamicBonusBombSize = bonusBombSize;
}

// --- a large group becomes a booster where it was tapped

void BoosterManager::MatchablesMatched(contracts::MatchablesMatchedEvent* e) {
    // A group below NormalMatch makes no booster, unless a large bubble was in it; such a group is
    // later treated as a BigMatch whatever its real amount.
    if (!e || (e->Amount < BoosterConstraints::NormalMatch && !e->largeMatchable)) return;
    auto tapped = e->TappedMatchableObject.As<Matchable>();
    if (!tapped || e->Matched.empty()) return;

    // A bubble without settings of its own uses the defaults: the trails arrive after 0.2 seconds
    // and the booster forms after 0.25, so the trails are there first.
    auto timing = tapped->BoosterMergeData() ? tapped->BoosterMergeData() : New<BoosterMergeData>();
    auto effects = tapped->GetParticleWrapper(tapped->Index());
    // The position is copied now, because the booster is made after a delay, when the tapped
    // bubble may no longer be there.
    Vec2 position = tapped->Owner()->Position();
    tapped->SetParticles(nullptr);
    StartRoutine(AnimateTargetMatchable(
        timing->BoosterCreationDelay, e->largeMatchable ? BoosterConstraints::BigMatch : e->Amount, position, effects));
    // The routine has already started, so a missing wrapper costs only the trails and merge
    // particles, not the booster.
    if (!effects) return;
    for (auto& matched : e->Matched) {
        auto bubble = matched.As<Matchable>();
        if (!bubble) continue;
        if (effects->BoosterLine)
            DrawTogether(effects->BoosterLine, bubble->Owner()->Position(), position, timing->TrailRenderMoveTime);
        if (effects->MatchableBoosterMerge) bubble->SetParticles(effects->MatchableBoosterMerge);
    }
}

Routine BoosterManager::AnimateTargetMatchable(float delay, int amount, Vec2 position,
                                               Ref<MatchableParticleWrapper> wrapper) {
    // The parameters are taken by value because MatchablesMatched returns while this routine
    // waits; references to its locals would dangle after the wait.
    if (wrapper && m_tevikLevel->ParticleManagerRef())
        m_tevikLevel->ParticleManagerRef()->EmitParticles(wrapper->TargetMatchableBoostMerge, position, 0);
    co_await Seconds(delay);
    // Every matched group becomes a Horizontal booster; the amount only decides its level, through
    // Booster::Init.
    CreateBooster(BlastFlag::Horizontal, amount, position, BoosterFormType::Matched, /*isBrandedSpell=*/false,
                  /*isMergeable=*/true);
}

void BoosterManager::DrawTogether(const Ref<ParticleSystem>& trailTemplate, Vec2 from, Vec2 to, float seconds) {
    auto trail = SceneObjectPool::NewWithPhysicalPositionUpdate(trailTemplate->Owner(), from);
    auto particles = trail->Find<ParticleSystem>();
    // The trail comes from a pool and may still hold particles of its last use, so it is cleared
    // before it plays.
    particles->Clear();
    particles->Play();
    // The callback holds a Ref to the manager, which keeps it alive until the trail has arrived
    // and its disposal has started.
    MoveTo(trail, to, seconds)->SetEase(Ease::Linear)->OnComplete([self = Ref(this), trail] {
        self->StartRoutine(self->DisposeTrail(trail));
    });
}

Routine BoosterManager::DisposeTrail(Ref<Entity> trail) {
    auto particles = trail->Find<ParticleSystem>();
    // A particle born at the very end of the duration can still live for life.max. With a duration
    // of 0.5 and a longest life of 0.3 the trail goes back to the pool after 0.8 seconds, when the
    // last one has faded.
    co_await Seconds(particles->Settings().duration + particles->Settings().life.max);
    particles->Stop();
    SceneObjectPool::Dispose(trail);
}

// --- making boosters

Ref<Entity> BoosterManager::CreateBooster(BlastFlag boosterType, int matched, Vec2 position, BoosterFormType createType,
                                          bool isBrandedSpell, bool isMergeable) {
    // Branded spells come from their own manager; otherwise template 0 is the mergeable booster
    // and 1 the other. If there is no template, the result is null and nothing has been registered
    // or announced, so callers must check it.
    auto original = isBrandedSpell ? m_brandedSpellManager ? m_brandedSpellManager->CreateBooster() : nullptr
                                   : m_templateManager->GetBoosterByIndex(isMergeable ? 0 : 1);
    if (!original) return nullptr;

    auto object = SceneObjectPool::NewWithPhysicalPositionUpdate(original, position);
    m_tevikLevel->AddVelocityLimiter(object);
    m_tevikLevel->RegisterObjectWithStabilityTracker(object);
    auto booster = object->Find<Booster>();
    // Init returns the booster's level, 0 to 2, which the signal passes on. It runs before the
    // booster enters m_boosters, so the list holds no booster that is not set up.
    int level = booster->Init(boosterType, matched, m_boosterExplosion, createType);
    m_boosters.push_back(booster);
    object->SetParent(m_tevikLevel->PlayAreaRoot());
    if (auto ball = booster.As<BoosterBall>()) ball->SkeletalResetImmediate();

    int kind = booster->GetBoosterIntegerType();
    // Sent last, so that listeners already find the booster in Boosters() and under the play area.
    // The kind is -1 when its blast shape has no bird.
    Signals::Send(contracts::BoosterFormedEvent{createType, kind, level});
    BoosterFormedParticles(kind, object->Position());
    return object;
}

void BoosterManager::BoosterFormedParticles(int boosterType, Vec2 position) {
    auto& particles = m_tevikLevel->ParticleManagerRef();
    if (!particles) return;
    auto& counted = m_countCreatedBoosterTypes;
    // The two effects are independent: a type that an event counts shows the collected particle,
    // and a live event may add its own on top.
    if (std::find(counted.begin(), counted.end(), boosterType) != counted.end())
        particles->InstantiateParticles(m_collectedParticle, position, /*pooled=*/false);
    if (boosterType < 0 || !m_plusEffect) return;
    // The component is looked up on the template, before a copy exists, because it may choose
    // another position at which the copy is made.
    auto effect = m_plusEffect->Find<contracts::IBoosterCollectEffect>();
    particles->InstantiateParticles(m_plusEffect, effect ? effect->BoosterSpawned(boosterType, position) : position,
                                    /*pooled=*/false);
}

const records::PreLevelBoosterDefinition* BoosterManager::GetLevelBoosterDefinition(records::BoosterType type) {
    using records::BoosterType;
    constexpr int SMALL = BoosterConstraints::NormalMatch, MEDIUM = BoosterConstraints::MediumMatch,
                  BIG = BoosterConstraints::BigMatch;
    // The table is static, so the returned pointer stays valid and belongs to nobody. Sizes are
    // kept as match amounts, the same measure that CreateBooster takes: MediumQuillo is FourWay
    // with MediumMatch. An unknown type is logged and gives null.
    static const std::map<BoosterType, records::PreLevelBoosterDefinition> DEFINITIONS{
        {BoosterType::Rusk, {BlastFlag::Horizontal, SMALL}},
        {BoosterType::MediumRusk, {BlastFlag::Horizontal, MEDIUM}},
        {BoosterType::BigRusk, {BlastFlag::Horizontal, BIG}},
        {BoosterType::Quillo, {BlastFlag::FourWay, SMALL}},
        {BoosterType::MediumQuillo, {BlastFlag::FourWay, MEDIUM}},
        {BoosterType::BigQuillo, {BlastFlag::FourWay, BIG}},
        {BoosterType::Gusk, {BlastFlag::Circle, SMALL}},
        {BoosterType::MediumGusk, {BlastFlag::Circle, MEDIUM}},
        {BoosterType::BigGusk, {BlastFlag::Circle, BIG}},
    };
    auto found = DEFINITIONS.find(type);
    if (found != DEFINITIONS.end()) return &found->second;
    LogError("Cannot find PreLevelBoosterDefinition for booster type " + ToString(type));
    return nullptr;
}

// --- places for boosters that come from outside the board

static bool IsWellInView(const Ref<Camera>& camera, Vec2 position) {
    Vec2 view = camera->ToViewport(position);
    // Both coordinates must lie in the middle 80 percent of the view. A point at (0.5, 0.95) fails
    // because its larger coordinate is above 0.9.
    return std::min(view.x, view.y) >= 0.1f && std::max(view.x, view.y) <= 0.9f;
}

bool BoosterManager::FindSpawnPositions(int spawns, std::vector<Vec2>& spawnPoints) {
    std::vector<Ref<Matchable>> bubbles;
    for (auto& spawned : m_tevikLevel->Spawner()->SpawnedObjects()) {
        auto bubble = spawned ? spawned->AsMatchable() : nullptr;
        // Bubbles that belong to the level document are left out, as are those near the edge of
        // the view.
        if (bubble && !bubble->LevelObject() && IsWellInView(m_mainCamera, bubble->Owner()->Position()))
            bubbles.push_back(bubble);
    }
    return !bubbles.empty() && FindMatchableTargets(spawns, bubbles, spawnPoints);
}

bool BoosterManager::FindMatchableTargets(int count, const std::vector<Ref<Matchable>>& allMatchables,
                                          std::vector<Vec2>& spawnPoints) {
    constexpr int ATTEMPTS = 20;
    // This is a copy, because each pick is erased from it. A bubble that was turned down is
    // therefore not tried again, not even for a later place.
    auto candidates = allMatchables;
    std::vector<Vec2> targets;
    for (int i = 0; i < count && !candidates.empty(); ++i) {
        // Chosen bubbles lie at least four radii apart, so with a radius of 0.5 they keep 2 units
        // between their centres. The distance is measured between the bubbles, not between the
        // points found beside them.
        float minDistance = 4 * candidates[0]->Radius();
        for (int attempt = 0; attempt < ATTEMPTS && !candidates.empty(); ++attempt) {
            auto pick = candidates.begin() + m_placeSearch.Range(0, static_cast<int>(candidates.size()));
            auto candidate = *pick;
            candidates.erase(pick);
            Vec2 place = candidate->Owner()->Position(), point;
            bool isNear = std::any_of(targets.begin(), targets.end(),
                                      [&](Vec2 target) { return Distance(target, place) < minDistance; });
            // The distance is tested first, which spares the physics queries for bubbles that are
            // too near anyway.
            if (isNear || !FindEmptyPointNear(candidate, point)) continue;
            targets.push_back(place);
            spawnPoints.push_back(point);
            break;
        }
    }
    // One place is enough for true. Fewer than count may have been added, so callers must go by
    // the size of spawnPoints.
    return !targets.empty();
}

// The gap beside two bubbles that lie against each other.
bool BoosterManager::FindEmptyPointNear(const Ref<Matchable>& middle, Vec2& result) {
    result = {};
    Vec2 center = middle->Owner()->Position();
    float radius = middle->Radius();
    Physics::Found neighbors, atPoint;
    // The extra 0.1 lets the circle reach bubbles that just touch this one. It finds the middle
    // bubble too, which is skipped below.
    Physics::InCircle(center, radius + 0.1f, neighbors, m_emptyPointFilter);
    for (auto& collider : neighbors) {
        auto neighbor = collider->OwnerPtr()->FindInParents<Matchable>();
        if (!neighbor || neighbor == middle) continue;
        Vec2 toNeighbor = neighbor->Owner()->Position() - center, sideways{1, 0};
        // The vector (slope, 1) is at right angles to toNeighbor: for (2, 1) the slope is -0.5,
        // and 2 * -0.5 + 1 * 1 = 0. A neighbour straight above or below would divide by zero, so
        // it keeps the sideways (1, 0).
        if (toNeighbor.x != 0) {
            float slope = -toNeighbor.y / toNeighbor.x;
            sideways = Vec2(slope, 1) / std::sqrt(slope * slope + 2);
        }
        // The point lies one radius toward the neighbour and a little to the side, in the notch
        // between the two. With radius 1 and a neighbour straight above, it is (0.577, 1) from the
        // centre.
        Vec2 point = center + sideways * (radius * 0.577f) + toNeighbor.Normalized() * radius;
        // A point too near the edge gives up on this bubble altogether, and FindMatchableTargets
        // draws another.
        if (!IsWellInView(m_mainCamera, point)) return false;
        Physics::AtPoint(point, atPoint);
        // Triggers do not fill a place; a solid collider does, and then the next neighbour is
        // tried.
        if (std::any_of(atPoint.begin(), atPoint.end(), [](auto& hit) { return !hit->IsTrigger(); })) continue;
        result = point;
        return true;
    }
    return false;
}

COMPONENT(BoosterManager);
CONFIG_ASSET(BoosterMergeData);

}  // namespace game::boosters
