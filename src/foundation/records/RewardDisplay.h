// What it takes to show rewards on their way: what is drawn, where it lands, and who is told.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Delegate.h"
#include "engine/core/Math.h"
#include "foundation/records/Items.h"

namespace game::records {

struct RewardForm {
    Ref<Sprite> sprite;
    int amount = 0;
    ItemType itemType = ItemType::Currency;
    std::string itemId;
};

struct RewardObjectTargetDefinition {
    ENUM_MEMBER(TargetingCondition, Any, HomeTab, NotOnHomeTab)  // Names the screen on which it applies.

    // Lifts the target above the popups while something flies there.
    struct TargetHighlightInfo {
        Ref<Entity> HighlightSceneObject;
        bool OriginalActiveState = false;
        void Highlight() const;
        void Restore() const;
    };

    records::ItemType ItemType = records::ItemType::Currency;
    std::string ItemId;
    std::optional<Vec2> ScreenPosition;
    Ref<Entity> TargetTransform;
    std::optional<Vec2> Position;
    Action<int> OnStart, OnReachTarget;  // They receive the number of fliers.
    int FliersActive = 0;                // The number that is on its way.
    TargetingCondition Condition = TargetingCondition::Any;
    TargetHighlightInfo HighlightInfo;
};

struct TrophiesSpawnerData {  // Trophies fly to a place, and reward items to where their kind belongs.
    Ref<Sprite> FloaterImage;
    int Count = 0;
    Action<> OnTrophyReachedTarget, OnTrophyCreated;
    Ref<Entity> Parent;
    std::string ItemText;
    Ref<IRewardItem> RewardItem;
    std::optional<Vec2> TargetPos;
    Vec2 StartPos;
};

}  // namespace game::records
