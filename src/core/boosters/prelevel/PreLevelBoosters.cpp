#include "core/boosters/prelevel/PreLevelBoosters.h"

#include "core/boosters/BoosterManager.h"
#include "core/boosters/ball/BoosterBall.h"
#include "core/boosters/effects/ParticleManager.h"
#include "core/boosters/prelevel/PreLevelHatchlings.h"
#include "core/level/facade/PreLevelChoice.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Matchable.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Camera.h"
#include "foundation/records/GameModes.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/IWinStreak.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/parameters/ParameterViews.h"

namespace game::boosters {

using records::BlastFlag;
using records::BoosterFormType;
using records::PreLevelBoosterID;

static BlastFlag BlastOf(PreLevelBoosterID id) {
    if (id == PreLevelBoosterID::Booster3) return BlastFlag::Circle;
    return id == PreLevelBoosterID::Booster2 ? BlastFlag::FourWay : BlastFlag::Horizontal;
}

PreLevelBoosterID PreLevelBoosters::ConvertToPreLevelBoosterID(int boosterFlagIndex) {
    auto blast = static_cast<BlastFlag>(boosterFlagIndex);
    if (blast == BlastFlag::Circle) return PreLevelBoosterID::Booster3;
    return blast == BlastFlag::FourWay ? PreLevelBoosterID::Booster2 : PreLevelBoosterID::Booster1;
}

void PreLevelBoosters::Describe(Fields& f) {
    f("m_level", m_level)("m_tweenDuration", m_tweenDuration)("m_delayBetweenBoosters", m_delayBetweenBoosters);
    f("m_delayAfterNormalTransition", m_delayAfterNormalTransition);
    f("m_delayAfterSkipTransition", m_delayAfterSkipTransition)("m_streakParticles", m_streakParticles);
    f("m_preLevelBoosterParticles", m_preLevelBoosterParticles)("m_preLevelHatchlings", m_preLevelHatchlings);
}

// --- Placing one booster.

std::optional<Vec2> PreLevelBoosters::FindFreePosition() {
    std::vector<Vec2> places;
    if (!m_level->Boosters()->FindSpawnPositions(1, places)) return {};
    return places.front();
}

Vec2 PreLevelBoosters::GetNextSpawnLocation() {
    auto free = FindFreePosition();
    return free ? *free : m_level->Spawner()->GetSpawnPosition(/*spawnScreen=*/1, /*spawnPoint=*/0);
}

bool PreLevelBoosters::Place(BlastFlag kind, int matchCount, Vec2 position, bool isBrandedSpell) {
    auto booster = m_level->Boosters()->CreateBooster(kind, matchCount, position, BoosterFormType::PreLevel,
                                                      isBrandedSpell, /*isMergeable=*/true);
    return Present(booster, m_preLevelBoosterParticles);
}

bool PreLevelBoosters::Present(const Ref<Entity>& booster, const Ref<ParticleSystem>& particles) {
    if (!booster) return false;
    auto effect = m_level->ParticleManagerRef()->InstantiateParticles(particles, booster->Position(), /*pooled=*/false);
    if (effect) effect->Owner()->SetParent(booster);
    TweenBooster(booster);
    return true;
}

void PreLevelBoosters::TweenBooster(const Ref<Entity>& object) const {
    if (auto ball = object->Find<BoosterBall>()) ball->TweenScaleFrom(0.1f, m_tweenDuration);
}

// --- Chosen before the level.

bool PreLevelBoosters::HasEnoughConvenientMatchablesForSpawningBoosters(int boosterCount) const {
    constexpr int BUBBLES_PER_BOOSTER = 5;
    auto isConvenient = [camera = m_level->LevelCamera()->Camera()](const Ref<objects::Spawnable>& spawnable) {
        auto bubble = spawnable->AsMatchable();
        if (!bubble || bubble->Chained() || bubble->LevelObject()) return false;
        Vec2 inView = camera->ToViewport(bubble->Owner()->Position());
        return std::min(inView.x, inView.y) > 0.1f && std::max(inView.x, inView.y) < 0.9f;
    };
    return std::ranges::count_if(m_level->Spawner()->GetAllSpawnables(), isConvenient) >=
           BUBBLES_PER_BOOSTER * boosterCount;
}

int PreLevelBoosters::ChosenCount() const {
    bool hasExtra = m_preLevelChoice->IsAdButtonBoosterActivated || m_brandedSpellManager->IsActive();
    return static_cast<int>(m_preLevelChoice->SelectedPreLevelBoosters().Size()) + (hasExtra ? 1 : 0);
}

int PreLevelBoosters::PlacesTaken() const {
    constexpr int PLACES_OF_A_BIRD = 2;
    int birds = static_cast<int>(std::ranges::count_if(m_level->Boosters()->Boosters(), [](auto& bird) {
        return bird && (bird->BoosterFormType() == BoosterFormType::WinStreak ||
                        bird->BoosterFormType() == BoosterFormType::PreLevel);
    }));
    if (m_preLevelChoice && !m_preLevelBoostersSpawnComplete) {
        int earned = m_gameModeService->Rules().WinStreakUsable ? GetHatchlingCount() : 0;
        birds = std::max(birds, ChosenCount() + earned);
    }
    return PLACES_OF_A_BIRD * birds;
}

Routine PreLevelBoosters::SpawnPreLevelBoosters(bool transitionsSkipped, int count) {
    constexpr float LONGEST_WAIT_FOR_ROOM = 4;  // Seconds. Some levels never have that many loose bubbles.
    constexpr int SPELL_MATCH_COUNT = 10;
    m_preLevelBoostersSpawnComplete = false;
    count += ChosenCount();
    double deadline = Time::Now() + LONGEST_WAIT_FOR_ROOM;
    while (!HasEnoughConvenientMatchablesForSpawningBoosters(count) && Time::Now() < deadline) co_await Frames();
    co_await Seconds(transitionsSkipped ? m_delayAfterSkipTransition : m_delayAfterNormalTransition);

    co_await PlaceSelectedBoosters();
    if (!m_level->IsLevelRunning()) co_return;
    if (m_brandedSpellManager->IsActive())
        Place(BlastFlag::Circle, SPELL_MATCH_COUNT, GetNextSpawnLocation(), /*isBrandedSpell=*/true);
    if (m_preLevelChoice->IsAdButtonBoosterActivated) {
        if (PlaceAdBooster()) m_preLevelChoice->UseAdButtonBooster();
        co_await Seconds(m_delayBetweenBoosters);
    }
    m_preLevelBoostersSpawnComplete = true;
}

// A booster that is not placed, or that has to drop in because no place is free, costs the player nothing.
Routine PreLevelBoosters::PlaceSelectedBoosters() {
    constexpr int DEFAULT_MATCH_COUNT = 6;
    auto selection = m_preLevelChoice->SelectedPreLevelBoosters();
    for (auto& [id, booster] : selection) {
        if (booster.Type == BlastFlag::None) booster = {BlastOf(id), DEFAULT_MATCH_COUNT};
        bool isRunning = m_level->IsLevelRunning();
        auto free = isRunning ? FindFreePosition() : std::nullopt;
        bool isPlaced = isRunning && Place(booster.Type, booster.MatchCount,
                                           free ? *free : m_level->Spawner()->GetSpawnPosition(1, 0));
        if (!isPlaced || !free) m_preLevelChoice->SelectedPreLevelBoosters().Remove(id);
        if (isRunning) co_await Seconds(m_delayBetweenBoosters);
    }
}

bool PreLevelBoosters::PlaceAdBooster() {
    auto id = m_preLevelChoice->GetAdButtonBoosterType();
    return Place(BlastOf(id), m_gameParameters->GetPreLevelBoosterSizeAsMatchSize(id), GetNextSpawnLocation());
}

// --- Earned by a win streak.

void PreLevelBoosters::GenerateMinBoostersData(int minimumBoosters,
                                               std::vector<records::WinStreakSpawnData>& boosters) {
    int missing = minimumBoosters;
    for (auto& entry : boosters) missing -= entry.BoosterCount;
    for (; missing > 0; --missing)
        boosters.push_back({.BoosterFlagIndex = static_cast<int>(BlastFlag::Horizontal), .BoosterCount = 1});
}

void PreLevelBoosters::SpawnSingleStreakBoosterAtLocation(Vec2 spawnLocation, int boosterFlagIndex) {
    int usualSize = m_gameParameters->GetWinstreakBoosterSizeAsMatchSize(ConvertToPreLevelBoosterID(boosterFlagIndex));
    auto definition = m_winStreakEventManager->GetEventDefinitionForIndex(0).value_or(
        contracts::IWinStreakForCore::BoosterDefinition{boosterFlagIndex, usualSize});
    bool isVersion2 = m_winStreakVersion2SettingProvider->ShouldUseWinStreak2Boosters(m_winStreakEventManager);
    auto booster = m_level->Boosters()->CreateBooster(static_cast<BlastFlag>(definition.BlastFlagIndex),
                                                      definition.MatchCount, spawnLocation, BoosterFormType::WinStreak,
                                                      /*isBrandedSpell=*/false, /*isMergeable=*/!isVersion2);
    Present(booster, isVersion2 ? nullptr : m_streakParticles);
}

int PreLevelBoosters::GetHatchlingCount() const {
    int count = 0;
    for (auto& entry : m_winStreakEventManager->GetBoosterSpawnData())
        if (entry.BoosterFlagIndex != 0) count += entry.BoosterCount;
    return count;
}

Task<> PreLevelBoosters::SpawnPreLevelHatchlings(Vec2 topCenterPosition, CancelToken ct, Action<> onBeginAttack) {
    int count = GetHatchlingCount();
    if (count < 1 || !m_preLevelHatchlings) co_return;
    m_waitingOnLevelStartBlasts = true;
    co_await m_preLevelHatchlings->WaitForHatchlingsAsync(count, m_level, topCenterPosition, ct, onBeginAttack,
                                                          [self = Ref<PreLevelBoosters>(this)] {
                                                              if (self) self->m_waitingOnLevelStartBlasts = false;
                                                          });
}

// --- Bought with extra moves.

void PreLevelBoosters::SpawnExtraBoosters(std::vector<records::BoosterType> spawnedBoosters) {
    StartRoutine(ExtraBoostersRoutine(std::move(spawnedBoosters)));
}

Routine PreLevelBoosters::ExtraBoostersRoutine(std::vector<records::BoosterType> types) {
    co_await Seconds(0.5f);
    for (auto type : types) {
        auto position = FindFreePosition();
        if (!position) co_return;
        auto* definition = BoosterManager::GetLevelBoosterDefinition(type);
        if (!definition) continue;
        Present(m_level->Boosters()->CreateBooster(definition->Type, definition->MatchCount, *position,
                                                   BoosterFormType::WinStreak, /*isBrandedSpell=*/false,
                                                   /*isMergeable=*/true),
                m_streakParticles);
        co_await Seconds(m_delayBetweenBoosters);
        if (!m_level->IsLevelRunning()) co_return;
    }
}

COMPONENT(PreLevelBoosters);

}  // namespace game::boosters
