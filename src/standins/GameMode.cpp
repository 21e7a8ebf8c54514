// The saga is the only game mode, and no level is made easier or harder.
#include "foundation/records/GameModes.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/ILevelServices.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;
using records::LevelType;

class GameMode : public Object, public IGameModeService, public IGameModeWriter {
public:
    LevelType ActiveMode() override { return LevelType::Saga; }
    std::optional<LevelType> LastLaunchedMode() override { return LevelType::Saga; }
    const records::GameModeRules& Rules() override { return RulesFor(LevelType::Saga); }
    const records::GameModeRules& RulesFor(LevelType mode) override { return records::GameModeRulesTable::For(mode); }
    bool AffectsOtherEvents() override { return Rules().AffectsOtherEvents; }
    LevelType DefaultLaunchMode() override { return LevelType::Saga; }
    LevelType AnalyticsMode() override { return LevelType::Saga; }
    void SetActiveMode(LevelType) override {}
    void SetRulesOverride(const records::GameModeRules&) override {}
    void ResetActiveMode() override {}
    void MarkModeInteraction(LevelType) override {}
};

class Difficulty : public Object, public ICoreModifiersManagerForCore, public ILegacyDifficultyManagerForCore {
public:
    void ApplyCoreModifiers() override {}
    Parameters GetLevelSummaryAnalytics() override { return {}; }
    bool AnyModifierAffectedDuringLevel() override { return false; }
    void AddPlayerStateAnalytics(Json&) override {}
    float GetCurrentMultiplier() override { return 0; }  // of the moves, on top of them
    float GetCurrentBonusBoosterWidth() override { return 0; }
    float GetCurrentBonusBombSize() override { return 0; }
};

void InstallGameMode(Container& c) {
    c.Single<GameMode, IGameModeService, IGameModeWriter>();
    c.Single<Difficulty, ICoreModifiersManagerForCore, ILegacyDifficultyManagerForCore>();
}
STAND_IN(InstallGameMode);

}  // namespace
}  // namespace game::standins
