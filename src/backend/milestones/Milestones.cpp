// Winning a milestone level pays a bundle, which the game celebrates on its home screen.
#include "foundation/records/Milestones.h"

#include "backend/core/Feature.h"

namespace game::backend {
namespace {

void GrantMilestone(Call& call, const Json&, int level) {
    auto& config = call.Config<records::MilestoneCelebrationConfigData>("MilestoneCelebrationConfig");
    auto milestone = std::ranges::find(config.Rewards, level, &records::MilestoneCelebrationReward::LevelNumber);
    if (!config.FeatureEnabled || milestone == config.Rewards.end() || milestone->Rewards.empty()) return;
    // The game searches the source data for the brace and the key together, so it must have no spaces.
    call.Me().stock.AddBundle({.Id = "milestone_" + std::to_string(level),
                               .Source = records::InventoryItemBundleSourceType::SagaProgress,
                               .SourceData = R"({"milestoneLevel":)" + std::to_string(level) + "}",
                               .Items = milestone->Rewards});
}

BACKEND_SAGA_LEVEL_WON(300, GrantMilestone);

}  // namespace
}  // namespace game::backend
