// Sends analytics events: a name and some texts, to which the state of the player is added.
#pragma once
#include <optional>

#include "engine/core/Fields.h"
#include "foundation/records/enums/ItemEnums.h"
#include "foundation/records/enums/LevelEnums.h"
#include "shared/Forward.h"
#include "shared/contracts/Parameters.h"

namespace game::records {
struct BundleAnalyticsMetadata;
enum class InventoryItemBundleSourceType : int;
}  // namespace game::records

namespace game::contracts {

struct ItemUseAnalyticsData {  // Describes the use of an item, by its kind and id or else by a category and a name.
    std::string ItemCategory, ItemName;
    std::optional<records::ItemType> ItemType;
    std::string ItemID;
    std::string ObjectiveCleared;
    std::optional<int> MoveCount, MovesLimit, MovesModified;
    int Amount = 0;
    std::string SourceId;
};

struct CurrentLevelInfo {  // Describes the level that was loaded last.
    std::string LevelPath, LevelTag, LevelVersion, DifficultyLabel;
    int ScreenAmount = 0, DifficultyTarget = 0;

    void Describe(Fields& f) {
        f("LevelPath", LevelPath)("LevelTag", LevelTag)("LevelVersion", LevelVersion);
        f("DifficultyLabel", DifficultyLabel)("ScreenAmount", ScreenAmount)("DifficultyTarget", DifficultyTarget);
    }
};

class IAnalyticsManager {
public:
    virtual ~IAnalyticsManager() = default;
    virtual void SendAnalyticsEvent(const std::string& eventName, const Parameters& parameters) = 0;
    virtual void SendItemUseAnalytics(const ItemUseAnalyticsData& data) = 0;
    virtual std::string GetLastLoadedLevelPath() = 0;
    // It also puts the path first in the level history.
    virtual void SetLastLoadedLevelPath(const std::string& levelPath) = 0;
    virtual std::optional<CurrentLevelInfo> GetCachedCurrentLevelInfo() = 0;
};

class ILevelStartAnalytics {  // Reports the level that was loaded and is about to begin.
public:
    virtual ~ILevelStartAnalytics() = default;
    virtual void AddLoadedLevelInfo() = 0;  // Adds the level's data to all later events.
    virtual void SendLevelStartAnalytics(float levelLoadTimeInSeconds) = 0;
    virtual void SendLevelStartImpressions(records::LevelContentType contentType) = 0;
    virtual void SetCrashReportKeys(const std::string& levelName, const std::string& levelVersion,
                                    const std::string& levelTag) = 0;
};

class IAnalyticsMetadataProvider {  // Describes where the bundles of one source came from.
public:
    virtual ~IAnalyticsMetadataProvider() = default;
    virtual records::InventoryItemBundleSourceType SourceType() const = 0;
    virtual records::BundleAnalyticsMetadata GetMetadata(const records::InventoryItemBundle& bundle) = 0;
};

}  // namespace game::contracts
