#include "meta/player/LevelActionsStatistics.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"
#include "shared/contracts/IEventConfiguration.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/contracts/ILevelServices.h"
#include "shared/parameters/EventSpawnDefinitions.h"

namespace game::player {
namespace {

using namespace contracts;
using records::StatType;

constexpr int BOOSTER_SIZES = 3, BOOSTER_KINDS = 3;

// The statistics of one group have consecutive numbers.
StatType operator+(StatType first, int offset) { return static_cast<StatType>(Bits(first) + offset); }

template <class T> std::optional<int> IndexIn(std::initializer_list<T> list, T value) {
    auto found = std::ranges::find(list, value);
    return found == list.end() ? std::nullopt : std::optional(static_cast<int>(found - list.begin()));
}

}  // namespace

std::vector<Token> LevelActionsStatistics::Connect() {
    using Self = LevelActionsStatistics;
    return {Signals::Connect<DestroyedEvent>(this, &Self::OnDestroyed),
            Signals::Connect<MoveCountEvent>(this, &Self::OnMoveCount),
            Signals::Connect<BoosterFormedEvent>(this, &Self::OnBoosterFormed),
            Signals::Connect<PowerUpUsedEvent>(this, &Self::OnPowerUpUsed),
            Signals::Connect<BoosterActivatedEvent>(this, &Self::OnBoosterActivated),
            Signals::Connect<BoosterExplosionSequenceEnded>(this, &Self::OnSequenceEnded),
            Signals::Connect<MatchablesBlastedEvent>(this, &Self::OnBlasted),
            Signals::Connect<MatchablesMatchedEvent>(this, &Self::OnMatched),
            Signals::Connect<BeforeStartLevelEvent>(this, &Self::OnLevelStart)};
}

void LevelActionsStatistics::Count(StatType type, int amount) {
    m_playerStatistics->IncreaseStat(type, amount, /*isTotalStat=*/false);
}

void LevelActionsStatistics::OnLevelStart() {
    auto event = m_events->GetNimbraPeakEventWithSpawnables();
    auto configuration = event ? m_eventConfigurationProvider->GetConfiguration(event) : nullptr;
    m_eventSpawnDefinitions =
        configuration ? configuration->GetEventSpawnDefinitions().As<parameters::EventSpawnDefinitions>() : nullptr;
    m_boosterSequencesList.clear();
}

void LevelActionsStatistics::OnDestroyed(DestroyedEvent* e) {
    if (!e) return;
    if (m_eventSpawnDefinitions && !e->TemplateGuid.empty())
        for (int index = 0; auto& spawnable : m_eventSpawnDefinitions->Spawnables()) {
            if (spawnable.SpawnGuid == e->TemplateGuid)
                Count(StatType::EventCollectableDestroyed0 + index, e->DeltaCount);
            ++index;
        }
    if (e->DestroyableObject && e->DestroyableObject->Find<ILockBase>()) Count(StatType::LocksOpen, e->DeltaCount);
}

void LevelActionsStatistics::OnMoveCount(MoveCountEvent& e) {
    using enum records::MoveEventType;
    if (e.Type == DynamicMoves && e.Moves != 0) Count(StatType::DynamicMovesAdded, e.Moves);
    if (e.Moves < 1) return;
    if (e.Type == Remove) Count(StatType::MovesUsed, e.Moves);
    if (e.Type == Add || e.Type == PlusMovesBlock) Count(StatType::MovesAcquired, e.Moves);
    if (e.Type == PlusMovesBlock) Count(StatType::MovesAddedMedallion, e.Moves);
    if (e.Type == Add) OnMovesAdded(e.Moves, e.Source);
}

void LevelActionsStatistics::OnMovesAdded(int moves, records::MoveEventSource source) {
    using enum records::MoveEventSource;
    if (moves == 3) Count(StatType::Plus3MovesAcquired);
    if (moves > 4) Count(StatType::Plus5MovesAcquired);
    if (source == Purchase) Count(StatType::MovesAddedCoins, moves);
    if (source == VideoAd) Count(StatType::MovesAddedAds, moves);
    if (source == Offer) Count(StatType::MovesAddedIAP, moves);
}

void LevelActionsStatistics::OnBoosterFormed(BoosterFormedEvent* e) {
    if (e && e->Type >= 0 && e->Type < BOOSTER_KINDS && e->Level >= 0 && e->Level < BOOSTER_SIZES)
        Count(StatType::Booster1SpawnedS + (BOOSTER_SIZES * e->Type + e->Level));
}

void LevelActionsStatistics::OnBoosterActivated(BoosterActivatedEvent* e) {
    using records::BlastFlag;
    if (!e || e->BirdType == records::BirdType::None) return;
    int size = e->Level > 0 && e->Level < BOOSTER_SIZES ? e->Level : 0;
    if (auto kind = IndexIn({BlastFlag::Horizontal, BlastFlag::FourWay, BlastFlag::Circle}, e->BlastFlags))
        Count(StatType::Booster1BlownS + (BOOSTER_SIZES * *kind + size));
}

void LevelActionsStatistics::OnSequenceEnded(BoosterExplosionSequenceEnded* e) {
    if (e) m_boosterSequencesList.push_back(e->BoosterExplosionsByType);
}

void LevelActionsStatistics::OnPowerUpUsed(PowerUpUsedEvent& e) {
    using enum records::InventoryEnums::PowerUpItemID;
    if (auto index = IndexIn({CherryBomb, Hammer, Shuffle, ChargedBooster}, e.itemID))
        Count(StatType::PowerUp1Used + *index, e.amount);
}

void LevelActionsStatistics::OnBlasted(MatchablesBlastedEvent* e) {
    if (!e) return;
    for (int color = 0; int amount : e->matchableAmounts) Count(StatType::BallCollected1 + color++, amount);
}

void LevelActionsStatistics::OnMatched(MatchablesMatchedEvent* e) {
    if (!e) return;
    Count(StatType::BallCollected1 + e->MatchIndex, e->Amount);
    Count(StatType::Match2Count + (std::clamp(e->Amount, 2, 10) - 2));
}

}  // namespace game::player
