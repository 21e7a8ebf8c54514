#include "core/boosters/BoosterManager.h"
#include "core/level/facade/CoreManager.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "core/rules/spawn/SpawnSequence.h"
#include "engine/core/Game.h"
#include "foundation/records/GameModes.h"
#include "framework/data/ListExt.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/ILevelServices.h"
#include "shared/contracts/LoadedLevelInfo.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::level {

using namespace contracts;
using records::BlastFlag;
using records::ItemType;

// --- chosen before the level

static BlastFlag BlastOf(records::PreLevelBoosterID id) {
    using enum records::PreLevelBoosterID;
    switch (id) {
        case Booster1: return BlastFlag::Horizontal;
        case Booster2: return BlastFlag::FourWay;
        case Booster3: return BlastFlag::Circle;
        default: return BlastFlag::None;
    }
}

void CoreManager::SetPreLevelBooster(PreLevelBoosterID id, bool selected, bool unlimited) {
    if (!selected) {
        m_selectedPreLevelBoosters.Remove(id);
    } else if (m_gameModeService->Rules().PreLevelBoostersAllowed) {
        m_selectedPreLevelBoosters.TryAdd(
            id, {BlastOf(id), m_gameParameters->GetPreLevelBoosterSizeAsMatchSize(id), unlimited});
    }
}

void CoreManager::ClearPreLevelBoosters(bool consumePreLevelBoosters) {
    m_preLevelBoostersUsed = {};
    auto selected = std::exchange(m_selectedPreLevelBoosters, {});
    if (!consumePreLevelBoosters) return;
    for (auto& [id, booster] : selected) {
        auto index = static_cast<std::size_t>(id) - static_cast<std::size_t>(PreLevelBoosterID::Booster1);
        if (index < m_preLevelBoostersUsed.size()) m_preLevelBoostersUsed[index] = true;
        auto type = booster.IsUnlimited ? ItemType::Timed : ItemType::PreLevelBooster;
        if (CoreLevelLoaded()) SendItemUseAnalytics(type, (booster.IsUnlimited ? "Unlimited" : "") + ToString(id));
        if (booster.IsUnlimited) continue;
        auto result = m_inventory->ApplyInventoryOperation(type, -1, ToString(id), {});
        if (result != records::ClientOperationResult::Succeed)
            LogError("Failed to consume Pre-level booster: " + ToString(id) + " of " +
                     std::to_string(booster.MatchCount));
    }
}

// --- the booster that a video gives

CoreManager::PreLevelBoosterID CoreManager::GetAdButtonBoosterType() {
    using enum PreLevelBoosterID;
    if (m_adButtonBoosterType != Undefined) return m_adButtonBoosterType;
    static constexpr std::array BOOSTERS = {Booster1, Booster2, Booster3};
    auto weights = m_gameParameters->Data()->PreLevelBoosterAdButtonWeights;
    if (weights.size() != BOOSTERS.size()) weights = {1, 1, 1};
    return m_adButtonBoosterType = data::ListExt::GetRandomElementWithWeights(BOOSTERS, weights);
}

void CoreManager::UseAdButtonBooster() {
    m_levelSummaryAnalyticsHandler->SetAdButtonUsed(static_cast<int>(GetAdButtonBoosterType()));
    ResetAdButtonBooster();
}

void CoreManager::ResetAdButtonBooster() {
    IsAdButtonBoosterActivated = false;
    m_adButtonBoosterType = PreLevelBoosterID::Undefined;
}

// --- help by dynamic difficulty

void CoreManager::ApplyBoosterModifier(float width, float bomb) {
    auto boosters = m_tevikLevelInstance ? m_tevikLevelInstance->Boosters() : nullptr;
    if (!boosters) return LogError("TevikLevelInstance is null in ApplyBoosterModifier");
    boosters->ApplyBoosterModifier(width, bomb);
}

void CoreManager::AdjustSpawnDefinitions(records::SpawnDefinitionsAdjustType adjustType) {
    if (!m_tevikLevelInstance || !m_tevikLevelInstance->SpawnDefinitions())
        return LogError("TevikLevelInstance is null in AdjustSpawnDefinitions");
    rules::SpawnDefinitions::SetSequenceModifier(rules::MakeSpawnSequence(adjustType));
}

bool CoreManager::SequenceModifierFound() { return static_cast<bool>(rules::SpawnDefinitions::SequenceModifier()); }

int CoreManager::ReliefMovesAdded() {
    if (auto loaded = LoadedLevel()) return loaded->ReliefMovesAdded;
    LogError("CurrentLoadedLevel is null in ReliefMovesAdded");
    return 0;
}

void CoreManager::SetReliefMovesAdded(int moves) {
    if (auto loaded = LoadedLevel())
        loaded->ReliefMovesAdded = moves;
    else
        LogError("CurrentLoadedLevel is null in ReliefMovesAdded");
}

int CoreManager::CurrentScreenMatchablesCount() {
    auto definitions = m_tevikLevelInstance ? m_tevikLevelInstance->SpawnDefinitions() : nullptr;
    if (!definitions) {
        LogError("TevikLevelInstance or SpawnDefinitions is null in CurrentScreenMatchablesCount");
        return 0;
    }
    int screen = m_tevikLevelInstance->LevelCamera()->CurrentSpawnScreen();
    auto& matchables = definitions->Data()->Matchables;
    return static_cast<int>(std::count_if(matchables.begin(), matchables.end(), [&](auto& matchable) {
        return matchable.SpawnScreen == 0 || matchable.SpawnScreen == screen;  // 0: on every screen
    }));
}

}  // namespace game::level
