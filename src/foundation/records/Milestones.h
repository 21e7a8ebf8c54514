// The saga levels that are celebrated, and their rewards. The game and the backend both read this record.
#pragma once
#include "foundation/records/Items.h"
#include "framework/runtime/Config.h"

namespace game::records {

struct MilestoneCelebrationReward {
    int LevelNumber = 0;
    std::vector<InventoryItemStacked> Rewards;

    void Describe(Fields& f) { f("LevelNumber", LevelNumber)("Rewards", Rewards); }
};

struct MilestoneCelebrationConfigData : runtime::IConfigurable {
    std::string Id;
    bool FeatureEnabled = false;
    std::vector<MilestoneCelebrationReward> Rewards;  // Only the server reads these.

    void Describe(Fields& f) { f("Id", Id)("FeatureEnabled", FeatureEnabled)("Rewards", Rewards); }

    void SetID(const std::string& newID) override { Id = newID; }
};

}  // namespace game::records
