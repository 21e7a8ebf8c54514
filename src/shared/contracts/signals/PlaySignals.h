// What happens on the board: groups matched, things destroyed, goals collected, boosters and power-ups at work.
#pragma once
#include <string>
#include <vector>

#include "engine/core/Math.h"
#include "foundation/records/Items.h"
#include "foundation/records/enums/BoosterEnums.h"
#include "foundation/records/enums/LevelEnums.h"
#include "shared/Forward.h"

namespace game::contracts {

class IMatchable;
using Matchables = std::vector<Ref<IMatchable>>;

struct MatchablesMatchedEvent {
    int MatchIndex = 0;  // The colour of the group.
    int Amount = 0;
    Vec2 Position;
    Ref<IMatchable> TappedMatchableObject;
    Matchables Matched;
    bool largeMatchable = false;
};

struct MatchablesBlastedEvent {
    std::vector<int> matchableAmounts;  // Indexed by colour.
    Vec2 position;
    std::vector<Matchables> blastedObjects;
};

struct MatchableDestroyedEvent {};

struct DestroyedEvent {  // Every destroyable object sends it.
    std::string TemplateGuid;
    int MatchIndex = 0;
    bool RestartLevelFailCounter = false;
    Ref<Entity> DestroyableObject;
    int DeltaCount = 1;
    bool CleanUp = false;
};

struct DestroyableDamagedEvent {};

struct GoalCollectorProgressedEvent {
    int ID = 0;
    records::GoalType GoalType = records::GoalType::Rescue;
    std::string TargetGuid;
};

struct GoalCollectionStart {
    int instanceId = 0;
    std::string goalObjectGuid;
};

struct GoalCollectionComplete {
    int instanceId = 0;
    std::string goalObjectGuid;
};

struct RescueAreaReachedEvent {
    Ref<Entity> rescuable;
};

struct WaterBalloonPoppedEvent {};

struct NightmareCloudClearedEvent {};

struct BoosterFormedEvent {
    records::BoosterFormType FormType = records::BoosterFormType::Matched;
    int Type = 0, Level = 0;
};

struct BoosterActivatedEvent {
    records::BoosterActivationType ActivationType = records::BoosterActivationType::UserActivated;
    records::BirdType BirdType = records::BirdType::None;
    int Type = 0, Level = 0;
    records::BlastFlag BlastFlags = records::BlastFlag::None;
    Vec2 Position;
    bool IsSpellBooster = false;
};

struct BoosterExplosionSequenceEnded {
    std::vector<records::BirdType> BoosterExplosionsByType;
};

struct BoosterAdviceShown {
    bool Used = false;
};

struct BrandedSpellDataUpdated {
    Ref<skins::BrandedSpellData> Data;
};

struct MatchablesRemovedByPowerUpEvent {
    records::InventoryEnums::PowerUpItemID itemID = records::InventoryEnums::PowerUpItemID::Undefined;
    Matchables matchablesRemoved;
};

struct PowerUpUsedEvent {
    records::InventoryEnums::PowerUpItemID itemID = records::InventoryEnums::PowerUpItemID::Undefined;
    int amount = 0;
};

struct PowerUpActivatedEvent {  // The power-up is armed, and the next tap uses it.
    records::InventoryEnums::PowerUpItemID itemID = records::InventoryEnums::PowerUpItemID::Undefined;
};

}  // namespace game::contracts
