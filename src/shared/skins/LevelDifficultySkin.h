// What levels of a difficulty, and levels that give rewards, look like in their popups and on the screen.
#pragma once
#include "engine/scene/Assets.h"
#include "shared/contracts/ISkins.h"
#include "shared/skins/Skin.h"

namespace game::skins {

class LevelDifficultySkin : public ConfigAsset {
public:
    void Describe(Fields& f) override;
    records::DifficultyLabelType DifficultyLabel = records::DifficultyLabelType::Normal;
    Skin PlayPopup, GoalsPopup, OutOfMovesPopup, BoosterAdvicePopup, LevelCompletePopup, TutorialPopup;
    Skin PowerUpUnlockPopup, InGameUI, PowerupButtons;
};

class RewardLevelSkin : public ConfigAsset {
public:
    void Describe(Fields& f) override;
    Skin PlayPopup, GoalsPopup, LevelCompletePopup, BoosterPopMessagePopup;
};

class LevelDifficultySkinHandlerBase : public ConfigAsset, public contracts::ILevelDifficultySkinHandlerBase {};

}  // namespace game::skins
