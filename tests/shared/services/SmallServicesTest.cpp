/*
 * Checks that vibration follows the haptics setting, and that the purchase models give the right
 * reward state, header and price and pass the player's answer to a callback.
 */
#include "Support.h"
#include "engine/app/Machine.h"
#include "shared/services/HapticsWrapper.h"
#include "shared/services/PrePurchaseCoreModel.h"

namespace game::services {
namespace {

using SmallServicesTest = GameTest;

TEST_F(SmallServicesTest, NothingIsFeltWhilePlayersWantNoHaptics) {
    HapticsWrapper::Vibrate(HapticsWrapper::Effect::Heavy);
    EXPECT_EQ(Machine::VibrationStrength(), 0);
    HapticsWrapper::SetHapticsEnabled(true);
    HapticsWrapper::Vibrate(HapticsWrapper::Effect::Heavy);
    EXPECT_EQ(Machine::VibrationStrength(), 1);
    // Switching haptics off also ends a vibration that is already set.
    HapticsWrapper::SetHapticsEnabled(false);
    EXPECT_EQ(Machine::VibrationStrength(), 0);
}

TEST_F(SmallServicesTest, PurchasesAreNamedByWhatIsBought) {
    using Model = Ref<CoinPurchaseModel>;
    bool bought = false;
    auto confirm = [&](bool yes) { bought = yes; };

    struct Case {
        Model model;
        const char *reward, *header;
    };

    // The first two rows differ in the last argument: left out, the header is "Buy this?", while
    // an empty one given explicitly stays empty. The reason out_of_power_ups leads to a different
    // header in each of the two models that get it.
    for (auto& c :
         {Case{New<PrePurchaseCoreModel>(confirm, "900", 5, "out_of_moves"), "PlusMoves", "Buy this?"},
          Case{New<PrePurchaseCoreModel>(confirm, "900", 5, "out_of_moves", ""), "PlusMoves", ""},
          Case{New<PrePurchaseCoreModel>(confirm, "900", "Hammer", 3, "out_of_power_ups"), "PowerUps",
               "Out of power-ups"},
          Case{New<PreLevelBoosterModel>(confirm, "out_of_power_ups", "Rusk", 1, "900", 0), "RewardForm",
               "Out of boosters"},
          Case{New<PrePurchaseExpertModeRetryModel>(confirm, "900"), "SkipWait", "Skip the wait?"},
          Case{New<PrePurchaseRewardFormModel>(confirm, "coins_shop", records::RewardForm{}, "900", "Five lives", 60),
               "RewardForm", "Five lives"}}) {
        EXPECT_EQ(c.model->RewardUIState(), c.reward);
        EXPECT_EQ(c.model->HeaderText(), c.header);
        EXPECT_EQ(c.model->CoinPrice(), "900");
    }
    // The loop above confirms nothing, so bought turns true through this call alone.
    New<PrePurchaseExpertModeRetryModel>(confirm, "900")->OnConfirmation(true);
    EXPECT_TRUE(bought);
}

}  // namespace
}  // namespace game::services
