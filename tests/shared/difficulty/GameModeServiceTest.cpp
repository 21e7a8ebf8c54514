#include "shared/difficulty/GameModeService.h"

#include "Support.h"
#include "shared/contracts/INimbraPeakManager.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/difficulty/GameModeLevelSources.h"

namespace game::difficulty {
namespace {

using namespace contracts;
using records::LevelType;

struct Peak : Object, INimbraPeakManager {
    bool running = false;

    bool IsParticipatingInEvent() override { return running; }

    Ref<events::NimbraPeakEvent> GetCurrentEvent() override { return nullptr; }

    std::string GetCurrentLevelName() override { return ""; }

    int GetCurrentLevelNumber() override { return -1; }

    bool IsCurrentEventActive(int) override { return running; }

    std::vector<int> GetNextLevelsList() override { return {}; }

    Ref<ui::IPopup> OpenNimbraPeakPlayPopup() override { return nullptr; }

    int CachedMaxSagaLevel() override { return 0; }

    int CurrentEventLevelCount() override { return 0; }

    void SetCurrentEventLevelCount(int) override {}

    bool UseNewNimbraPeak() override { return false; }

    void LoadLevelInfo() override {}

    std::string GetLevelTagForCurrentLevel() override { return ""; }

    bool HasLevelContentForEvent() override { return false; }

    bool IsNimbraPeakThemingActive() override { return false; }

    std::string GetThemeWorldId() override { return ""; }
};

class GameModeServiceTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        services->Instance<Peak, INimbraPeakManager>(peak);
        modes = services->Create<GameModeService>();
    }

    Ref<Peak> peak = New<Peak>();
    Ref<Container> services = New<Container>();
    Ref<GameModeService> modes;
};

TEST_F(GameModeServiceTest, WithoutAModeThePeakLeadsWhileItRuns) {
    EXPECT_EQ(modes->ActiveMode(), LevelType::Saga);
    peak->running = true;
    EXPECT_EQ(modes->ActiveMode(), LevelType::NimbraPeak);
    EXPECT_EQ(modes->Rules().Mode, LevelType::NimbraPeak);
    auto rules = records::GameModeRulesTable::For(LevelType::NimbraPeak).WithAllowances(false, false, false);
    modes->SetRulesOverride(rules);
    EXPECT_FALSE(modes->Rules().InLevelPowerUpsAllowed);
}

TEST_F(GameModeServiceTest, AChangeIsToldOnceAndAnalyticsRememberTheModeTouchedLast) {
    std::string told;
    Signals::Connect<ActiveGameModeChangedSignal>(
        [&](const ActiveGameModeChangedSignal& e) { told += ToString(e.Mode) + ' '; });
    modes->SetActiveMode(LevelType::ExpertMode);
    modes->MarkModeInteraction(LevelType::Saga);
    modes->SetActiveMode(LevelType::ExpertMode);
    modes->ResetActiveMode();
    modes->ResetActiveMode();
    EXPECT_EQ(told, "ExpertMode Saga ");
    EXPECT_EQ(modes->LastLaunchedMode(), LevelType::ExpertMode);
    EXPECT_EQ(modes->AnalyticsMode(), LevelType::ExpertMode);
    modes->MarkModeInteraction(LevelType::Saga);
    EXPECT_EQ(modes->AnalyticsMode(), LevelType::Saga);
}

}  // namespace
}  // namespace game::difficulty
