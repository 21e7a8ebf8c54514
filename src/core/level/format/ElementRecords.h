// What the level document adds to some placed objects, one record for each kind. InstanceId names the object.
// What an element makes of its record is told by the element.
#pragma once
#include "core/level/format/SpawnRecords.h"
#include "foundation/records/Levels.h"

namespace game::level {

using GoalTarget = records::LevelGoalsData::GoalTarget;

struct LockData {
    int InstanceId = 0;
    int MatchIndex = -1, RequiredAmount = -1;
    bool RequiresKey = false;
    bool CapSpawns = false, IncludePreplaced = false;
    int SpawnLeeway = 0;

    void Describe(Fields& f) {
        f("instanceId", InstanceId)("matchIndex", MatchIndex)("requiredAmount", RequiredAmount);
        f("RequiresKey", RequiresKey)("capSpawns", CapSpawns)("includePreplaced", IncludePreplaced);
        f("spawnLeeway", SpawnLeeway);
    }
};

struct ObjectLockData {
    int InstanceId = 0;
    std::string TargetGuid;
    level::GoalTarget GoalTarget = level::GoalTarget::Matchable;
    records::GoalType GoalType = records::GoalType::Collect;
    int MatchIndex = -1, RequiredAmount = -1;
    bool CapSpawns = false;
    int SpawnLeeway = 0;
    bool IncludePreplaced = false;

    void Describe(Fields& f) {
        f("instanceId", InstanceId)("targetGuid", TargetGuid)("goalTarget", GoalTarget)("goalType", GoalType);
        f("matchIndex", MatchIndex)("requiredAmount", RequiredAmount)("capSpawns", CapSpawns);
        f("spawnLeeway", SpawnLeeway)("includePreplaced", IncludePreplaced);
    }
};

struct LockMechanismData : ObjectLockData {};

struct ChainData {
    int InstanceId = 0;
    bool NeedsToDestroyBoth = false, UnlinkBoth = false;
    int AnchorOne = 0, AnchorTwo = 0;  // The instance ids of what it holds.
    int Hp = 0;
    float Slack = 0;

    void Describe(Fields& f) {
        f("instanceId", InstanceId)("needsToDestroyBoth", NeedsToDestroyBoth)("unlinkBoth", UnlinkBoth);
        f("anchorOne", AnchorOne)("anchorTwo", AnchorTwo)("hp", Hp)("slack", Slack);
    }
};

struct DestroyableData {
    int InstanceId = 0;
    int MatchIndex = -1;  // This colour damages it. With -1, any colour does.
    int Health = 1;
    uint32_t ExtraData = 0;  // Its meaning depends on the kind.

    void Describe(Fields& f) {
        f("instanceId", InstanceId)("matchIndex", MatchIndex)("health", Health)("extraData", ExtraData);
    }
};

struct RescueAreaData {
    int InstanceId = 0;
    bool CountMatchable = false, CountRescuable = false;

    void Describe(Fields& f) {
        f("instanceId", InstanceId)("countMatchable", CountMatchable)("countRescuable", CountRescuable);
    }
};

struct MatchableData {
    int InstanceId = 0;
    int MatchableId = 0;    // Its colour.
    bool IsChained = true;  // This is the default for documents without the field.
    bool IsMagic = false;

    void Describe(Fields& f) {
        f("instanceId", InstanceId)("matchableId", MatchableId)("isChained", IsChained)("isMagic", IsMagic);
    }
};

struct PortalData {
    int InstanceId = 0;
    float InRange = 0;
    Vec2 PushOutOfPortalVector;
    int PortalID = 0;
    bool Entrance = false, IsBirdProof = false;

    void Describe(Fields& f) {
        f("instanceId", InstanceId)("inRange", InRange)("pushOutOfPortalVector", PushOutOfPortalVector);
        f("portalID", PortalID)("entrance", Entrance)("isBirdProof", IsBirdProof);
    }
};

ENUM(BoosterSpawnerType, Rusk, Quillo, Gusk)
ENUM(BoosterSpawnerSize, Small, Medium, Large)

struct BoosterSpawnerData {
    int InstanceId = 0;
    bool SpawnWithCamera = false, OnlySpawnWhenTriggered = false, IsStatic = false;
    BoosterSpawnerType Type = BoosterSpawnerType::Rusk;
    BoosterSpawnerSize Size = BoosterSpawnerSize::Small;

    void Describe(Fields& f) {
        f("instanceId", InstanceId)("m_spawnWithCamera", SpawnWithCamera);
        f("m_onlySpawnWhenTriggered", OnlySpawnWhenTriggered)("m_isStatic", IsStatic)("m_type", Type)("m_size", Size);
    }
};

ENUM(MatchableColor, Red, Green, Blue, Orange, Purple, Pink)

struct MatchableSpawnerData {
    int InstanceId = 0;
    bool IsLarge = false, IsStatic = false;
    MatchableColor Color = MatchableColor::Red;

    void Describe(Fields& f) {
        f("instanceId", InstanceId)("m_isLarge", IsLarge)("m_isStatic", IsStatic)("m_color", Color);
    }
};

struct PaintObjectData {
    int InstanceId = 0, MatchIndex = 0, MaxSpawnTimes = 0;

