// The record of the level that the puzzle has loaded.
#pragma once
#include "shared/contracts/ILoadedLevelInfo.h"

namespace game::contracts {

class LoadedLevelInfo : public Object, public ILoadedLevelInfo {
public:
    std::string LevelName;
    std::string LevelJson;  // The level's document.
    std::string LevelTag;
    Ref<ILevelData> LevelData;  // It is set once the document was read.
    int ReliefMovesAdded = 0, DynamicMovesAdded = 0;
    records::LevelContentType LevelContentType = records::LevelContentType::BuiltIn;

    int LevelNumber() const override { return m_levelNumber; }

    void SetLevelNumber(int number) { m_levelNumber = number; }

    std::string LevelVersion() const { return LevelData ? LevelData->LevelVersion() : ""; }

    records::DifficultyLabelType DifficultyLabel() const override;
    int Difficulty() const override;
    bool IsRewardLevel() const override;

    int TotalDynamicMoves() const { return ReliefMovesAdded + DynamicMovesAdded; }

    bool Equals(int otherNumber, const std::string& otherName) const {
        return m_levelNumber == otherNumber && LevelName == otherName;
    }

private:
    int m_levelNumber = 0;
};

}  // namespace game::contracts
