// Daily rewards, the inbox, and what flies to where a reward belongs.
#pragma once
#include <string>

#include "engine/core/Task.h"
#include "foundation/records/enums/ItemEnums.h"
#include "shared/Forward.h"
#include "shared/contracts/ISceneObject.h"

namespace game::records {
struct DailyRewardWeek;
struct TrophiesSpawnerData;
}  // namespace game::records

namespace game::contracts {

class IDailyRewardsController {
public:
    struct UserData {
        int CurrentStreak = 0, LongestStreak = 0;  // Both are in days.
        Ref<records::DailyRewardWeek> Rewards;
    };

    virtual ~IDailyRewardsController() = default;
    virtual UserData GetUserData() = 0;
    virtual bool WouldShowDailyRewards() = 0;
    virtual void ShowDailyRewards(Action<bool> onComplete) = 0;
};

class IInboxManager {
public:
    virtual ~IInboxManager() = default;
    virtual int LivesCount() = 0;  // Counts the lives that others sent and that were not taken yet.
    virtual Actions<>& OnInboxUpdated() = 0;
};

class IRewardObjectFloaterTargeting : public virtual ISceneObject {
public:
    struct TargetReached {};  // This signal is sent when a flight ends, or cannot start.

    // Returns false if the object cannot fly.
    virtual bool Init(records::ItemType itemType, const std::string& itemID, int count) = 0;
    virtual void SetInitialState(bool active, const Ref<Entity>& parent, const Ref<Sprite>& sprite, int count) = 0;
};

class IItemReceiveAnimator {
public:
    virtual ~IItemReceiveAnimator() = default;
    // Flies the item from the starting point to where it is kept. The flier becomes a sibling of parentTo.
    virtual void AnimateItemReceive(const records::InventoryItemStacked& item, const Ref<Entity>& startingPoint,
                                    const Ref<Entity>& parentTo) = 0;
};

class IPassTokenSprites {  // A running pass may have its own pictures for its tokens.
public:
    virtual ~IPassTokenSprites() = default;
    virtual Ref<Sprite> GetSeasonPassTokenRewardSprite(const std::string& itemId, int amount) = 0;
};

class IFlyingTrophiesSpawner {
public:
    virtual ~IFlyingTrophiesSpawner() = default;
    virtual Task<> SpawnFliersAsync(Ref<records::TrophiesSpawnerData> data, CancelToken ct, bool clearPrevious) = 0;
    virtual void ClearSpawnedFliers() = 0;
};

}  // namespace game::contracts