    void Describe(Fields& f) { f("instanceId", InstanceId)("matchIndex", MatchIndex)("maxSpawnTimes", MaxSpawnTimes); }
};

struct BlastSwitchData {
    int InstanceId = 0, ConnectedActivableId = 0;
    bool IsActive = false;

    void Describe(Fields& f) {
        f("instanceId", InstanceId)("connectedActivableId", ConnectedActivableId)("isActive", IsActive);
    }
};

struct ObjectDispenserData {
    int InstanceId = 0;
    // what it collects
    GoalTarget CollectType = GoalTarget::Matchable;
    records::GoalType GoalType = records::GoalType::Collect;
    int CollectIndex = 0;
    std::string CollectGuid;
    int CollectAmount = 0;
    bool CapSpawns = false;
    int SpawnLeeway = 0;
    bool IncludePreplaced = false;
    // what it gives
    GoalTarget SpawnType = GoalTarget::Matchable;
    int MaxSpawnTimes = 0, SpawnAmount = 0;
    Vec3 SpawnVector;
    int SpawnIndex = 0, SpawnAdditionalIndex = 0, SpawnHealth = 0;
    uint32_t ExtraData = 0;
    std::string SpawnGuid;
    void Describe(Fields& f);
};

struct PufferfishDispenserData {
    int InstanceId = 0;
    GoalTarget CollectType = GoalTarget::Matchable;
    records::GoalType GoalType = records::GoalType::Collect;
    int CollectIndex = 0;
    std::string CollectGuid;
    int CollectAmount = 0;
    bool CapSpawns = false;
    int SpawnLeeway = 0;
    bool IncludePreplaced = false;
    float WaterChange = 0;
    void Describe(Fields& f);
};

struct BoosterTNTData {
    int InstanceId = 0;
    int State = 0;  // 1: trapped, 2: chained, anything else: plain

    void Describe(Fields& f) { f("instanceId", InstanceId)("state", State); }
};

struct BoosterGemData {
    int InstanceId = 0;
    bool Chained = false;
    int Index = 0;

    void Describe(Fields& f) { f("instanceId", InstanceId)("chained", Chained)("index", Index); }
};

struct ForceFieldData {
    int InstanceId = 0;
    bool ScaleToMass = false, UseCircleCollider = false, UseRadialForce = false;
    float RadialForce = 0, ForceX = 0, ForceY = 0, SizeX = 0, SizeY = 0;

    void Describe(Fields& f) {
        f("instanceId", InstanceId)("scaleToMass", ScaleToMass)("useCircleCollider", UseCircleCollider);
        f("useRadialForce", UseRadialForce)("radialForce", RadialForce)("forceX", ForceX)("forceY", ForceY);
        f("sizeX", SizeX)("sizeY", SizeY);
    }
};

struct WindParticlePathData {
    int InstanceId = 0;
    std::optional<Bezier> PathBezier;

    void Describe(Fields& f) { f("instanceId", InstanceId)("pathBezier", PathBezier); }
};

struct PlusMovesBlockData {
    int InstanceId = 0;
    bool UnlinkHPFromRewards = false;
    int Health = 0, MoveRewards = 0;

    void Describe(Fields& f) {
        f("instanceId", InstanceId)("unlinkHPFromRewards", UnlinkHPFromRewards)("health", Health);
        f("moveRewards", MoveRewards);
    }
};

struct WaterControllerData {
    int InstanceId = 0;
    bool FillOnStart = false;
    float SurfaceOffset = 0;
    bool UseMaxWaterLevel = false;
    float MaxWaterLevel = 0;
    bool UseMinWaterLevel = false;
    float MinWaterLevel = 0;

    void Describe(Fields& f) {
        f("instanceId", InstanceId)("fillOnStart", FillOnStart)("surfaceOffset", SurfaceOffset);
        f("useMaxWaterLevel", UseMaxWaterLevel)("maxWaterLevel", MaxWaterLevel);
        f("useMinWaterLevel", UseMinWaterLevel)("minWaterLevel", MinWaterLevel);
    }
};

struct WaterContainerData {
    int InstanceId = 0;
    float WaterLevelChange = 0;

    void Describe(Fields& f) { f("instanceId", InstanceId)("waterLevelChange", WaterLevelChange); }
};

struct SpawningDestroyableData {
    int InstanceId = 0, SpawnCount = 0, SpawnAmount = 0;

    void Describe(Fields& f) {
        f("m_instanceId", InstanceId)("m_spawnCount", SpawnCount)("m_SpawnAmount", SpawnAmount);
    }
};

struct DandelionData : SpawningDestroyableData {};

struct BeehiveData : SpawningDestroyableData {};

struct LeafPileData {
    int InstanceId = 0;
    float LockPosX = 0, LockPosY = 0;

    void Describe(Fields& f) { f("instanceId", InstanceId)("lockPosX", LockPosX)("lockPosY", LockPosY); }
};

struct BrambleBirdData {
    int InstanceId = 0;
    bool IsStatic = false, IsBirdProof = false;

    void Describe(Fields& f) { f("instanceId", InstanceId)("isStatic", IsStatic)("isBirdProof", IsBirdProof); }
};

struct BoomClamData : BrambleBirdData {};

}  // namespace game::level
