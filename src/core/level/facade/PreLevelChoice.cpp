#include "core/level/facade/PreLevelChoice.h"

#include "core/level/facade/CoreManager.h"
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

void PreLevelChoice::SetPreLevelBooster(PreLevelBoosterID id, bool selected, bool unlimited) {
    if (!selected) {
        m_selectedPreLevelBoosters.Remove(id);
    } else if (m_gameModeService->Rules().PreLevelBoostersAllowed) {
        m_selectedPreLevelBoosters.TryAdd(
            id, {BlastOf(id), m_gameParameters->GetPreLevelBoosterSizeAsMatchSize(id), unlimited});
    }
}

void PreLevelChoice::ClearPreLevelBoosters(bool consumePreLevelBoosters) {
    m_preLevelBoostersUsed = {};
    auto selected = std::exchange(m_selectedPreLevelBoosters, {});
    if (!consumePreLevelBoosters) return;
    for (auto& [id, booster] : selected) {
        auto index = static_cast<std::size_t>(id) - static_cast<std::size_t>(PreLevelBoosterID::Booster1);
        if (index < m_preLevelBoostersUsed.size()) m_preLevelBoostersUsed[index] = true;
        auto type = booster.IsUnlimited ? ItemType::Timed : ItemType::PreLevelBooster;
        if (m_core->CoreLevelLoaded())
            m_core->SendItemUseAnalytics(type, (booster.IsUnlimited ? "Unlimited" : "") + ToString(id));
        if (booster.IsUnlimited) continue;
        auto result = m_inventory->ApplyInventoryOperation(type, -1, ToString(id), {});
        if (result != records::ClientOperationResult::Succeed)
            LogError("Failed to consume Pre-level booster: " + ToString(id) + " of " +
                     std::to_string(booster.MatchCount));
    }
}

void PreLevelChoice::Forbid() {
    m_selectedPreLevelBoosters.Clear();
    IsAdButtonBoosterActivated = false;
}

// --- the booster that a video gives

records::PreLevelBoosterID PreLevelChoice::GetAdButtonBoosterType() {
    using enum PreLevelBoosterID;
    if (m_adButtonBoosterType != Undefined) return m_adButtonBoosterType;
    static constexpr std::array BOOSTERS = {Booster1, Booster2, Booster3};
    auto weights = m_gameParameters->Data()->PreLevelBoosterAdButtonWeights;
    if (weights.size() != BOOSTERS.size()) weights = {1, 1, 1};
    return m_adButtonBoosterType = data::ListExt::GetRandomElementWithWeights(BOOSTERS, weights);
}

void PreLevelChoice::UseAdButtonBooster() {
    m_levelSummaryAnalyticsHandler->SetAdButtonUsed(static_cast<int>(GetAdButtonBoosterType()));
    ResetAdButtonBooster();
}

void PreLevelChoice::ResetAdButtonBooster() {
    IsAdButtonBoosterActivated = false;
    m_adButtonBoosterType = PreLevelBoosterID::Undefined;
}

static void InstallPreLevelChoice(Container& c) { c.Single<PreLevelChoice, IPreLevelChoice>(); }

INSTALLER("App", InstallPreLevelChoice);

}  // namespace game::level
