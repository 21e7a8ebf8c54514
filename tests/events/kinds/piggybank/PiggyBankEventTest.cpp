#include "events/kinds/piggybank/PiggyBankEvent.h"

#include <gtest/gtest.h>

namespace game::events::piggybank {
namespace {

TEST(PiggyBankEventTest, EachDifficultyHasItsCoinsAndAnIndexBeyondTheListWrapsAround) {
    PiggyBankEvent pig;
    pig.difficultyToCoinConversion = {{3, 4}, {6}, {10, 12}};
    pig.normalDifficultyIndex = 3;
    pig.hardDifficultyIndex = -1;
    constexpr std::pair<int, int> COINS[] = {{0, 4}, {1, 6}, {2, 10}, {3, 4}, {5, 4}};
    for (auto [difficulty, coins] : COINS)
        EXPECT_EQ(PiggyBankEventManager::GetCoinsForDifficulty(pig, difficulty), coins);
}

}  // namespace
}  // namespace game::events::piggybank
