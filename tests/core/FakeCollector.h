// FakeCollector stands for a lock or a dispenser in tests of the rules that serve them.
#pragma once
#include <string>

#include "Support.h"
#include "core/objects/MechanicHooks.h"
#include "engine/scene/Component.h"
#include "foundation/records/enums/LevelEnums.h"

namespace game::objects {

struct FakeCollector : Component, ICollector {
    Kind CollectorKind() override { return kind; }

    int RequiredAmountLeft() override { return required; }

    void AddCollectedAmountSafeguard(int amount) override { required -= amount; }

    bool RequiresKey() override { return requiresKey; }

    int InstanceId() override { return 0; }

    records::GoalType GoalType() override { return records::GoalType::Collect; }

    level::GoalTarget CollectType() override {
        return guid.empty() ? level::GoalTarget::Matchable : level::GoalTarget::LevelObject;
    }

    std::string CollectObjectGuid() override { return guid; }

    int CollectIndex() override { return color; }

    int RequiredAmount() override { return required; }

    void SetRequiredAmount(int amount) override { required = amount; }

    Vec2 GetCenter() override { return Owner()->Position(); }

    float CollectionQueueDistanceLimit() override { return 3; }

    bool CapSpawns() override { return false; }

    bool IncludePreplaced() override { return false; }

    int SpawnLeeway() override { return 0; }

    bool AllowCapSpawns() override { return false; }

    void OnGoalAmountChanged() override {}

    Kind kind = Kind::Lock;
    std::string guid;
    int color = -1, required = 5;
    bool requiresKey = false;
};

}  // namespace game::objects
