/*
 * Lists the stored skins of two assets, one for a level's difficulty and one for reward levels,
 * with a part for each popup or screen area.
 */
#include "shared/skins/LevelDifficultySkin.h"

#include "engine/core/Game.h"
#include "framework/data/StoredFields.h"

namespace game::skins {

void LevelDifficultySkin::Describe(Fields& f) {
    STORED(DifficultyLabel, PlayPopup, GoalsPopup, OutOfMovesPopup, BoosterAdvicePopup, LevelCompletePopup,
           TutorialPopup, PowerUpUnlockPopup, InGameUI, PowerupButtons);
}

CONFIG_ASSET(LevelDifficultySkin);

// Reward levels have no difficulty label.
void RewardLevelSkin::Describe(Fields& f) { STORED(PlayPopup, GoalsPopup, LevelCompletePopup, BoosterPopMessagePopup); }

CONFIG_ASSET(RewardLevelSkin);

}  // namespace game::skins
